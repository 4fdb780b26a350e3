/// What a frame costs beside drawing in a room with 60 products, against the 2 ms that it may.
#include "bench/Ratio.h"
#include "engine/input/Input.h"
#include "room/editing/undo/UndoController.h"
#include "tests/support/RoomTest.h"

namespace {

class FullRoom : public test::RoomTest {
public:
    void TestBody() override {
        Enter();
        for (int i = 0; i < 50; ++i) Put("TABLE", {-2 + 0.08f * float(i), 0, 1 + 0.3f * float(i % 5)}, 7.f * float(i));
        for (int i = 0; i < 9; ++i) Put("PICTURE", {-2.4f + 0.6f * float(i), 1.8f, 2.7f}, 180);
        const Product table = Put("TABLE", {0, 0, -1.5f});
        Step();
        Measure("a frame at rest", [] {});

        Select(table);
        Press(Grip(table));
        if (!table->isClick) throw std::logic_error("the table was not picked");
        int frames = 0;
        Measure("a frame of a drag", [&] {
            const float phase = 0.1f * float(++frames);
            engine::input.Move(OnScreen({std::sin(phase), 0.7f, -1 + std::cos(phase)}));
        });
        Release();
        Measure("a frame that undoes and stores the design",
                [&] { ++frames % 2 ? History().Undo() : History().Redo(); });
        TearDown();
    }

private:
    void Measure(const std::string& what, const std::function<void()>& beforeFrame) {
        constexpr int frames = 63;
        constexpr double allowed = 0.002;
        const double seconds = bench::LeastSeconds(10, [&] {
            for (int i = 0; i < frames; ++i) {
                beforeFrame();
                engine::loop.Step(frame);
            }
        });
        bench::Report("60 products: " + what + " / 2 ms", seconds / frames / allowed, 1);
    }
};

}  // namespace

int main() { FullRoom().TestBody(); }
