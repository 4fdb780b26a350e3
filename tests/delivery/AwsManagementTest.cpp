#include "tests/delivery/DeliveryTest.h"

namespace test {
namespace {

class AwsManagementTest : public DeliveryTest {
protected:
    void SetUp() override {
        LaunchUpdated();
        storage->maxAsync = 2;
    }

    /// A result file of the order T1, entered in the manifest.
    void AddResult(const std::string& name, const std::string& bucket = Z::AwsManagement::MainBucket()) {
        engine::files::Write(results / name, "content of " + name);
        manifest.Add("user/7/task/T1/" + name).s3Bucket_name = bucket;
    }
    Task<> UploadResults() { return storage->UploadRenderAsset(manifest, results, "Production", "user/7/task/T1"); }
    std::optional<std::string> Result(const std::string& name) const {
        return services.Object("Upload/Production/user/7/task/T1/" + name);
    }

    const engine::Path results = folder / "results";
    Manifest manifest;
};

TEST_F(AwsManagementTest, AnOrdersListedFilesGoToTheirBucketsAndAreDeletedFromThere) {
    AddResult("p1-HQ.jpg");
    AddResult("pages/Zimbrel-PDF.pdf");
    AddResult("Zimbrel-360.jpg", storage->PanoramaBucket());
    AddResult("other.manifest");
    engine::files::Write(results / "unlisted.jpg", "draft");
    const auto panorama = [&] {
        return services.Object("images/Production/user/7/task/T1/Zimbrel-360.jpg", storage->PanoramaBucket());
    };

    Task<> upload = UploadResults();
    EXPECT_TRUE(storage->networkActive);
    EXPECT_THAT(storage->activeAsync, ElementsAre(1, 1, 0));
    Finish(std::move(upload));
    EXPECT_EQ(Result("p1-HQ.jpg"), "content of p1-HQ.jpg");
    EXPECT_EQ(Result("pages/Zimbrel-PDF.pdf"), "content of pages/Zimbrel-PDF.pdf");
    EXPECT_TRUE(panorama());
    EXPECT_FALSE(Result("other.manifest") || Result("unlisted.jpg"));

    DictionaryOfStringAndJsonTaskRender all;
    all.Add("T1", MakeShared<JsonTaskRender>())->jsonRender.dicRenderAsset.Add("HQ", {manifest});
    Finish(storage->DeleteAllRenderAsset(all, "Production"));
    EXPECT_FALSE(Result("p1-HQ.jpg") || Result("pages/Zimbrel-PDF.pdf") || panorama());
}

TEST_F(AwsManagementTest, WhatWasStoredUnderABucketsFormerNameIsDeletedToo) {
    AddResult("p1-HQ.jpg");
    AddResult("Zimbrel-360.jpg", storage->PanoramaBucket());
    Finish(UploadResults());
    for (const auto& [key, entry] : manifest) entry.s3Bucket_name = "zimbrel-of-last-year";
    Finish(storage->DeleteSaveAsAsset(manifest, "Production"));
    EXPECT_FALSE(Result("p1-HQ.jpg"));
    EXPECT_FALSE(services.Object("images/Production/user/7/task/T1/Zimbrel-360.jpg", storage->PanoramaBucket()));
}

TEST_F(AwsManagementTest, AFoldersOwnFilesComeBeforeThoseOfItsSubfolders) {
    for (const char* name : {"a/b/1", "a/z", "z", "a/AssetManifest.manifest", "other.manifest"}) AddResult(name);
    List<std::string> paths;
    EXPECT_THAT(storage->GetAllFilePathInDirectory(results, paths),
                ElementsAre(results / "z", results / "a/AssetManifest.manifest", results / "a/z", results / "a/b/1"));
}

TEST_F(AwsManagementTest, WaitingRequestsKeepTheirOwnEnvironmentAndTheirOrder) {
    for (const char* name : {"a", "b", "c"}) AddResult(name);
    Answer("/T1/a", MemoryServices::Reply(503), 3);
    Start(UploadResults());

    Manifest profile, first;
    profile.Add("user/7/profile/pickedImage.png").s3Bucket_name = storage->MainBucket();
    Start(storage->UploadProfileImage(profile, results / "b", "pickedImage.png", "Beta", "user/7/profile"));
    first.Add("user/7/task/T1/a", manifest["user/7/task/T1/a"]);
    Finish(storage->DeleteSaveAsAsset(first, "Production"));
    ASSERT_TRUE(StepUntil([&] { return !storage->networkActive; }));
    EXPECT_FALSE(Result("a"));  // the delete came last, although the upload took several attempts
    EXPECT_TRUE(Result("c"));
    EXPECT_EQ(services.Object("Upload/Beta/user/7/profile/pickedImage.png"), "content of b");
}

TEST_F(AwsManagementTest, WhatIsGivenUpEndsTheBatchAndIsNotTakenForSuccess) {
    const struct {
        int status;
        int leastRequests, mostRequests;
    } cases[] = {{403, 1, 2}, {500, 5, 12}};
    AddResult("a");
    AddResult("b");
    for (const auto& [status, leastRequests, mostRequests] : cases) {
        services.requests.clear();
        Answer("/T1/a", MemoryServices::Reply(status));
        EXPECT_THROW(Finish(UploadResults(), 120), std::runtime_error);
        EXPECT_THAT(Requests("/T1/a"), testing::AllOf(testing::Ge(leastRequests), testing::Le(mostRequests)));
        EXPECT_FALSE(storage->networkActive);
        EXPECT_TRUE(Result("b"));
        EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("user/7/task/T1/a not Success!!")));
    }

    services.intercept = {};
    EXPECT_THROW(Finish(storage->UploadSaveAsImage(manifest, results / "gone", "a", "Production", "user/7/task/T1")),
                 std::runtime_error);
    EXPECT_EQ(TakeErrors().size(), 1);
    EXPECT_NO_THROW(Finish(UploadResults()));
}

TEST_F(AwsManagementTest, WhatRunsTogetherIsAnsweredApart) {
    for (const char* name : {"a", "b"}) AddResult(name);
    Answer("/T1/a", MemoryServices::Reply(503), 3);
    const auto upload = [&](const char* name, const char* file) {
        return storage->UploadSaveAsImage(manifest, results / file, name, "Production", "user/7/task/T1");
    };
    Task<> slow = upload("a", "a"), hopeless = upload("b", "gone");
    EXPECT_THROW(Finish(std::move(hopeless)), std::runtime_error);
    EXPECT_FALSE(Result("a"));
    EXPECT_NO_THROW(Finish(std::move(slow)));
    EXPECT_TRUE(Result("a"));
    EXPECT_EQ(TakeErrors().size(), 1);
}

TEST_F(AwsManagementTest, ARecordCannotHaveThePacksDeleted) {
    Offer("sofa", "pack");
    manifest.Add(std::string("../../") + published + "sofa").s3Bucket_name = storage->MainBucket();
    manifest.Add("x").s3Bucket_name = storage->MainBucket() + "/" + published + "sofa?";
    Finish(storage->DeleteSaveAsAsset(manifest, "Production"));
    EXPECT_TRUE(services.Object(std::string(published) + "sofa"));
    EXPECT_EQ(TakeErrors().size(), 1);
}

}  // namespace
}  // namespace test
