/// A program without screens, on the services in memory, and a publisher of packs for it.
#pragma once
#include "core/state/DataManagement.h"
#include "core/state/SettingApp.h"
#include "delivery/AssetManagement.h"
#include "delivery/AwsManagement.h"
#include "delivery/FirebaseCollectionManagement.h"
#include "delivery/FirebaseHomeFeedManagement.h"
#include "delivery/FirebaseProgressManagement.h"
#include "delivery/FirebaseRoomDataManagement.h"
#include "delivery/FirebaseSaveAsManagement.h"
#include "delivery/ProgressBarManagement.h"
#include "tests/support/LoopTest.h"
#include "tests/support/MemoryServices.h"

namespace test {

namespace Z = Zimbrel_Zaduv;
using testing::Contains, testing::Each, testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::Not;
using Manifest = DictionaryOfStringAndJsonAssetManifest;

/// The entry of a published pack.
JsonAssetManifest EntryOf(const std::string& key, std::string_view content);
/// A pack of one picture, which is known again by its width.
std::string PicturePack(int width);
std::string PictureFile(int width);
AppDataKey Room(const std::string& user, const std::string& setting = "Modern");
JsonCollectionData Product(const std::string& key, const std::string& view = "floor");

template <class V> std::vector<std::string> KeysOf(const Dictionary<std::string, V>& dictionary) {
    std::vector<std::string> keys;
    for (const auto [key, value] : dictionary) keys.push_back(key);
    return keys;
}

/// The singletons, on whichever services the program is connected to.
class ProgramTest : public LoopTest {
protected:
    /// Ends the program that runs, and begins one that has not been updated yet.
    void Launch();
    /// Begins one as the start-up update leaves it: with a queue, and the products SF001 and SF002 in the catalogue.
    void LaunchUpdated(int width = 2);
    void SignIn(int userId);

    JsonControlAsset& Packs() const { return *data->jsonControlAsset; }
    std::string PathOf(const std::string& key) const { return store->PathOf(key); }
    std::string AddressOf(const std::string& key) const { return info->awsUrl + "/" + key; }
    void Prefetch(const std::string& key) const { store->LoadAndSaveAsset(AddressOf(key), PathOf(key)); }
    bool IsIdle() const { return !store->network->networkActive; }
    /// The keys of all files in the asset folder, and those that the manifest file lists.
    List<std::string> Stored() const;
    std::vector<std::string> SavedManifest() const;

    Shared<AppInformation> info;
    Ref<Z::DataManagement> data;
    Ref<Z::AssetManagement> store;
    Ref<Z::ProgressBarManagement> bars;
    Ref<Z::AwsManagement> storage;
    Ref<Z::FirebaseProgressManagement> orders;
    Ref<Z::FirebaseCollectionManagement> collections;
    Ref<Z::FirebaseHomeFeedManagement> cards;
    Ref<Z::FirebaseSaveAsManagement> savedDesigns;
    Ref<Z::FirebaseRoomDataManagement> rooms;
    std::vector<std::string> events;  ///< the screen events so far

private:
    engine::Subscription listening;
};

class DeliveryTest : public ProgramTest {
protected:
    static constexpr const char* published = "Asset/Production/1.0/Linux/";

    /// Puts a pack on the server and on the download list.
    void Offer(const std::string& key, const std::string& content);
    /// How often addresses with that ending were asked for.
    int Requests(std::string_view ending) const;
    /// The next requests to addresses with that ending get this answer.
    void Answer(std::string ending, engine::TransferEnd answer, int times = 1000);

    MemoryServices services;
};

}  // namespace test
