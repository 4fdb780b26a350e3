#include "delivery/FirebaseCollectionManagement.h"

#include "core/helpers/HelpTool.h"
#include "core/state/DataManagement.h"

using engine::Snapshot;

namespace Zimbrel_Zaduv {

static const engine::Known<FirebaseCollectionManagement> known;

namespace {

constexpr const char* bookmarkType = "bookmark";
constexpr const char* bookmarkDate = "04:09:1994 15:00:00 PM";  ///< before all others, so that it is shown first

bool IsBookmark(const JsonTaskCollection& collection) {
    return collection.jsonCollection.collection_type == bookmarkType;
}

JsonCollection NewBookmarks() {
    JsonCollection bookmarks;
    bookmarks.collection_name = "Bookmark";
    bookmarks.collection_type = bookmarkType;
    bookmarks.created_at = bookmarkDate;
    bookmarks.distributed_at = bookmarks.updated_at = HelpTool::NowAsStored();
    return bookmarks;
}

void Toggle(JsonCollection& bookmarks, const JsonCollectionData& entry) {
    if (!bookmarks.dicJsonCollectionData.Remove(entry.data_key))
        bookmarks.dicJsonCollectionData.Add(entry.data_key, entry);
    bookmarks.updated_at = HelpTool::NowAsStored();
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
    dicJsonTaskCollection = {};
    listJsonCollectionSorting = listJsonCollectionKeySorting = {};
    unknownEntries = {};
    firstToggles = {};
    SetBookMark({});
    collectionsChanged();
}

void FirebaseCollectionManagement::SetUser() {
    BeginSignIn();
    const auto take = [this](const Snapshot& child) { HandleChildChanged(child); };
    const auto drop = [this](const Snapshot& child) { HandleChildRemoved(child); };
    Listen(Collections(), {.added = take, .changed = take, .removed = drop});
}

void FirebaseCollectionManagement::HandleChildChanged(const Snapshot& child) {
    if (Take(child)) collectionsChanged();
}

void FirebaseCollectionManagement::HandleChildRemoved(const Snapshot& child) {
    if (Forget(child.Key())) collectionsChanged();
}

/// False for the echo of what this device has written.
bool FirebaseCollectionManagement::Take(const Snapshot& child) {
    const JsonZimbrel& catalogue = DataManagement::instance->patch->jsonZimbrel;
    JsonTaskCollection reported{child.Key(), JsonCollection::CreateFromJSON(child.Json(), catalogue)};
    Log("{} : {}", reported.keyTask, reported.jsonCollection.collection_name);
    CheckTask(reported);
    auto& unknown = unknownEntries.Set(reported.keyTask, child.As<JsonCollection>().dicJsonCollectionData);
    for (const std::string& key : reported.jsonCollection.dicJsonCollectionData.Keys()) unknown.Remove(key);

    if (const auto* held = dicJsonTaskCollection.Find(child.Key())) {
        if (engine::Write(**held) == engine::Write(reported)) return false;
        **held = std::move(reported);
        return true;
    }
    // Bookmarks that were begun here are held by the screens already, and may be a toggle ahead of their first report.
    if (jsonCollection_bookmark && jsonCollection_bookmark->keyTask == child.Key()) {
        dicJsonTaskCollection.Add(child.Key(), jsonCollection_bookmark);
        return true;
    }
    const Shared<JsonTaskCollection> added = MakeShared<JsonTaskCollection>(std::move(reported));
    dicJsonTaskCollection.Add(child.Key(), added);
    // Should two devices have begun bookmarks at once, both settle on the later ones.
    if (IsBookmark(*added) && (!jsonCollection_bookmark || jsonCollection_bookmark->keyTask < added->keyTask))
        SetBookMark(added);
    return true;
}

bool FirebaseCollectionManagement::Forget(const std::string& key) {
    const bool wasHeld = dicJsonTaskCollection.Remove(key);
    if (jsonCollection_bookmark && jsonCollection_bookmark->keyTask == key) {
        SetBookMark({});
        for (const auto [other, collection] : dicJsonTaskCollection)
            if (IsBookmark(*collection)) SetBookMark(collection);
    }
    return wasHeld;
}

void FirebaseCollectionManagement::SetBookMark(Shared<JsonTaskCollection> collection) {
    bookMark_collection =
        collection ? std::shared_ptr<JsonCollection>(collection, &collection->jsonCollection) : nullptr;
    jsonCollection_bookmark = std::move(collection);
}

JsonTaskCollection& FirebaseCollectionManagement::CheckTask(JsonTaskCollection& json) {
    const JsonZimbrel& catalogue = DataManagement::instance->patch->jsonZimbrel;
    auto& entries = json.jsonCollection.dicJsonCollectionData;
    List<std::string> gone;
    for (const auto [key, entry] : entries)
        if ((entry.type_key == "product" && !catalogue.jsonControlProduct.dicProduct.ContainsKey(entry.json_key)) ||
            (entry.type_key == "inspiration" &&
             !catalogue.jsonControlProject.dicJsonInspiration.ContainsKey(entry.json_key)))
            gone.push_back(key);
    for (const std::string& key : gone) entries.Remove(key);
    return json;
}

std::string FirebaseCollectionManagement::NewKey() {
    postRef = Environment().Child("collection").Push();
    return postRef.Key();
}

Task<Stored> FirebaseCollectionManagement::SendCollection(JsonCollection jsonCollection) {
    if (user_key.empty()) throw std::invalid_argument("nobody is signed in");
    return Confirm(Create(MakeShared<JsonTaskCollection>(JsonTaskCollection{NewKey(), std::move(jsonCollection)})));
}

Task<> FirebaseCollectionManagement::Create(Shared<JsonTaskCollection> collection) {
    const int signIn = SignIn();
    engine::Node record = engine::Node::Parse(engine::Write(collection->jsonCollection));
    record.Set("user_key", engine::Node::Of(user_key));  // a shared entry belongs to the user whom it names
    co_await WriteBothCopies(CopiesOf("collection", collection->keyTask), record);
    if (signIn == SignIn()) UpdateController();
}

Task<Stored> FirebaseCollectionManagement::UpdateCollection(std::string collection_key, JsonCollection jsonCollection) {
    return Confirm(Rewrite(std::move(collection_key), std::move(jsonCollection)));
}

Task<> FirebaseCollectionManagement::Rewrite(std::string key, JsonCollection collection) {
    // A screen may still hold a collection that was deleted elsewhere, or one of the user before.
    const bool isBookmarks = jsonCollection_bookmark && jsonCollection_bookmark->keyTask == key;
    if (!isBookmarks && !dicJsonTaskCollection.ContainsKey(key))
        throw std::out_of_range("the user has no collection " + key);
    if (const auto* unknown = unknownEntries.Find(key))
        for (const auto& [name, entry] : *unknown) collection.dicJsonCollectionData.Set(name, entry);
    Task<> write = Collections().Child(key).SetRecord(collection);
    UpdateController();  // a change that is refused comes back as another
    co_await std::move(write);
}

Task<Stored> FirebaseCollectionManagement::DeleteCollection(Shared<JsonTaskCollection> json) {
    const std::string key = json->keyTask;
    if (!dicJsonTaskCollection.ContainsKey(key)) co_return Stored::Yes;
    Task<> removal = Collections().Child(key).Remove();
    Forget(key);  // a removal that is refused comes back as an added collection
    UpdateController();
    const Stored stored = co_await Confirm(std::move(removal));
    if (stored == Stored::Yes) Log("Remove : {}", key);
    co_return stored;
}

void FirebaseCollectionManagement::ToggleBookMark(const JsonCollectionData& json) {
    if (jsonCollection_bookmark && firstToggles.empty()) {
        Toggle(*bookMark_collection, JsonCollectionData(json));  // a copy: it may be the very entry that goes
        return Start(UpdateCollection(jsonCollection_bookmark->keyTask, *bookMark_collection));
    }
    firstToggles.push_back(json);
    if (firstToggles.size() == 1) Start(Confirm(ToggleFirstBookMarks()));
}

/// Asks the database first: just after a sign-in the stored bookmarks may not have been reported yet, and new ones
/// would take their place.
Task<> FirebaseCollectionManagement::ToggleFirstBookMarks() {
    const int signIn = SignIn();
    const Snapshot stored = co_await ReadPatiently(Collections());
    const List<JsonCollectionData> toggles = std::exchange(firstToggles, {});
    for (const Snapshot& child : stored.Children())
        if (child.Child("collection_type").Text() == bookmarkType) Take(child);

    const bool isNew = !jsonCollection_bookmark;
    if (isNew) SetBookMark(MakeShared<JsonTaskCollection>(JsonTaskCollection{NewKey(), NewBookmarks()}));
    const Shared<JsonTaskCollection> bookmarks = jsonCollection_bookmark;
    for (const JsonCollectionData& entry : toggles) Toggle(bookmarks->jsonCollection, entry);
    try {
        co_await (isNew ? Create(bookmarks) : Rewrite(bookmarks->keyTask, bookmarks->jsonCollection));
    } catch (const engine::DatabaseError&) {
        if (signIn == SignIn() && !dicJsonTaskCollection.ContainsKey(bookmarks->keyTask)) Forget(bookmarks->keyTask);
        throw;
    }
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
    if (others > 0 && IsBookmark(*listJsonCollectionSorting.back()))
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
