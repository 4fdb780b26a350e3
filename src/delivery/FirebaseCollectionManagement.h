#pragma once
#include "core/records/Collections.h"
#include "delivery/UserSync.h"

namespace Zimbrel_Zaduv {

/// The user's collections of products and inspirations, the bookmarks among them, in step with the database.
/// Screens hold the very records of the store: a change from another device is made in place.
class FirebaseCollectionManagement : public UserSync {
public:
    static inline Ref<FirebaseCollectionManagement> instance;

    DictionaryOfStringAndJsonTaskCollection dicJsonTaskCollection;  ///< by key, in the order of their arrival
    Shared<JsonTaskCollection> jsonCollection_bookmark;             ///< none until the user has bookmarks
    Shared<JsonCollection> bookMark_collection;                     ///< the same without its key
    List<Shared<JsonTaskCollection>> listJsonCollectionSorting;     ///< newest first
    List<Shared<JsonTaskCollection>> listJsonCollectionKeySorting;  ///< as shown: the bookmarks first, if oldest
    engine::DatabaseReference postRef;  ///< the shared copy of the collection that was created last

    /// Whatever lists collections must rebuild: their screens, the room's catalogue drawer and its inspiration panel.
    engine::Event<> collectionsChanged;

    void SetUser();
    /// Stores a new collection. It is in the store a frame later, with or without a connection.
    Task<Stored> SendCollection(JsonCollection jsonCollection);
    /// Writes a collection that the caller has changed in the store. Never one that was reduced to a view.
    Task<Stored> UpdateCollection(std::string collection_key, JsonCollection jsonCollection);
    Task<Stored> DeleteCollection(Shared<JsonTaskCollection> json);
    /// Adds the entry to the bookmarks or takes it out. The first one makes that collection.
    void ToggleBookMark(const JsonCollectionData& json);

    /// Copies in the order in which they are shown, each reduced to the entries of that view.
    DictionaryOfStringAndJsonTaskCollection GetCollectionByViewKey(const std::string& view_key);
    /// Fills the two sorted lists. A date that cannot be read counts as the oldest but for the bookmarks.
    void SortingCollectionTask();
    /// Drops the entries that have left the catalogue.
    static JsonTaskCollection& CheckTask(JsonTaskCollection& json);
    void UpdateController() { collectionsChanged(); }

private:
    void Clear() override;
    engine::DatabaseReference Collections() const { return UserNode().Child("collection"); }
    Task<> Create(Shared<JsonTaskCollection> collection);
    Task<> Rewrite(std::string key, JsonCollection collection);
    Task<> ToggleFirstBookMarks();
    std::string NewKey();
    void HandleChildChanged(const engine::Snapshot& child);
    void HandleChildRemoved(const engine::Snapshot& child);
    bool Take(const engine::Snapshot& child);
    bool Forget(const std::string& key);
    void SetBookMark(Shared<JsonTaskCollection> collection);

    /// By collection: what this device's catalogue lacks. Another device's may have it, so it goes back with each
    /// write.
    Dictionary<std::string, DictionaryOfStringAndJsonCollectionData> unknownEntries;
    List<JsonCollectionData> firstToggles;  ///< made while it was not known yet whether the user has bookmarks
};

}  // namespace Zimbrel_Zaduv
