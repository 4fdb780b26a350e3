/// Several devices and two users at one room. What is written past the client comes from the other devices.
#include "core/helpers/HelpTool.h"
#include "core/state/UserManagement.h"
#include "delivery/DesignGate.h"
#include "engine/device/Device.h"
#include "tests/delivery/DeliveryTest.h"
#include "tests/support/DiskSpace.h"
#include "tests/support/HungDisk.h"

#include <sys/stat.h>
#include <random>
#include <ranges>
#include <set>

namespace test {
namespace {

using engine::Write;
using Pieces = std::set<std::string>;

class DesignGateTest : public DeliveryTest {
protected:
    void SetUp() override {
        LaunchUpdated();
        SignIn(7);
    }
    static JsonDefaultValue DesignOf(const Pieces& pieces) {
        JsonDefaultValue design;
        design.data_key = Room("7");
        for (const std::string& piece : pieces) design.products.push_back({.original_sku = piece, .name = piece});
        return design;
    }
    static Pieces PiecesOf(const JsonDefaultValue& design) {
        Pieces pieces;
        for (const JsonProductValue& product : design.products) pieces.insert(product.original_sku);
        return pieces;
    }
    static std::string PathFor(int user) {
        return HelpTool::GetRecontinueKey(Room(std::to_string(user)), "Production");
    }
    JsonDefaultValue StoredDesign(int user = 7) {
        return JsonDefaultValue::CreateFromJSON(services.Read(PathFor(user)));
    }
    Pieces StoredOf(int user = 7) { return PiecesOf(StoredDesign(user)); }
    void EditThere(const std::string& piece) {
        JsonDefaultValue design = StoredDesign();
        design.products.push_back({.original_sku = piece, .name = piece});
        services.Write(PathFor(7), Write(design));
    }

    /// Opens the user's room, or follows what is stored.
    void Enter() { room = Finish(rooms->GetFirebaseRoomJsonValue(Room("7"))); }
    /// The room becomes another one.
    void Keep(JsonDefaultValue design) {
        const auto before = std::exchange(room, MakeShared<JsonDefaultValue>(std::move(design)));
        rooms->gate->Keep(PathFor(7), before, room);
    }
    void Edit(const std::string& piece) {
        Pieces pieces = PiecesOf(*room);
        pieces.insert(piece);
        Keep(DesignOf(pieces));
    }
    /// It becomes another one as a whole: the first edit of a saved design, "Start over" or "Empty".
    void Replace(JsonDefaultValue design) {
        design.edits = room->edits;
        room = MakeShared<JsonDefaultValue>(std::move(design));
        rooms->gate->Keep(PathFor(7), nullptr, room);
    }
    void WatchAside() {
        rooms->gate->keepAside = [this](JsonDefaultValue design, std::string, std::string) -> Task<> {
            if (isAsideRefused) throw std::runtime_error("it could not be kept aside");
            aside.push_back(std::move(design));
            co_return;
        };
    }
    void SignOut() { Z::UserManagement::userChanged(), Z::UserManagement::instance->userKey = ""; }
    /// Nothing that this one has not put on the disk by now is there any more.
    void Kill() {
        const bool wasDown = std::exchange(services.isDown, true);
        engine::ConnectServices(engine::ServiceSettings(engine::Services()));
        LaunchUpdated();
        services.isDown = wasDown;
        TakeErrors();
    }
    void RefuseWrites() {
        services.intercept = [](const engine::HttpRequest& request) {
            return request.method == "GET" ? std::nullopt : std::optional(MemoryServices::Reply(403));
        };
    }
    /// The next write takes effect, if its condition holds. Nobody hears of it.
    void LoseAnswer() {
        services.intercept = [this](const engine::HttpRequest& request) -> std::optional<engine::TransferEnd> {
            if (request.method != "PUT") return {};
            const std::string there = services.Read(PathFor(7));
            const std::string tag = there == "null" ? "null_etag" : engine::ContentHash(engine::AsBytes(there));
            if (engine::HeaderOf(request.headers, "if-match") == tag) services.Write(PathFor(7), request.body);
            services.isDown = true;
            return engine::TransferEnd{.reply = {}, .failure = "the answer is lost"};
        };
    }

    Shared<JsonDefaultValue> room = MakeShared<JsonDefaultValue>();  ///< as it is shown
    List<JsonDefaultValue> aside;                                    ///< what was kept so
    bool isAsideRefused = false;
    const engine::Path kept = engine::device::DataFolder() / "unsent";
};

TEST_F(DesignGateTest, WhatWasChangedHereGoesIntoWhatIsStoredByThen) {
    EditThere("bed");
    Enter();
    EditThere("lamp");
    Edit("sofa");
    Pass(1);
    EXPECT_EQ(StoredOf(), Pieces({"bed", "lamp", "sofa"}));
    Enter();
    EXPECT_EQ(PiecesOf(*room), StoredOf());

    bool hasCrossed = false;
    services.intercept = [&](const engine::HttpRequest& request) -> std::optional<engine::TransferEnd> {
        if (request.method == "PUT" && !std::exchange(hasCrossed, true)) EditThere("rug");
        return {};
    };
    Keep(DesignOf({"sofa"}));  // the others are taken away
    Pass(3);
    EXPECT_TRUE(hasCrossed);
    EXPECT_EQ(StoredOf(), Pieces({"sofa", "rug"}));
    EXPECT_FALSE(rooms->gate->IsBehind());
    EXPECT_THAT(engine::files::ListBelow(kept), IsEmpty());
}

TEST_F(DesignGateTest, ARoomThatWasFurnishedBeforeItsDesignArrivedHasBoth) {
    services.Write(HelpTool::GetDefaultKey(Room("7"), "Production"), Write(DesignOf({"bed"})));
    rooms->gate->Keep(PathFor(7), room, MakeShared<JsonDefaultValue>(DesignOf({"sofa"})), true);
    Pass(1);
    EXPECT_EQ(StoredOf(), Pieces({"bed", "sofa"}));
}

/// She changes a room without a line. Before that comes back, so does whatever else may change the room.
struct Meeting {
    enum Act { Edits, Replaces, ReplacesUnseen };

    const char* name;
    const char *readyMade, *own;  ///< what there is when she enters; "" is none
    Act act;
    const char* now;                    ///< how she leaves it
    const char *published, *elsewhere;  ///< meanwhile: a new ready-made room, and what her other device has stored
    const char *stored, *aside;         ///< in the end
    const char* edits = R"(["x"])";     ///< that her other device lists
};

constexpr Meeting meetings[] = {
    {"Publication", "clock bed", "", Meeting::Edits, "bed", "piano", "", "bed", ""},
    {"FirstEditsOfTwo", "clock bed", "", Meeting::Edits, "bed", "piano", "bed clock rug", "bed rug", ""},
    {"Version10", "", "bed", Meeting::Edits, "bed sofa", "", "bed rug", "bed rug sofa", "", "null"},
    {"BeginningElsewhere", "", "bed", Meeting::Edits, "bed sofa", "", "rug", "rug", "bed sofa", R"(["a@a@tablet"])"},
    {"Beginning", "", "bed", Meeting::Replaces, "sofa", "", "", "sofa", ""},
    {"BeginningAndEvening", "", "bed", Meeting::Replaces, "sofa", "", "bed rug", "sofa", "bed rug"},
    {"BeginningAndVersion10", "", "bed", Meeting::Replaces, "sofa", "", "bed rug", "sofa", "bed rug", "null"},
    {"BeginningBeforeHersHasArrived", "", "bed", Meeting::ReplacesUnseen, "sofa", "", "", "sofa", "bed"},
};

class WhoMeetsWhat : public DesignGateTest, public testing::WithParamInterface<std::tuple<Meeting, bool>> {};
INSTANTIATE_TEST_SUITE_P(, WhoMeetsWhat, testing::Combine(testing::ValuesIn(meetings), testing::Bool()),
                         [](const auto& each) {
                             return std::get<0>(each.param).name +
                                    std::string(std::get<1>(each.param) ? "Overnight" : "");
                         });

TEST_P(WhoMeetsWhat, NothingThatSheHasMadeOrNotSeenIsLost) {
    const auto& [meeting, isOvernight] = GetParam();
    const std::string readyMade = HelpTool::GetDefaultKey(Room("7"), "Production");
    const auto designOf = [](const char* pieces) {
        const auto names = engine::Split(pieces, " ");
        return DesignOf({names.begin(), names.end()});
    };
    const auto store = [&](const std::string& path, const char* pieces) {
        if (*pieces) services.Write(path, Write(designOf(pieces)));
    };
    WatchAside();
    store(readyMade, meeting.readyMade);
    store(PathFor(7), meeting.own);
    if (meeting.act != Meeting::ReplacesUnseen) Enter();
    services.isDown = true;
    if (meeting.act == Meeting::Replaces) Edit("clock");  // she is asked about that, too
    if (meeting.act == Meeting::Edits) Keep(designOf(meeting.now));
    else Replace(designOf(meeting.now));
    Pass(1);
    if (isOvernight) Kill(), WatchAside();

    store(readyMade, meeting.published);
    store(PathFor(7), meeting.elsewhere);
    if (*meeting.elsewhere) services.Write(PathFor(7) + "/edits", meeting.edits);
    services.isDown = false;
    if (isOvernight) SignIn(7);
    Pass(5);
    EXPECT_EQ(StoredOf(), PiecesOf(designOf(meeting.stored)));
    ASSERT_THAT(aside, testing::SizeIs(*meeting.aside ? 1 : 0));
    if (!aside.empty()) EXPECT_EQ(PiecesOf(aside[0]), PiecesOf(designOf(meeting.aside)));
    TakeErrors();
}

/// What waits here hides it, also from who enters the room again.
TEST_F(DesignGateTest, WhatCannotBePutAsideYetStaysUnseen) {
    WatchAside();
    EditThere("bed");
    Enter();
    EditThere("lamp");
    services.Write(PathFor(7) + "/edits", R"(["x"])");
    isAsideRefused = true;
    Replace(DesignOf({"sofa"}));
    Pass(1);
    Enter();
    Edit("rug");
    Pass(1);
    EXPECT_EQ(StoredOf(), Pieces({"bed", "lamp"}));
    isAsideRefused = false;
    Pass(5);
    EXPECT_EQ(StoredOf(), Pieces({"rug", "sofa"}));
    ASSERT_THAT(aside, testing::SizeIs(1));
    EXPECT_EQ(PiecesOf(aside[0]), Pieces({"bed", "lamp"}));
    TakeErrors();
}

TEST_F(DesignGateTest, WhatIsReplacedUnaskedIsPutAsideWithWhatTheServerLacks) {
    EditThere("bed");
    Enter();
    services.isDown = true;
    Edit("sofa");
    rooms->gate->Keep(PathFor(7), nullptr, MakeShared<JsonDefaultValue>(DesignOf({"table"})));
    Pass(1);
    Kill(), WatchAside();
    services.isDown = false;
    SignIn(7);
    Pass(5);
    EXPECT_EQ(StoredOf(), Pieces({"table"}));
    ASSERT_THAT(aside, testing::SizeIs(1));
    EXPECT_EQ(PiecesOf(aside[0]), Pieces({"bed", "sofa"}));
}

TEST_F(DesignGateTest, AnOrderReplacesWhateverIsStoredByThen) {
    EditThere("bed");
    Enter();
    Edit("sofa");
    services.intercept = [&, writes = 0](const engine::HttpRequest& request) mutable {
        if (request.method == "PUT" && ++writes == 1) {
            EditThere("lamp");
            rooms->gate->Keep(PathFor(7), nullptr, MakeShared<JsonDefaultValue>(DesignOf({"table"})));
        }
        return std::optional<engine::TransferEnd>();
    };
    Pass(3);
    EXPECT_EQ(StoredOf(), Pieces({"table"}));
}

TEST_F(DesignGateTest, ACeilingSlotHasOneLampTheLaterOne) {
    const auto hang = [](const char* lamp) {
        JsonDefaultValue design = DesignOf({lamp});
        design.products[0].ceiling_key = "pendant-1";
        return design;
    };
    Enter();
    services.Write(PathFor(7), Write(hang("theirs")));
    Keep(hang("ours"));
    Pass(1);
    EXPECT_EQ(StoredOf(), Pieces({"ours"}));
}

/// Another device may have missed the answer, and would send its edit again.
TEST_F(DesignGateTest, AnOrderStillListsTheEditsThatItHasReplaced) {
    Edit("sofa");
    Pass(1);
    const List<std::string> edits = StoredDesign().edits;
    ASSERT_THAT(edits, testing::SizeIs(1));
    rooms->gate->Keep(PathFor(7), nullptr, MakeShared<JsonDefaultValue>(DesignOf({"table"})));
    Pass(1);
    EXPECT_EQ(StoredOf(), Pieces({"table"}));
    EXPECT_THAT(StoredDesign().edits, Contains(edits[0]));
}

/// Who was away keeps aside by it what was not sent.
TEST_F(DesignGateTest, AnOrderIsKnownAsSuchHoweverMuchFollows) {
    Replace(DesignOf({"table"}));
    for (int i = 0; i < 110; ++i) Edit(fmt::format("chair {}", i)), Pass(0.2);
    const auto isOrder = [](const std::string& edit) {
        const auto parts = engine::Split(edit, "@");
        return parts.size() == 3 && parts[0] == parts[1];
    };
    EXPECT_EQ(std::ranges::count_if(StoredDesign().edits, isOrder), 1);
    EXPECT_LT(StoredDesign().edits.Count(), 110);
    for (int i = 0; i < 210; ++i) Replace(DesignOf({"bed"})), Pass(0.2);
    EXPECT_EQ(StoredDesign().edits.Count(), 200) << "or they would grow for ever";
}

TEST_F(DesignGateTest, AnUnsentEditOutlivesTheProgramForItsUserAlone) {
    EditThere("bed");
    Enter();
    services.isDown = true;
    Edit("sofa");
    Pass(0.5);
    ASSERT_EQ(engine::files::ListBelow(kept).size(), 1u);
    struct stat file{};
    ASSERT_EQ(stat((kept / engine::files::ListBelow(kept)[0]).c_str(), &file), 0);
    EXPECT_EQ(file.st_mode & 0777, 0600u);

    Kill();
    services.isDown = false;
    EditThere("lamp");
    SignIn(8);
    Pass(5);
    EXPECT_EQ(services.Read("Production/user/8"), "null");
    EXPECT_EQ(StoredOf(), Pieces({"bed", "lamp"}));
    EXPECT_FALSE(rooms->gate->IsBehind());
    SignOut();
    SignIn(7);
    Pass(1);
    EXPECT_EQ(StoredOf(), Pieces({"bed", "lamp", "sofa"}));
    EXPECT_THAT(engine::files::ListBelow(kept), IsEmpty());
}

TEST_F(DesignGateTest, WhatWasBegunBeforeTheDesignArrivedIsNotTakenForItAfterAKill) {
    services.isDown = true;
    rooms->gate->Keep(PathFor(7), room, MakeShared<JsonDefaultValue>(DesignOf({"sofa"})), true);
    Pass(0.5);
    Kill();
    SignIn(7);
    EXPECT_TRUE(rooms->IsAwaited(Room("7")));
    TakeErrors();
}

TEST_F(DesignGateTest, AnEditWhoseAnswerTheKilledProgramMissedDoesNotComeBack) {
    EditThere("bed");
    Enter();
    LoseAnswer();
    Edit("sofa");
    ASSERT_TRUE(StepUntil([&] { return services.isDown; }));
    Kill();
    services.isDown = false;
    services.intercept = {};
    ASSERT_EQ(StoredOf(), Pieces({"bed", "sofa"}));
    JsonDefaultValue design = DesignOf({"bed"});  // somebody takes the sofa away, by starting over
    design.edits = StoredDesign().edits;
    design.edits.push_back("a@a@tablet");
    services.Write(PathFor(7), Write(design));
    WatchAside();
    SignIn(7);
    Pass(2);
    EXPECT_EQ(StoredOf(), Pieces({"bed"}));
    EXPECT_THAT(aside, IsEmpty());
    EXPECT_FALSE(rooms->gate->IsBehind());
}

TEST_F(DesignGateTest, ADeviceThatCannotKeepDesignsStillSignsInAndStores) {
    engine::files::Write(kept / "notes.txt", "not a design");
    engine::files::Write(kept / (PathFor(7) + ".json"), "{\"des");
    SignOut();
    SignIn(7);
    Enter();
    Edit("bed");
    Pass(1);
    EXPECT_EQ(StoredOf(), Pieces({"bed"}));

    std::filesystem::remove_all(kept);
    std::filesystem::create_directory_symlink("/proc", kept);  // where nobody can write
    std::vector<std::string> told;
    const auto telling = setback.Subscribe([&](const std::string& text) { told.push_back(text); });
    Edit("sofa");
    Pass(1);
    EXPECT_TRUE(rooms->gate->IsAtRest());
    Pass(9);
    EXPECT_EQ(StoredOf(), Pieces({"bed", "sofa"}));
    EXPECT_THAT(told, IsEmpty()) << "the server has it";
    services.isDown = true;
    for (const char* piece : {"lamp", "rug", "chair"}) Edit(piece), Pass(10);
    EXPECT_THAT(told, ElementsAre("saving.device-fails")) << "once";
    std::filesystem::remove(kept);
    Pass(3);
    EXPECT_TRUE(engine::files::Exists(kept / (PathFor(7) + ".json"))) << "it takes something again";
    const DiskSpace none(0);
    Edit("shelf"), Pass(10);
    EXPECT_THAT(told, ElementsAre("saving.device-fails", "saving.device-full")) << "each time by its reason";
    EXPECT_THAT(TakeErrors(), Contains(HasSubstr("cannot keep an unsent design")));
}

TEST_F(DesignGateTest, TheServerWaitsForAHangingDiskOnlyWhereAKillWouldBringAnOlderEditBack) {
    EditThere("bed");
    Enter();
    {
        const HungDisk disk;
        Edit("sofa");
        Edit("lamp");
        disk.Pass(4);
        EXPECT_EQ(StoredOf(), Pieces({"bed", "sofa", "lamp"}));
    }
    Pass(1);
    EXPECT_THAT(engine::files::ListBelow(kept), IsEmpty()) << "what it has written late";

    services.isDown = true;
    Edit("rug");
    Pass(1);
    {
        const HungDisk disk;
        Edit("chair");
        services.isDown = false;
        disk.Pass(30);
        EXPECT_EQ(StoredOf(), Pieces({"bed", "sofa", "lamp"}));
    }
    Pass(20);
    EXPECT_EQ(StoredOf(), Pieces({"bed", "sofa", "lamp", "rug", "chair"}));
    TakeErrors();
}

TEST_F(DesignGateTest, AnEditThatTheDiskTakesLateIsNoNewsAfterAKill) {
    EditThere("bed");
    Enter();
    const engine::Path atTheKill = folder / "at the kill";
    {
        const HungDisk disk;
        Edit("sofa");
        disk.Pass(1);
        engine::RunOnDisk([&] { std::filesystem::rename(kept, atTheKill); }, [] {});
        Keep(DesignOf({"bed"}));
        disk.Pass(4);
    }
    Pass(1);
    std::filesystem::rename(atTheKill, kept);
    ASSERT_THAT(engine::files::ListBelow(kept), testing::SizeIs(1));
    Kill();
    SignIn(7);
    Pass(2);
    EXPECT_EQ(StoredOf(), Pieces({"bed"}));
}

/// That version kept a whole design, and the fingerprints of those that it may replace.
TEST_F(DesignGateTest, WhatVersion10HasLeftIsJoinedOrKeptAside) {
    // Of a room with a bed at 1.5 m.
    constexpr const char* bed =
        R"({"original_sku":"bed","zimbrel_sku":"","position":{"x":1.5,"y":0.0,"z":0.0},)"
        R"("eulerAngles":{"x":0.0,"y":0.0,"z":0.0},"defaultLayer":"","ceiling_key":"","floorIndex":0})";
    constexpr const char* sofa = R"({"original_sku":"sofa"})";
    const auto shown = engine::Node::Parse(fmt::format("[[],[{}]]", bed)).Json();
    const std::string mark = engine::ContentHash(engine::AsBytes(shown));
    WatchAside();
    for (const bool isStrayed : {false, true}) {
        services.Write(PathFor(7), fmt::format(R"({{"products":[{}]}})", isStrayed ? sofa : bed));
        SignOut();
        engine::files::Write(kept / (PathFor(7) + ".json"),
                             fmt::format(R"({{"design":{{"products":[{},{}]}},"replaces":["{}"]}})", bed, sofa, mark));
        SignIn(7);
        Pass(2);
        EXPECT_EQ(StoredOf(), isStrayed ? Pieces({"sofa"}) : Pieces({"bed", "sofa"}));
        EXPECT_EQ(aside.size(), isStrayed ? 1u : 0u);
        EXPECT_THAT(engine::files::ListBelow(kept), IsEmpty());
    }
}

/// Three devices at one room, in any order of events. This one is real. The others know the rule by heart, and have
/// outages of their own.
class NoEditIsLost : public DesignGateTest, public testing::WithParamInterface<int> {
protected:
    /// What somebody has done to one piece. A piece is known by its `zimbrel_sku` or its surface, and tells its last
    /// event by its place or its finish.
    struct Event {
        std::string piece;
        bool isGone = false;
        std::set<int> seen;  ///< those before it that its author knew
        int edition = 0;     ///< of the ready-made room that it is from, and no edit
    };
    struct Device {
        Shared<JsonDefaultValue> room;
        std::map<std::string, std::set<int>> seen;
        std::map<std::string, std::string> changed;  ///< of the other devices: names, and the keys of the edits
        bool isOnline = true;
        bool replaces = false;   ///< its last work is no edit of pieces
        bool isLooking = false;  ///< at a loaded design, which takes the room's place with its first edit
        int edition = 0;         ///< of the ready-made room that it has opened
    };

    static std::pair<std::string, int> Read(const JsonProductValue& piece) {
        return {piece.zimbrel_sku, int(piece.position.x)};
    }
    static std::pair<std::string, int> Read(const JsonMaterialValue& surface) {
        return {surface.object_key, engine::ParseInt(surface.material_key).value_or(0)};
    }
    int NewEvent(Device& device, const std::string& piece, bool isGone = false) {
        events.push_back({piece, isGone, device.seen[piece]});
        device.seen[piece].insert(int(events.size()) - 1);
        return int(events.size()) - 1;
    }
    JsonProductValue Piece(Device& device, const std::string& piece, const std::string& name) {
        const int event = NewEvent(device, piece);
        return {.original_sku = "SOFA", .zimbrel_sku = piece, .position = {float(event), 0, 0}, .name = name};
    }
    /// As it was before there were names.
    JsonDefaultValue FirstDesign(Device& device) {
        JsonDefaultValue design = DesignOf({});
        for (const char* piece : {"a", "b", "c"}) design.products.push_back(Piece(device, piece, ""));
        return design;
    }

    /// Another edition of the ready-made room. It reaches only rooms that are still as ready-made.
    void Publish() {
        Device nobody;
        const JsonDefaultValue design = FirstDesign(nobody);
        ++edition;
        for (std::size_t piece = 1; piece <= design.products.size(); ++piece)
            events[events.size() - piece].edition = edition;
        services.Write(HelpTool::GetDefaultKey(Room("7"), "Production"), Write(design));
    }

    /// All of what the room has shown makes way.
    JsonDefaultValue Loaded(Device& device) {
        JsonDefaultValue loaded = FirstDesign(device);
        NameProducts(loaded);
        for (const auto& product : device.room->products)
            if (std::ranges::count(loaded.products, product.zimbrel_sku, &JsonProductValue::zimbrel_sku) == 0)
                NewEvent(device, product.zimbrel_sku, true);
        for (const auto& surface : device.room->materials) NewEvent(device, surface.object_key, true);
        return loaded;
    }

    JsonDefaultValue Work(Device& device) {
        const auto kind = random() % 20;
        const bool startsOver = kind == 19;  // which is stored at once
        if (kind == 18) {
            device.isLooking = true;
            device.replaces = false;
            return *device.room;
        }
        device.replaces = std::exchange(device.isLooking, false) || startsOver;
        JsonDefaultValue design = device.replaces ? Loaded(device) : *device.room;
        if (startsOver) return design;
        auto& products = design.products;
        const std::size_t chosen = products.empty() ? 0 : random() % products.size();
        if (kind < 6 || products.empty()) {
            products.push_back(Piece(device, fmt::format("new {}", events.size()), HelpTool::NewKey()));
        } else if (kind < 11) {
            products[chosen] = Piece(device, products[chosen].zimbrel_sku, products[chosen].name);
        } else if (kind < 13) {
            NewEvent(device, products[chosen].zimbrel_sku, true);
            products.RemoveAt(chosen);
        } else {
            const std::string surface = fmt::format("wall {}", random() % 3);
            std::erase_if(design.materials, [&](const auto& other) { return other.object_key == surface; });
            const int event = NewEvent(device, surface, kind == 17);
            if (kind < 17) design.materials.push_back({surface, "wall", std::to_string(event)});
        }
        return design;
    }
    void See(Device& device, Shared<JsonDefaultValue> design) {
        device.room = std::move(design);
        device.isLooking = false;
        const auto learn = [&](const auto& piece) {
            const auto& [name, event] = Read(piece);
            if (events[event].edition) device.edition = events[event].edition;
            device.seen[name].insert(event);
            device.seen[name].insert(events[event].seen.begin(), events[event].seen.end());
        };
        std::ranges::for_each(device.room->products, learn);
        std::ranges::for_each(device.room->materials, learn);
    }

    // ---- This device ----

    void WorkHere() {
        room = here.room;
        JsonDefaultValue design = Work(here);
        here.replaces ? Replace(std::move(design)) : Keep(std::move(design));
        here.room = room;
    }
    void EnterHere() {
        Enter();
        See(here, room);
    }
    void BeginTrouble() {
        const auto kind = random() % 5;
        if (kind == 0) services.isDown = true;
        if (kind == 1) services.hold = [](const engine::HttpRequest&) { return true; };
        if (kind == 2) RefuseWrites();
        if (kind >= 3) LoseAnswer();
        isAsideRefused = random() % 2;
    }
    void EndTrouble() {
        isAsideRefused = false;
        services.isDown = false;
        services.hold = {};
        services.intercept = {};
    }

    // ---- The others ----

    bool IsBegun() const { return services.Read(PathFor(7)) != "null"; }
    JsonDefaultValue Joined(Device& device) {
        const std::string readyMade = HelpTool::GetDefaultKey(Room("7"), "Production");
        if (!IsBegun())
            return device.changed.empty() ? JsonDefaultValue::CreateFromJSON(services.Read(readyMade)) : *device.room;
        const JsonDefaultValue stored = StoredDesign();
        std::erase_if(device.changed, [&](const auto& change) { return stored.edits.Contains(change.second); });
        const bool replaces = device.changed.contains("*");
        JsonDefaultValue joined = JoinDesigns(
            stored, *device.room, [&](const std::string& name) { return replaces || device.changed.contains(name); });
        if (replaces) joined.edits = device.room->edits;
        return joined;
    }
    void WorkThere(Device& device) {
        JsonDefaultValue design = Work(device);
        const std::string edit = HelpTool::NewKey();
        if (device.replaces) device.changed = {{"*", edit}};
        else
            for (const std::string& name : Differences(*device.room, design)) device.changed[name] = edit;
        design.edits = device.room->edits;
        design.edits.push_back(edit);
        *device.room = std::move(design);
    }
    /// It may miss the answer, and then sends the same again.
    void Send(Device& device) {
        JsonDefaultValue joined = Joined(device);
        if (device.changed.empty()) return;
        List<std::string> edits;
        if (IsBegun()) {
            const JsonDefaultValue stored = StoredDesign();
            const auto isSeen = [&](const std::string& edit) { return device.room->edits.Contains(edit); };
            if (device.changed.contains("*") && !std::ranges::all_of(stored.edits, isSeen)) aside.push_back(stored);
            edits = stored.edits;
        } else {
            begunWith = device.edition;
        }
        for (const std::string& edit : device.changed | std::views::values)
            if (!edits.Contains(edit)) edits.push_back(edit);
        joined.edits = edits;
        services.Write(PathFor(7), Write(joined));
        if (random() % 4) device.changed.clear();
    }
    void Follow(Device& device) { See(device, MakeShared<JsonDefaultValue>(Joined(device))); }

    // ---- The judge ----

    void ExpectAllThatNobodyHasOverwritten(const std::string& story) {
        const JsonDefaultValue stored = StoredDesign();
        std::map<std::string, std::set<int>> there, last;
        std::set<int> overwritten, keptAside;
        for (const auto& piece : stored.products)
            ASSERT_TRUE(there[Read(piece).first].insert(Read(piece).second).second) << "twice" << story;
        for (const auto& surface : stored.materials) there[Read(surface).first].insert(Read(surface).second);
        for (const JsonDefaultValue& design : aside) {
            for (const auto& piece : design.products) keptAside.insert(Read(piece).second);
            for (const auto& surface : design.materials) keptAside.insert(Read(surface).second);
        }
        for (const Event& event : events) overwritten.insert(event.seen.begin(), event.seen.end());
        for (int event = 0; event < int(events.size()); ++event)
            if (!overwritten.contains(event) && (!events[event].edition || events[event].edition == begunWith))
                last[events[event].piece].insert(event);
        for (const auto& [piece, event] : there)
            ASSERT_TRUE(last.contains(piece)) << piece << " comes from another edition" << story;
        for (const auto& [piece, candidates] : last) {
            const auto isGone = [&](int event) { return events[event].isGone || keptAside.contains(event); };
            ASSERT_LE(there[piece].size(), 1u) << piece << " stands there twice" << story;
            if (there[piece].empty())
                ASSERT_TRUE(std::ranges::any_of(candidates, isGone)) << piece << " is lost" << story;
            else ASSERT_TRUE(candidates.contains(*there[piece].begin())) << piece << " came back" << story;
        }
    }

    /// --gtest_random_seed=N has ten other seeds.
    std::mt19937 random{unsigned(GetParam() + 10 * GTEST_FLAG_GET(random_seed))};
    std::vector<Event> events;
    Device here;
    std::array<Device, 2> others;
    int edition = 0, begunWith = 0;  ///< of the ready-made room: the newest, and that from which hers has grown
};

TEST_P(NoEditIsLost, WhateverHappensBetweenThreeDevices) {
    for (int sequence = 0; sequence < 10; ++sequence) {
        events.clear();
        aside.clear();
        here = {};
        others = {};
        edition = begunWith = 0;
        Publish();
        services.Write(PathFor(7), random() % 2 ? "null" : Write(FirstDesign(here)));
        SignOut();
        SignIn(7);
        WatchAside();
        EnterHere();
        for (Device& device : others) device.room = MakeShared<JsonDefaultValue>(), Follow(device);
        if (random() % 2) Publish();
        std::string story = fmt::format(" in sequence {}:", sequence);
        const bool isAlone = random() % 4 == 0;
        bool isInRoom = true, isTroubled = false;
        for (int step = 0; step < 40; ++step) {
            const auto choice = random() % 20;
            Device& other = others[random() % 2];
            story += fmt::format(" {}", choice);
            if (choice < 5 && isInRoom) WorkHere();
            else if (choice < 7 && !isTroubled) EnterHere(), isInRoom = true;
            else if (isAlone && choice < 16) continue;
            else if (choice < 10) WorkThere(other);
            else if (choice < 13 && other.isOnline) Send(other);
            else if (choice < 15 && other.isOnline) Follow(other);
            else if (choice == 15) other.isOnline = !other.isOnline;
            else if (choice == 16) std::exchange(isTroubled, !isTroubled) ? EndTrouble() : BeginTrouble();
            else if (choice == 17) random() % 2 ? services.GoSilent() : Publish();
            else if (choice == 18) Step(3), Kill(), WatchAside(), SignIn(7), isInRoom = false;
            else if (choice == 19)
                SignOut(), Pass(double(random() % 3)), SignIn(random() % 3 ? 7 : 8), isInRoom = false;
            if (choice == 19 && Z::UserManagement::instance->userKey == "8") Pass(1), SignOut(), SignIn(7);
            Pass(double(random() % 4) * 0.4);
            if (!begunWith && IsBegun()) begunWith = here.edition;
        }
        EndTrouble();
        Pass(20);
        if (!begunWith) begunWith = here.edition;
        for (Device& device : others) Send(device), Send(device);
        if (!IsBegun()) continue;  // nobody has changed anything
        for (Device& device : others) Follow(device);
        SignOut();  // what it knows of the room may be old, if its connection has died
        SignIn(7);
        Pass(1);
        EnterHere();
        TakeErrors();
        ASSERT_NO_FATAL_FAILURE(ExpectAllThatNobodyHasOverwritten(story));
        if (isAlone) ASSERT_THAT(aside, IsEmpty()) << "she has seen all of it" << story;
        for (const Device* device : {&here, &others[0], &others[1]})
            ASSERT_TRUE(Differences(*device->room, StoredDesign()).empty()) << "the rooms differ" << story;
        ASSERT_FALSE(rooms->gate->IsBehind());
    }
}
INSTANTIATE_TEST_SUITE_P(Seeds, NoEditIsLost, testing::Range(0, 10));

}  // namespace
}  // namespace test
