#pragma once
#include "core/records/Collections.h"
#include "delivery/UnsentEdits.h"
#include "delivery/UserSync.h"

namespace Zimbrel_Zaduv {

/// The user's collections of products and inspirations, the bookmarks among them, in step with the database.
/// Screens hold the very records of the store: a change, from whichever device, is made in place.
class FirebaseCollectionManagement : public UserSync {
public:
    static inline Ref<FirebaseCollectionManagement> instance;
    using Edit = UnsentEdits<JsonCollection>::Edit;

    bool haveArrived = false;  ///< until then the stored collections are on their way, and the store is not empty
    DictionaryOfStringAndJsonTaskCollection dicJsonTaskCollection;  ///< by key, in the order of their arrival
    Shared<JsonTaskCollection> jsonCollection_bookmark;             ///< none until the user has bookmarks
    Shared<JsonCollection> bookMark_collection;                     ///< the bookmarks without their key
    List<Shared<JsonTaskCollection>> listJsonCollectionSorting;     ///< newest first
    List<Shared<JsonTaskCollection>> listJsonCollectionKeySorting;  ///< as shown: the bookmarks first, if oldest
    engine::DatabaseReference postRef;  ///< the shared copy of the collection that was created last

    /// Whatever lists collections must rebuild: their screens, the room's catalogue drawer and its inspiration panel.
    engine::Event<> collectionsChanged;

    void SetUser();
    /// Stores a new collection. It is in the store a frame later, with or without a connection.
    Task<Stored> SendCollection(JsonCollection jsonCollection);
    /// Changes a collection in the store at once, and in the database as it is there by then.
    Task<Stored> UpdateCollection(std::string collection_key, Edit edit);
    Task<Stored> DeleteCollection(Shared<JsonTaskCollection> json);
    /// Adds the entry to the bookmarks or takes it out, whichever the user does not see. The first one makes that
    /// collection.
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
    Task<> Send(std::string key, Edit edit);
    std::string BookmarksKey() const;
    void Take(const std::string& key, engine::Node collection);
    void Show(const std::string& key);

    Dictionary<std::string, engine::Node> stored;  ///< by key, as last reported
    UnsentEdits<JsonCollection> unsent;            ///< by key; those of the bookmarks without one
};

}  // namespace Zimbrel_Zaduv
