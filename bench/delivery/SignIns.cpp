// What a change of the user's data costs after a thousand sign-ins against after a few, and the memory that they leave.
// The server is the real one; the time is this program's processor time, so waiting for answers does not count.
#include "bench/Ratio.h"
#include "core/helpers/HelpTool.h"
#include "core/state/DataManagement.h"
#include "core/state/SettingApp.h"
#include "core/state/UserManagement.h"
#include "delivery/FirebaseCollectionManagement.h"
#include "delivery/FirebaseHomeFeedManagement.h"
#include "delivery/FirebaseProgressManagement.h"
#include "delivery/FirebaseRoomDataManagement.h"
#include "delivery/FirebaseSaveAsManagement.h"
#include "engine/net/Services.h"
#include "screens/account/ZimbrelLogin.h"

#include <malloc.h>
#include <unistd.h>

#include <ctime>

using namespace Zimbrel_Zaduv;

namespace {

constexpr int users = 10, manySignIns = 1000, refreshes = 50, runs = 5;
constexpr int productsInRoom = 60;

template <class T> T WaitFor(Task<T> task) {
    engine::loop.RunUntil([&] { return task.IsDone(); });
    return task.await_resume();
}

const AppDataKey& Room() { return DataManagement::instance->appDataKey; }
engine::DatabaseReference UserNode() { return engine::DatabaseRoot().Child("Production/user").Child(Room().user_key); }

/// As far as into a room, so that every kind of listener is attached.
void SignIn(int userId) {
    UserManagement::userChanged();
    ZimbrelLogin::instance->currentUser.userId = userId;
    AppDataKey& room = DataManagement::instance->appDataKey;
    room.user_key = UserManagement::instance->userKey = std::to_string(userId);
    room.brandproject_key = room.project_key = room.house_key = room.houseSetting_key = room.room_key = "a";
    room.house_mode_key = "L";

    FirebaseProgressManagement::instance->SetUser();
    FirebaseCollectionManagement::instance->SetUser();
    FirebaseHomeFeedManagement::instance->SetUser();
    FirebaseSaveAsManagement::instance->SetUser();
    FirebaseRoomDataManagement::instance->SetUser();
    WaitFor(FirebaseRoomDataManagement::instance->GetFirebaseRoomJsonValue(room));
    WaitFor(FirebaseSaveAsManagement::instance->GetFirebaseSaveAsJsonValue(room));
    engine::loop.RunUntil([] { return FirebaseHomeFeedManagement::instance->isGetUserLog; });
}

/// Changes one node of each kind, and waits until the sync classes hold the last of them.
Task<> Refresh() {
    static int count = 0;
    const std::string date = std::to_string(++count);
    JsonDefaultValue design;
    design.updated_date = date;
    design.products.resize(productsInRoom);
    JsonCardInfo card;
    card.updated_date = date;
    DictionaryOfStringAndJsonCardInfo cards;
    cards.Add(HelpTool::GetCardKey(card.data_key), card);
    JsonCollection collection;
    collection.updated_at = date;
    JsonRender order;
    order.status = "Done";
    order.finished_at = date;
    order.products = design.products;

    co_await engine::DatabaseRoot().Child(HelpTool::GetRecontinueKey(Room(), "Production")).SetRecord(design);
    co_await engine::DatabaseRoot().Child(HelpTool::GetSaveAsKey(Room(), "Production")).SetRecord(card);
    co_await UserNode().Child("user_log/dicJsonCard_lastvisited").SetRecord(cards);
    co_await UserNode().Child("collection/one").SetRecord(collection);
    co_await UserNode().Child("task/one").SetRecord(order);
    co_await Until([&] {
        const auto* held = FirebaseProgressManagement::instance->dicJsonTaskRender.Find("one");
        return held && (*held)->jsonRender.finished_at == date;
    });
}

double LeastProcessorTime() {
    std::clock_t least = std::numeric_limits<std::clock_t>::max();
    for (int run = 0; run < runs; ++run) {
        const std::clock_t start = std::clock();
        for (int refresh = 0; refresh < refreshes; ++refresh) WaitFor(Refresh());
        least = std::min(least, std::clock() - start);
    }
    return double(least);
}

double MemoryInUse() {
    const auto heap = mallinfo2();
    return double(heap.uordblks + heap.hblkhd);
}

}  // namespace

int main() {
    const engine::Path work = std::filesystem::temp_directory_path() / fmt::format("zimbrel-sign-ins-{}", getpid());
    const Finally tidy{[&] { std::filesystem::remove_all(work); }};
    engine::OpenLogFile(work / "log");
    engine::ConnectServices(engine::ServiceStart{.dataFolder = work});
    engine::loop.frameRate = 500;

    GameObject& program = *engine::world.Root().AddChild("program");
    program.Add<SettingApp>()->appInfo->saveUrl = work;
    program.Add<UserManagement>();
    program.Add<DataManagement>()->patch = MakeShared<PatchSO>();
    program.Add<ZimbrelLogin>();
    program.Add<FirebaseProgressManagement>();
    program.Add<FirebaseCollectionManagement>();
    program.Add<FirebaseHomeFeedManagement>();
    program.Add<FirebaseSaveAsManagement>();
    program.Add<FirebaseRoomDataManagement>();

    for (int user = 0; user < users; ++user) {
        SignIn(user);
        WaitFor(Refresh());
    }
    const double timeBefore = LeastProcessorTime(), memoryBefore = MemoryInUse();
    for (int signIn = 0; signIn < manySignIns; ++signIn) SignIn(signIn % users);
    const double timeAfter = LeastProcessorTime(), memoryAfter = MemoryInUse();
    bench::Report("a refresh after 1,000 sign-ins / after ten", timeAfter / timeBefore, 1.25);
    bench::Report("memory in use after them / before", memoryAfter / memoryBefore, 1.1);

    engine::world.Clear();
    engine::DisconnectServices();
}
