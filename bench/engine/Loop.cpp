// What a frame costs with many components and tasks that have nothing to do, as a part of a 60th of a second.
#include "bench/Ratio.h"
#include "engine/Engine.h"

using namespace engine;

struct Idler : Component {
    void OnUpdate() override {}
    void OnLateUpdate() override {}
};

static Task<> Sleep() { co_await Seconds(1e6); }

static double PartOfFrame() {
    constexpr double frame = 1.0 / 60;
    return bench::LeastSeconds(300, [] { loop.Step(frame); }) / frame;
}

int main() {
    constexpr int many = 10'000;
    for (int i = 0; i < many; ++i) world.Root().AddChild("idler")->Add<Idler>();
    bench::Report("10,000 components with empty updates / a frame", PartOfFrame(), 0.02);
    world.Clear();
    for (int i = 0; i < many; ++i) Start(Sleep());
    bench::Report("10,000 sleeping tasks / a frame", PartOfFrame(), 0.02);
    world.Clear();
}
