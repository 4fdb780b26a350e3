#include "delivery/UserSync.h"

#include "core/state/SettingApp.h"
#include "core/state/UserManagement.h"
#include "delivery/Protocol.h"
#include "engine/net/AsUser.h"

using engine::ChildListener, engine::Snapshot;

namespace {

ChildListener::Report Logged(const char* kind, ChildListener::Report report) {
    if (!report) return {};
    return [kind, report = std::move(report)](const Snapshot& child) {
        Log("{} {}", kind, child.Key());
        report(child);
    };
}

}  // namespace

void UserSync::OnCreate() {
    Zimbrel_Zaduv::UserManagement::userChanged.Add(this, [this] { EndSignIn(); });
}

void UserSync::EndSignIn() {
    listeners.clear();
    ++signIns;
    user_key = {};
    Clear();
}

void UserSync::BeginSignIn() {
    BeginSignIn(Zimbrel_Zaduv::SettingApp::instance->appInfo, Zimbrel_Zaduv::UserManagement::instance->userKey);
}

void UserSync::BeginSignIn(Shared<AppInformation> settings, std::string user) {
    EndSignIn();
    reference = engine::DatabaseRoot();
    appInfo = std::move(settings);
    user_key = std::move(user);
}

engine::DatabaseReference UserSync::Environment() const { return reference.Child(appInfo->applicationType); }
engine::DatabaseReference UserSync::UserNode() const { return Environment().Child("user").Child(user_key); }

engine::Node UserSync::WithEdits(engine::Node stored, const engine::Node& before, const engine::Node& after) {
    for (const engine::Node* side : {&before, &after})  // one has no entry for what is empty there
        for (const auto& [name, child] : side->All())
            if (after.At(name) != before.At(name)) stored.Set(name, after.At(name));
    return stored;
}

UserSync::Copies UserSync::CopiesOf(std::string_view kind, const std::string& key) const {
    return {Environment().Child(kind).Child(key), UserNode().Child(kind).Child(key)};
}

Task<> UserSync::WriteBothCopies(const Copies& places, const engine::Node& record) {
    return engine::DatabaseRoot().Update({{places.shared.Path(), record}, {places.own.Path(), record}});
}

Task<std::string> UserSync::PlaceOrder(std::string json) const {
    constexpr double longestPlacing = 20;  // seconds: what was begun before goes first
    const Copies places = CopiesOf("task", Environment().Child("task").Push().Key());
    const std::string user = engine::UserToken();
    // The user will order again, so this one must not turn up later. It may have arrived with only its answer lost.
    const auto takeBack = [&] { Start(engine::AsUser(user, [&] { return WriteBothCopies(places, {}); })); };
    try {
        if (co_await InTime(longestPlacing, WriteBothCopies(places, engine::Node::Parse(json))))
            co_return places.shared.Key();
    } catch (const engine::DatabaseError& error) {
        if (error.trouble == engine::Trouble::Impostor) takeBack();  // a page has come in the answer's place
        throw;
    }
    takeBack();
    throw engine::DatabaseError("the database does not answer");
}

Task<bool> UserSync::MarkOrderRead(const std::string& key) const {
    return CopiesOf("task", key).own.Change([](engine::Node order) {
        order.Set("status", engine::Node::Of(order_status::read));
        return order;
    });
}

void UserSync::TellWhyItWaits(const Snapshot& order) {
    const bool isWaiting = order.Child("status").Text() == order_status::waiting;
    const std::string message = order.Child("message").Text();
    if (isWaiting && message == order_status::diskFull) setback("renders.disk-full");
    if (isWaiting && message == order_status::memoryShort) setback("renders.memory-short");
}

Task<> UserSync::TellWhyItStillWaits(Snapshot order) const {
    constexpr double usualStart = 20;  // seconds until a dispatcher has looked at it anew
    if (order.Child("status").Text() != order_status::waiting || !order.Child("message").Exists()) co_return;
    const int user = SignIn();
    const engine::DatabaseReference own = CopiesOf("task", order.Key()).own;
    co_await Seconds(usualStart);
    if (user != SignIn()) co_return;
    const Snapshot now = co_await own.Get();
    if (user == SignIn() && now.Value() == order.Value()) TellWhyItWaits(now);
}

std::function<Task<>()> UserSync::RemovalOf(const std::string& key) const {
    return [places = CopiesOf("task", key), user = engine::UserToken()] {
        return engine::AsUser(user, [&] { return WriteBothCopies(places, {}); });
    };
}

void UserSync::Listen(const engine::DatabaseQuery& node, ChildListener listener) {
    listeners.push_back(node.Listen({
        .added = Logged("HandleAdd", std::move(listener.added)),
        .changed = Logged("HandleChanged", std::move(listener.changed)),
        .removed = Logged("HandleRemove", std::move(listener.removed)),
        .complete = std::move(listener.complete),
    }));
}

Task<Snapshot> UserSync::ReadPatiently(engine::DatabaseReference node) {
    constexpr double longestPause = 30;
    const int signIn = signIns;
    for (double pause = 1; signIn == signIns; pause = std::min(pause * 2, longestPause)) {
        try {
            Snapshot answer = co_await node.Get();
            if (signIn == signIns) co_return answer;
        } catch (const engine::DatabaseError& error) {
            LogError("{} : {}", node.Path(), error.what());
        }
        co_await Seconds(pause);
    }
    throw engine::Cancelled();
}
