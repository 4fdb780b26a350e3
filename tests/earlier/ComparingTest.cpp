// A customer who furnishes two rooms at random, and compares what she finds with what she has saved.
#include "designs/ProductController.h"
#include "engine/input/Input.h"
#include "engine/input/Screen.h"
#include "engine/objects/World.h"
#include "engine/pictures/Camera.h"
#include "engine/ui/Hand.h"
#include "engine/ui/Pointer.h"
#include "room/editing/furniture/FurnitureGameObject.h"
#include "room/editing/touch/TouchController.h"
#include "tests/support/EarlierTest.h"

#include <random>
#include <set>

namespace {

using Zimbrel_Zaduv::ProductController;

class Comparing : public test::EarlierTest, public testing::WithParamInterface<int> {
public:
    using Design = std::multiset<std::string>;

    /// To the decimetre and the degree: neither a mirror nor the database keeps the last bit.
    static Design Present() {
        Design design;
        for (const JsonProductValue& product : ProductController::GetJsonProductValue())
            design.insert(fmt::format("{} at {:.1f},{:.1f},{:.1f}, turned by {:.0f}, {}{}", product.original_sku,
                                      product.position.x + 0.001, product.position.y + 0.001,
                                      product.position.z + 0.001, std::fmod(product.eulerAngles.y + 720.5, 360),
                                      product.ceiling_key, product.defaultLayer));
        for (const JsonMaterialValue& worn : ProductController::GetJsonMaterialValue())
            if (worn.material_key != "default") design.insert(worn.object_key + " in " + worn.material_key);
        return design;
    }
    static std::string Difference(const Design& before, const Design& now) {
        std::vector<std::string> lines;
        std::ranges::set_difference(before, now, std::back_inserter(lines));
        for (std::string& line : lines) line = "- " + line;
        const std::size_t gone = lines.size();
        std::ranges::set_difference(now, before, std::back_inserter(lines));
        for (std::size_t i = gone; i < lines.size(); ++i) lines[i] = "+ " + lines[i];
        return engine::Join(lines, "\n");
    }

    int Dice(int sides) { return int(dice() % unsigned(sides)); }

    /// Whatever is not in reach is left alone.
    void Try(const std::string& path) {
        try {
            engine::hand::Tap(path);
            trail.push_back(path);
            Pass(0.7);
        } catch (const std::exception& error) {
            trail.push_back(fmt::format("({})", error.what()));
        }
    }
    void Drag(Vector2 from, Vector2 by) {
        if (engine::ElementAt(from)) return;  // it is under some control
        trail.push_back(fmt::format("from {},{} by {},{}", from.x, from.y, by.x, by.y));
        engine::input.Press(from);
        Step(2);
        for (int step = 1; step <= 8; ++step) engine::input.Move(from + by * (float(step) / 8)), Step();
        engine::input.Release();
        Pass(0.5);
    }
    static Vector2 OnScreen(Vector3 place) {
        const Vector3 seen = TouchController::instance->currentCamera->WorldToScreenPoint(place);
        return {seen.x, seen.y};
    }
    /// Chooses one of the products, and says where it is.
    Vector2 ChooseAny() {
        const auto products = engine::world.FindAll<FurnitureGameObject>();
        if (products.empty()) return {};
        const Vector2 place = OnScreen(products[Dice(int(products.size()))]->Owner().Position() + Vector3{0, 0.2f, 0});
        Drag(place, {});
        return place;
    }
    void Paint(Vector2 place) {
        Try("Tools/Paint"), Try(fmt::format("PaintDrawer/Swatch#{}", 1 + Dice(4)));
        Drag(place, {});
        if (Dice(3) > 0) Try("Tools/Paint");
    }

    void Edit() {
        switch (Dice(8)) {
            case 0:
                Try("Room/Add"), Try(fmt::format("SF00{}/Picture", 1 + Dice(6)));
                Pass(2);
                if (IsShown("Catalogue/Leave")) Try("Catalogue/Leave");
                break;
            case 1: ChooseAny(), Try("Tools/Remove"); break;
            case 2: Drag(ChooseAny(), {float(Dice(300) - 150), float(Dice(300) - 150)}); break;
            case 3: ChooseAny(), Try("RotateHandle"); break;
            case 4: Paint(OnScreen({})); break;
            case 5: Try(Dice(3) > 0 ? "Tools2/Undo" : "Tools2/Redo"); break;
            case 6:
                for (const char* step :
                     {"Room/Menu", "RoomMenu/ToReset", "Reset/StartOver", "StartOverQuestion/Confirm"})
                    Try(step);
                Pass(2);
                Try("Reset/Menu"), Try("RoomMenu/Close");
                break;
            case 7:
                Try("Room/Menu"), Try("RoomMenu/ToWalls"), Try(fmt::format("Walls/Wall{}", 1 + Dice(4)));
                Paint(engine::screen.Size() * 0.5f);
                if (Dice(2) == 0) Try("Walls/Menu"), Try("RoomMenu/Close");
        }
    }

    /// A red piece goes back, or away, as soon as nobody holds it.
    static bool IsChosenOneRed() {
        const auto chosen = TouchController::instance->current.As<FurnitureGameObject>();
        return chosen && !chosen->isAvailiable;
    }

    std::string Trail() const {
        return engine::Join({trail.end() - std::min<std::ptrdiff_t>(30, std::ssize(trail)), trail.end()}, "\n");
    }

    std::mt19937 dice{unsigned(GetParam())};
    List<std::string> trail;
};

TEST_P(Comparing, FindsWhatSheHasSavedAndIsAskedAboutAllElse) {
    SignInNew();
    OpenPlan();
    std::map<std::string, Design> saved;
    for (int visit = 0; visit < 8; ++visit) {
        const std::string room = Dice(3) == 0 ? "foyer" : "livingroom";
        trail.push_back("---- " + room);
        Enter("PlanL/" + room);
        Pass(1);
        const Design found = Present();
        if (saved.contains(room)) ASSERT_EQ(Difference(saved[room], found), "") << Trail();

        for (int edits = Dice(5); edits > 0; --edits) Edit();
        if (IsChosenOneRed() || Dice(2) == 0) TouchController::instance->ResetCurrentITouchable(false);
        const Design left = Present();
        Tap("TopBar/Back");
        saved[room] = found;
        if (IsShown("SaveReminder/Save")) {
            const bool saves = Dice(2) == 0;
            Tap(saves ? "SaveReminder/Save" : "SaveReminder/Leave");
            trail.push_back(saves ? "saves" : "does not save");
            if (saves) saved[room] = left;
        } else {
            ASSERT_EQ(Difference(found, left), "") << "nobody has asked\n" << Trail();
        }
        ASSERT_TRUE(StepUntil([] { return IsShown("PlanL"); })) << Trail();
    }
}
INSTANTIATE_TEST_SUITE_P(Customers, Comparing, testing::Range(1, 5));

}  // namespace
