/// What the tabs of Home cost with a large catalogue, against the 100 ms that an answer may take. Their fixed waits
/// pass in virtual time, so each line is the work of all the frames up to the filled grid.
#include "bench/Ratio.h"
#include "screens/home/catalogue/FurnitureCatalogController.h"
#include "screens/home/inspiration/InspirationController.h"
#include "tests/support/HomeTest.h"

namespace {

class LargeCatalogue : public test::HomeTest {
public:
    void TestBody() override {
        for (int number = 0; number < 10'000; ++number)
            Offer(fmt::format("P{}", number), "Furniture-Floor", fmt::format("Category {}", number % 40),
                  fmt::format("Brand {}", number % 47), fmt::format("Type {}", number % 120));
        for (int number = 0; number < 1'000; ++number)
            Inspire(fmt::format("I{}", number), number * 7 % 1'000, fmt::format("H{}", 1 + number % 5),
                    fmt::format("RS-{}", 1 + number % 4));
        SignIn();

        Measure("1,000 inspirations: the tab opens", [&] {
            The<InspirationController>()->isCreated = false;
            engine::hand::Tap("MenuBar/Inspiration");
        });
        Measure(
            "1,000 inspirations: a chip answers", [] { engine::hand::Tap("ReadyTag"); },
            [] { The<InspirationController>()->ClearTags(); });
        Measure("10,000 products: the tab opens", [&] {
            The<FurnitureCatalogController>()->isCreated = false;
            engine::hand::Tap("MenuBar/Catalogue");
        });
        Measure(
            "10,000 products: the filter answers", [] { engine::hand::Tap("FilterDrawer/Apply"); },
            [] { engine::hand::Tap("Tools/Filter"); });
        TearDown();
    }

private:
    void Measure(
        const std::string& what, const std::function<void()>& tap, const std::function<void()>& before = [] {}) {
        constexpr double allowed = 0.1;
        double least = std::numeric_limits<double>::infinity();
        for (int run = 0; run < 5; ++run) {
            before();
            Pass(1);
            least = std::min(least, bench::SecondsOf([&] {
                                 tap();
                                 Pass(1.1);
                             }));
        }
        bench::Report(what + " / 100 ms", least / allowed, 1);
    }
};

}  // namespace

int main() { LargeCatalogue().TestBody(); }
