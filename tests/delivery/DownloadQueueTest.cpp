/*
 * Drives the download queue of the delivery layer against a server held in memory and checks what
 * it requests, stores, reports and throws. A test offers packs, may set faulty or held replies,
 * then starts downloads and moves time on by steps. Nothing arrives until the steps are made, so a
 * test can look at the queue in the middle of a transfer. The results are read from the requests
 * the server recorded, the files on disk, the saved manifest and the progress bars. The last test
 * does the same with the earlier queue and its own bar type.
 */
#include "earlier/core/DataManagement.h"
#include "earlier/core/SettingApp.h"
#include "earlier/delivery/NetworkManagement.h"
#include "earlier/ui/ProgressBarController.h"
#include "engine/device/Device.h"
#include "engine/ui/Progress.h"
#include "engine/ui/Text.h"
#include "tests/delivery/DeliveryTest.h"

namespace test {
namespace {

class DownloadQueueTest : public DeliveryTest {
protected:
    void SetUp() override { LaunchUpdated(); }
    Task<> Download(const std::string& key) const { return store->network->DownloadData(AddressOf(key), PathOf(key)); }
    void Hold(std::string ending) {
        // The ending is copied into the predicate because that outlives this call. A later Hold
        // replaces the earlier one, and an empty predicate lets the requests go on.
        services.hold = [=](const engine::HttpRequest& request) { return request.url.ends_with(ending); };
    }
    static Ref<GameObject> NewIndicator() {
        const Ref<GameObject> indicator = engine::world.Root().Adopt(std::make_unique<engine::Element>("indicator"));
        indicator->Add<engine::Progress>();
        return indicator;
    }
};

TEST_F(DownloadQueueTest, KeepsToItsWidthAndWritesTheManifestWhenIdle) {
    Hold("");
    for (const char* key : {"a", "a/b", "c", "d", "e"}) {
        Offer(key, std::string("pack ") + key);
        Prefetch(key);
    }
    EXPECT_FALSE(IsIdle());
    Step(5);
    // Five packs are wanted and none is answered, yet just two requests are out: that is the width
    // of the queue.
    EXPECT_EQ(services.requests.size(), 2);

    // Now only "e" is held back, so the four others pass through the remaining slot. The key "a"
    // is also the first part of "a/b", and both must be able to lie in the store together.
    Hold("/e");
    Step(10);
    EXPECT_THAT(Stored(), ElementsAre("a", "a/b", "c", "d"));
    services.hold = {};
    ASSERT_TRUE(StepUntil([&] { return IsIdle(); }));
    EXPECT_THAT(SavedManifest(), ElementsAre("a", "a/b", "c", "d", "e"));
    EXPECT_EQ(Packs().dicAssetDownload.Count(), 0);
    EXPECT_EQ(store->network->index, 0);
}

TEST_F(DownloadQueueTest, RepeatsWhatMayPassAndNeverKeepsAWrongFile) {
    // The right content has 7 bytes. The first two replies have 6 and 8, while "CONTENT" has 7 as
    // well, so its length cannot give it away. Faults that may pass are requested again; a 404 or
    // 403 is final at the first reply.
    const struct {
        const char* fault;
        engine::TransferEnd answer;
        bool isRepeated;
    } cases[] = {
        {"a byte short", MemoryServices::Reply(200, "conten"), true},
        {"a byte long", MemoryServices::Reply(200, "content!"), true},
        {"changed on the way", MemoryServices::Reply(200, "CONTENT"), true},
        {"empty", MemoryServices::Reply(200), true},
        {"cut", {.failure = "cut"}, true},
        {"busy", MemoryServices::Reply(503), true},
        {"missing", MemoryServices::Reply(404), false},
        {"refused", MemoryServices::Reply(403), false},
    };
    for (const auto& [fault, answer, isRepeated] : cases) {
        SCOPED_TRACE(fault);
        // An older file lies at the target, so that a failed download can be seen to leave it
        // untouched.
        engine::files::Write(PathOf("patchwork"), "the old one");
        Offer("patchwork", "content");
        services.requests.clear();

        Answer("patchwork", answer);
        EXPECT_THROW(Finish(Download("patchwork")), std::runtime_error);
        EXPECT_EQ(Requests("patchwork") > 1, isRepeated);
        EXPECT_TRUE(IsIdle());
        // The pack stays listed for download after the failure, so a later call can still fetch
        // it.
        EXPECT_TRUE(Packs().dicAssetDownload.ContainsKey("patchwork"));
        EXPECT_EQ(engine::files::ReadText(PathOf("patchwork")), "the old one");

        // A repeatable fault comes twice and the third reply is good, all within one Download. For
        // a final fault the count is 0, so the very first request gets the pack.
        Answer("patchwork", answer, isRepeated ? 2 : 0);
        Finish(Download("patchwork"));
        EXPECT_EQ(engine::files::ReadText(PathOf("patchwork")), "content");
    }
}

TEST_F(DownloadQueueTest, ADownloadThatWasCutGoesOnWhereItEnded) {
    const std::string content(1000, 'x');
    const engine::TransferEnd cut{.reply = {200, Bytes(600, 'x')}, .failure = "cut"};
    const auto ranges = [&] {
        std::vector<std::string> asked;
        // Taking the requests out empties the record, so each call reports only what was asked
        // since the last one.
        for (const engine::HttpRequest& request : std::exchange(services.requests, {}))
            if (!request.url.ends_with(".manifest")) asked.push_back(HeaderOf(request.headers, "Range"));
        return asked;
    };
    Offer("large", content);
    Answer("large", cut, 1);
    services.requests.clear();
    Finish(Download("large"));
    EXPECT_EQ(engine::files::ReadText(PathOf("large")), content);
    EXPECT_THAT(ranges(), ElementsAre("", "bytes=600-"));

    // However often: a proxy that ends each connection after a minute leaves a slow line little of a large picture.
    Offer("larger", content);
    Packs().dicAssetDownload["larger"].assetHash = "";  // as those of an order have none
    // Fifteen replies of 50 bytes carry at most 750 of the 1000 bytes, so a sixteenth request is
    // needed. Being cut that often must not end the download.
    Answer("larger", {.reply = {200, Bytes(50, 'x')}, .failure = "cut"}, 15);
    Finish(Download("larger"));
    EXPECT_EQ(ranges().size(), 16);

    // What comes is another file's rest, or all of it once more, or it has no rest: it begins anew.
    for (const auto& other : {MemoryServices::Reply(200, std::string(400, 'y')),
                              MemoryServices::Reply(200, std::string(1000, 'y')), MemoryServices::Reply(416)}) {
        Offer("changed", content);
        Answer("changed", cut, 1);
        Task<> download = Download("changed");
        // The second reply may be set only when the first request is out and a step has passed.
        // Set earlier, it could take the place of the cut reply, and no resumed request would be
        // made.
        ASSERT_TRUE(StepUntil([&] { return !services.requests.empty(); }));
        Step();
        Answer("changed", other, 1);
        Finish(std::move(download));
        EXPECT_EQ(engine::files::ReadText(PathOf("changed")), content);
        // The whole file, the rest from byte 600, then the whole file again. In the first case 600
        // and 400 bytes add up to the right 1000, so the length alone would let the mixed file
        // through.
        EXPECT_THAT(ranges(), ElementsAre("", "bytes=600-", ""));
    }
}

TEST_F(DownloadQueueTest, APackOfACatalogueThatWasPublishedMeanwhileIsTaken) {
    const std::string atStart = "the pack of the start";
    // The old pack has 21 bytes and the new ones have 13, 21 and 30, so the change must be noticed
    // with and without a difference in length.
    for (const std::string now : {"a shorter one", "another of its length", "one that is longer than it was"}) {
        services.requests.clear();
        Manifest manifest;
        for (const char* key : {"changed", "other"}) {
            Offer(key, atStart);
            // The server's pack is replaced after Offer, while the entry held locally still
            // describes the old one.
            services.PutObject(std::string(published) + key, now);
            manifest.Add(key, EntryOf(key, now));
        }
        services.PutObject(std::string(published) + "AssetManifest.manifest", WriteManifestText(manifest));
        // The order matters. "changed" is fetched first, does not fit the old entry and is
        // requested a second time under the new catalogue. "other" then finds the new entry in
        // place and needs one request.
        for (const auto& [key, requests] : {std::pair("changed", 2), std::pair("other", 1)}) {
            Finish(Download(key));
            EXPECT_EQ(engine::files::ReadText(PathOf(key)), now);
            EXPECT_EQ(Packs().dicAssetManifest[key].assetHash, manifest[key].assetHash);
            EXPECT_EQ(Requests(key), requests);
        }
    }
}

TEST_F(DownloadQueueTest, ABatchThatEndsInAFailureStillSavesWhatItGot) {
    Offer("good", "1");
    Offer("lost", "2");
    Answer("lost", MemoryServices::Reply(500));
    Prefetch("good");
    Prefetch("lost");
    ASSERT_TRUE(StepUntil([&] { return IsIdle(); }));
    EXPECT_THAT(SavedManifest(), ElementsAre("good"));
    EXPECT_LT(bars->value, 1);
    // A failed prefetch has no caller to throw to, so it shows up as a logged error.
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("500")));
}

TEST_F(DownloadQueueTest, AServerThatIsGoneDoesNotCostEveryFileItsAttempts) {
    for (int number = 0; number < 50; ++number) {
        Offer(std::to_string(number), "pack");
        Prefetch(std::to_string(number));
    }
    services.isDown = true;
    EXPECT_TRUE(StepUntil([&] { return IsIdle(); }, 15));
    EXPECT_EQ(TakeErrors().size(), 50);
}

TEST_F(DownloadQueueTest, ARequestThatStandsStillForMoreThanTenSecondsIsMadeAgain) {
    Offer("slow", "pack");
    Hold("slow");
    Task<> download = Download("slow");
    Pass(9.8);
    EXPECT_EQ(Requests("slow"), 1);
    // 9.8 and 0.4 make 10.2 seconds, just past the limit, so the second request appears between
    // the two checks.
    Pass(0.4);
    EXPECT_EQ(Requests("slow"), 2);
    EXPECT_THAT(TakeErrors(), ElementsAre("No response index ->0"));
    services.hold = {};
    Finish(std::move(download));
}

TEST_F(DownloadQueueTest, WithoutANetworkNobodyAtAScreenWaitsForLong) {
    // The pretended state belongs to the device and not to the fixture, so it is reset even when
    // an assertion or exception leaves the test early.
    const Finally end{[] { engine::device::PretendOnline({}); }};
    engine::device::PretendOnline(false);
    info->awsUrl = "https://packs.example";
    Answer("", {.failure = "no route"});
    for (int number = 0; number < 20; ++number) {
        Offer(std::to_string(number), "pack");
        Prefetch(std::to_string(number));
    }
    Offer("far", "pack");
    try {
        Finish(Download("far"), 15);
        FAIL() << "it came from nowhere";
    } catch (const engine::Failure& error) {
        EXPECT_EQ(error.trouble, engine::Trouble::Offline);
    }
    EXPECT_TRUE(StepUntil([&] { return IsIdle(); }, 1));
    // Only the 20 prefetches are logged. The failure of "far" went to its caller as an exception.
    EXPECT_EQ(TakeErrors().size(), 20);

    engine::device::PretendOnline(true);
    Answer("far", MemoryServices::Reply(200, "pack"));
    Finish(Download("far"), 1);
}

TEST_F(DownloadQueueTest, WithoutANetworkTheStartWaitsAndKeepsItsPlace) {
    const Finally end{[] { engine::device::PretendOnline({}); }};
    engine::device::PretendOnline(false);
    info->awsUrl = "https://packs.example";
    Offer("far", "pack");
    Answer("far", {.failure = "no route"});
    // The explicit nullopt is what differs from the test before, where a download without a
    // network gives up with a failure.
    Task<> download = store->network->DownloadData(AddressOf("far"), PathOf("far"), std::nullopt);
    Pass(60);
    // Sixty seconds are far beyond the ten after which a silent request is made again, yet there
    // is still one request and the download keeps its slot.
    EXPECT_EQ(Requests("far"), 1);
    EXPECT_THAT(store->network->activeAsync, ElementsAre(1));
    EXPECT_THAT(store->network->slots.progressTime, ElementsAre(-1));

    // The good reply is put in place before the network returns, because the download must then go
    // on within 0.1 seconds.
    Answer("far", MemoryServices::Reply(200, "pack"));
    engine::device::PretendOnline(true);
    Finish(std::move(download), 0.1);
}

TEST_F(DownloadQueueTest, TwoWhoWantOneFileShareItsDownloadAndItsFailure) {
    Offer("sofa", "pack");
    // The 404 is given once. If each caller made its own request, the second would receive the
    // pack instead of the same failure.
    Answer("sofa", MemoryServices::Reply(404), 1);
    Task<> first = Download("sofa"), second = Download("sofa");
    EXPECT_THROW(Finish(std::move(first)), engine::HttpError);
    EXPECT_THROW(Finish(std::move(second)), engine::HttpError);
    Finish(engine::All(Download("sofa"), Download("sofa")));
    // Four calls, two requests: one shared by the failing pair and one by the pair after it. The
    // failure is not kept for later callers.
    EXPECT_EQ(Requests("sofa"), 2);
}

TEST_F(DownloadQueueTest, BytesAreCheckedLikeFilesAndSavedByTheCaller) {
    Offer("a", "content");
    Answer("/a", MemoryServices::Reply(200, "conten"), 1);
    const Bytes body = Finish(store->LoadAsset(AddressOf("a")));
    EXPECT_EQ(engine::AsText(body), "content");

    Finish(store->network->SaveData(PathOf("a"), {}));
    EXPECT_THAT(TakeErrors(), ElementsAre("Data is null"));
    // This also shows that LoadAsset only returned the bytes and wrote no file.
    EXPECT_THAT(Stored(), IsEmpty());
    Finish(store->network->SaveData(PathOf("a"), body));
    Finish(store->network->SaveData(PathOf("patch"), body));
    // "patch" was never offered, so saving it adds nothing to the manifest.
    EXPECT_THAT(SavedManifest(), ElementsAre("a"));
    EXPECT_THROW(Finish(store->LoadAsset(AddressOf("unlisted"))), std::out_of_range);
}

TEST_F(DownloadQueueTest, TheBarsShowTheMeanOfTheFilesOfBothQueuesAndTheMegabytesOfTheDownloads) {
    const auto bar = Spawn<Z::ProgressBarController>();
    bar->progressBar = NewIndicator();
    bar->progress_text = bar->progressBar->Add<engine::Text>();
    bars->progressBars = {bar};
    const auto shown = [&] { return bar->progressBar->Find<engine::Progress>()->Value(); };

    Offer("large", std::string(5 << 19, 'x'));  // two and a half megabytes
    Offer("small", std::string(1 << 20, 'x'));
    Hold("small");
    Prefetch("large");
    Prefetch("small");
    Step(5);
    // The large file is done and the small one stands at 0, so the mean is (1 + 0) / 2. Weighted
    // by size it would be 2.5 / 3.5, about 0.71.
    EXPECT_EQ(shown(), 0.5);
    // 2.5 of 3.5 megabytes are there. Both halves go to the even number, which gives 2 and 4.
    EXPECT_EQ(bar->progress_text->GetText(), "<font-weight=500>2 MB / 4 MB</font-weight>");

    // The other queue comes and goes, and the downloads keep their slots.
    Manifest picture;
    picture.Add("user/1/a.jpg").s3Bucket_name = storage->MainBucket();
    Finish(storage->DeleteSaveAsAsset(picture, "Production"));
    Step();
    // If the finished deletion still counted, the mean would be (1 + 0 + 1) / 3.
    EXPECT_EQ(shown(), 0.5);

    services.hold = {};
    ASSERT_TRUE(StepUntil([&] { return IsIdle(); }));
    EXPECT_EQ(shown(), 1);
    EXPECT_EQ(bar->progress_text->GetText(), "");
}

TEST_F(DownloadQueueTest, TheEarlierQueueMovesToAnotherBarInTheMiddleOfABatch) {
    // The earlier components are given the fixture's own objects, so this queue works on the same
    // packs that Offer lists.
    Spawn<::SettingApp>()->appInfo = info;
    Spawn<::DataManagement>()->jsonControlAsset = data->jsonControlAsset;
    const auto first = Spawn<::ProgressBarController>(), second = Spawn<::ProgressBarController>();
    first->progressBar = NewIndicator();
    second->progressBar = NewIndicator();
    second->runBackground = true;
    second->overlay_white = engine::world.Root().AddChild("overlay");
    const auto queue = engine::Make<Network_Zimbrel::NetworkManagement>(1, first);

    Hold("/b");
    for (const char* key : {"a", "b", "c", "d"}) {
        Offer(key, "pack");
        Start(queue->DownloadData(AddressOf(key), PathOf(key)));
    }
    Step(5);
    // With a width of 1, "a" is done, "b" is held and "c" and "d" wait behind it: one of four.
    EXPECT_EQ(first->value, 0.25);
    EXPECT_FALSE(second->overlay_white->IsActive());

    queue->progressBar = second;
    Step(2);
    EXPECT_FALSE(first->IsDonwloading());
    // The new bar takes over the progress reached so far instead of starting from 0.
    EXPECT_EQ(second->value, 0.25);
    EXPECT_TRUE(second->overlay_white->IsActive());

    services.hold = {};
    ASSERT_TRUE(StepUntil([&] { return !queue->networkActive; }));
    // One more step after the queue has gone quiet lets the bar reach its end and hide the
    // overlay.
    Step();
    EXPECT_EQ(second->value, 1);
    EXPECT_FALSE(second->overlay_white->IsActive());
    EXPECT_THAT(SavedManifest(), ElementsAre("a", "b", "c", "d"));
}

}  // namespace
}  // namespace test
