#include "delivery/FirebaseCollectionManagement.h"

#include "core/helpers/HelpTool.h"
#include "core/state/DataManagement.h"

using engine::Snapshot;

namespace Zimbrel_Zaduv {

static const engine::Known<FirebaseCollectionManagement> known;

namespace {

constexpr const char* bookmarkType = "bookmark";
constexpr const char* bookmarkDate = "04:09:1994 15:00:00 PM";  ///< before all others, so that it is shown first

/// Puts the entry in or takes it out, whatever is there by then. The first one begins the bookmarks.
void SetBookmark(JsonCollection& bookmarks, const JsonCollectionData& entry, bool isOn, const std::string& date) {
    if (isOn == bookmarks.dicJsonCollectionData.ContainsKey(entry.data_key)) return;
    if (isOn && !bookmarks.IsBookmarks())
        bookmarks = {.collection_name = "Bookmark",
                     .collection_type = bookmarkType,
                     .created_at = bookmarkDate,
                     .distributed_at = date};
    if (isOn) bookmarks.dicJsonCollectionData.Add(entry.data_key, entry);
    else bookmarks.dicJsonCollectionData.Remove(entry.data_key);
    bookmarks.updated_at = date;
}

engine::Node SharedCopyOf(const JsonCollection& collection, const std::string& user) {
    engine::Node record = engine::Node::Parse(engine::Write(collection));
    record.Set("user_key", engine::Node::Of(user));  // a shared entry belongs to the user whom it names
    return record;
}

engine::DateTime CreationOf(const JsonTaskCollection& collection) {
    try {
        return HelpTool::ParseToDateFormat(collection.jsonCollection.created_at);
    } catch (const std::exception& error) {
        LogError("{} : {}", collection.keyTask, error.what());
        return HelpTool::ParseToDateFormat("2000-01-01 00:00:00");
    }
}

}  // namespace

void FirebaseCollectionManagement::Clear() {
    haveArrived = false;
    stored = {};
    unsent = {};
    dicJsonTaskCollection = {};
    listJsonCollectionSorting = listJsonCollectionKeySorting = {};
    jsonCollection_bookmark = {};
    bookMark_collection = {};
    collectionsChanged();
}

void FirebaseCollectionManagement::SetUser() {
    BeginSignIn();
    const auto take = [this](const Snapshot& child) { Take(child.Key(), child.Value()); };
    Listen(Collections(), {.added = take,
                           .changed = take,
                           .removed = [this](const Snapshot& child) { Take(child.Key(), {}); },
                           .complete =
                               [this] {
                                   haveArrived = true;
                                   collectionsChanged();
                               }});
}

/// The same for each device, so that two that begin the bookmarks at once fill one collection. Should there be several
/// all the same, all settle on the later ones.
std::string FirebaseCollectionManagement::BookmarksKey() const {
    std::string last;
    for (const auto& [key, collection] : stored)
        if (collection.At("collection_type").Text() == bookmarkType) last = std::max(last, key);
    return last.empty() ? "bookmarks-" + user_key : last;
}

void FirebaseCollectionManagement::Take(const std::string& key, engine::Node collection) {
    const std::string before = BookmarksKey();
    Log("{} : {}", key, collection.At("collection_name").Text());
    if (collection.IsNone()) stored.Remove(key);
    else stored.Set(key, std::move(collection));
    Show(key);
    if (const std::string now = BookmarksKey(); now != before) {
        Show(before);
        Show(now);
    }
}

/// As it is stored, with what this device has not sent yet.
void FirebaseCollectionManagement::Show(const std::string& key) {
    const JsonZimbrel& catalogue = DataManagement::instance->patch->jsonZimbrel;
    JsonTaskCollection now{key, {}};
    const engine::Node* known = stored.Find(key);
    if (known) now.jsonCollection = JsonCollection::CreateFromJSON(known->Json(), catalogue);
    unsent.PutOn(key, now.jsonCollection);
    const std::string bookmarks = BookmarksKey();
    if (key == bookmarks) unsent.PutOn("", now.jsonCollection);
    CheckTask(now);

    const auto* held = dicJsonTaskCollection.Find(key);
    if (!known && !now.jsonCollection.IsBookmarks()) {
        if (!dicJsonTaskCollection.Remove(key)) return;
    } else if (held) {
        if (engine::Write(**held) == engine::Write(now)) return;
        **held = std::move(now);
    } else dicJsonTaskCollection.Add(key, MakeShared<JsonTaskCollection>(std::move(now)));

    const auto* shown = dicJsonTaskCollection.Find(bookmarks);
    jsonCollection_bookmark = shown ? *shown : nullptr;
    bookMark_collection = shown ? std::shared_ptr<JsonCollection>(*shown, &(*shown)->jsonCollection) : nullptr;
    collectionsChanged();
}

JsonTaskCollection& FirebaseCollectionManagement::CheckTask(JsonTaskCollection& json) {
    auto& entries = json.jsonCollection.dicJsonCollectionData;
    List<std::string> gone;
    for (const auto [key, entry] : entries)
        if ((entry.type_key == "product" && !Products().dicProduct.ContainsKey(entry.json_key)) ||
            (entry.type_key == "inspiration" && !Projects().dicJsonInspiration.ContainsKey(entry.json_key)))
            gone.push_back(key);
    for (const std::string& key : gone) entries.Remove(key);
    return json;
}

Task<Stored> FirebaseCollectionManagement::SendCollection(JsonCollection jsonCollection) {
    if (user_key.empty()) throw std::invalid_argument("nobody is signed in");
    postRef = Environment().Child("collection").Push();
    return Confirm(WriteBothCopies(CopiesOf("collection", postRef.Key()), SharedCopyOf(jsonCollection, user_key)));
}

Task<Stored> FirebaseCollectionManagement::UpdateCollection(std::string collection_key, Edit edit) {
    return Confirm(Send(std::move(collection_key), std::move(edit)));
}

/// Without a key, to the bookmarks.
Task<> FirebaseCollectionManagement::Send(std::string key, Edit edit) {
    const int signIn = SignIn();
    const auto place = [=, this] { return key.empty() ? BookmarksKey() : key; };
    std::shared_ptr<void> waiting = unsent.Add(key, edit);
    const Finally end{[&] {
        waiting.reset();
        if (!IsGone() && signIn == SignIn()) Show(place());  // one that was refused goes again
    }};
    Show(place());
    if (key.empty() && !haveArrived) {  // nobody knows yet where they are
        co_await Until([=, this] { return haveArrived || signIn != SignIn(); });
        if (signIn != SignIn()) throw engine::Cancelled();
    }
    const Copies places = CopiesOf("collection", place());
    const bool isFirst = key.empty() && !stored.ContainsKey(place());
    if (!co_await ChangeList<JsonCollection>(places.own, std::move(edit), key.empty()))
        throw std::out_of_range("the user has no collection " + key);
    if (isFirst && signIn == SignIn() && bookMark_collection)
        Start(places.shared.Set(SharedCopyOf(*bookMark_collection, user_key)));
}

Task<Stored> FirebaseCollectionManagement::DeleteCollection(Shared<JsonTaskCollection> json) {
    const std::string key = json->keyTask;
    if (!dicJsonTaskCollection.ContainsKey(key)) co_return Stored::Yes;
    Task<> removal = Collections().Child(key).Remove();
    Take(key, {});  // one that is refused comes back as an added collection
    const Stored outcome = co_await Confirm(std::move(removal));
    if (outcome == Stored::Yes) Log("Remove : {}", key);
    co_return outcome;
}

void FirebaseCollectionManagement::ToggleBookMark(const JsonCollectionData& json) {
    const bool isOn = bookMark_collection && bookMark_collection->dicJsonCollectionData.ContainsKey(json.data_key);
    const auto toggle = [entry = json, isOn, date = HelpTool::NowAsStored()](JsonCollection& bookmarks) {
        SetBookmark(bookmarks, entry, !isOn, date);
    };
    Start(Confirm(Send("", toggle)));
}

void FirebaseCollectionManagement::SortingCollectionTask() {
    std::vector<std::pair<engine::DateTime, Shared<JsonTaskCollection>>> dated;
    for (const auto [key, collection] : dicJsonTaskCollection) dated.emplace_back(CreationOf(*collection), collection);
    std::stable_sort(dated.begin(), dated.end(), [](const auto& a, const auto& b) { return b.first < a.first; });

    listJsonCollectionSorting = {};
    for (const auto& [date, collection] : dated) listJsonCollectionSorting.push_back(collection);

    listJsonCollectionKeySorting = {};
    const auto show = [this](std::string_view prefix, const Shared<JsonTaskCollection>& collection) {
        Log("{}{}, key is {}", prefix, collection->jsonCollection.collection_type, collection->keyTask);
        listJsonCollectionKeySorting.push_back(collection);
    };
    int others = listJsonCollectionSorting.Count();
    if (others > 0 && listJsonCollectionSorting.back()->jsonCollection.IsBookmarks())
        show("First Add ", listJsonCollectionSorting[--others]);
    for (int place = 0; place < others; ++place) show(fmt::format("{} Add ", place), listJsonCollectionSorting[place]);
}

DictionaryOfStringAndJsonTaskCollection FirebaseCollectionManagement::GetCollectionByViewKey(
    const std::string& view_key) {
    SortingCollectionTask();
    DictionaryOfStringAndJsonTaskCollection reduced;
    for (const auto& collection : listJsonCollectionKeySorting)
        reduced.Add(collection->keyTask, HelpTool::GetCollectionByViewKey(*collection, view_key));
    return reduced;
}

}  // namespace Zimbrel_Zaduv
