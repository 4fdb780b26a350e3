// The worker in virtual time, with the sample rooms and very small pictures. The test writes in the dispatcher's place.
#include "engine/assets/PackWriter.h"
#include "engine/pictures/Display.h"
#include "engine/pictures/MeshRenderer.h"
#include "engine/pictures/Picture.h"
#include "engine/scenes/Scenes.h"
#include "render/OrderBook.h"
#include "render/documents/DocumentService.h"
#include "render/documents/Requests.h"
#include "render/station/ServerController.h"
#include "tests/render/Samples.h"
#include "tests/support/CoreTest.h"

namespace test {
namespace {

namespace files = engine::files;
using engine::HttpRequest, engine::Picture, Zimbrel_Zaduv::ServerController;
using testing::AllOf, testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::Not;

class StationTest : public CoreTest {
public:
    StationTest() : CoreTest(Screens::Real) {
        files::MakeFolder(engine::device::DataFolder());
        std::filesystem::create_directory_symlink(SamplePacks(), engine::device::DataFolder() / "Asset");
        data->patch = SampleCatalogue();
        data->jsonControlAsset->dicAssetManifest =
            ReadManifestText(files::ReadText(SamplePacks() / "AssetManifest.manifest"));
        settings->appInfo->renderMode = true;
        services.intercept = [this](const HttpRequest& request) { return Intercept(request); };

        engine::scenes::Load("Station");
        worker = ServerController::instance;
        worker->settings.pictures = {.scale = 0.02f, .effort = "draft"};
        Step(2);
        settings->appInfo->patchUrl = engine::Services().files + "/patch";
        Publish(data->patch);
        hub->CallEvent("GoServer");
        EXPECT_TRUE(StepUntil([&] { return !worker->server_name.empty(); }));
        node = "server/" + worker->server_name;
        writes.clear();
    }

    std::optional<engine::TransferEnd> Intercept(const HttpRequest& request) {
        constexpr std::string_view root = "/database/Production/";
        if (const auto start = request.url.find(root); start != std::string::npos && request.method != "GET") {
            const std::string path = request.url.substr(start + root.size());
            writes.push_back(engine::Replace(path.substr(0, path.find(".json")), node, "server/own"));
        }
        if (request.url.ends_with(documents::watermarkPath))
            meshesShown.push_back(engine::MeshRenderer::Active().size());
        if (!broken.empty() && request.method != "DELETE" && engine::Contains(request.url, broken))
            return MemoryServices::Reply(403, "broken");
        if (request.url.ends_with(documents::watermarkPath)) documentService.AddWatermark(request);
        else if (request.url.ends_with(documents::pdfPath)) documentService.ToPDF(request);
        else return {};
        return MemoryServices::Reply(200);
    }

    void Publish(const Shared<PatchSO>& catalogue) { services.PutObject("patch", engine::WritePack({catalogue})); }
    std::string Text(const std::string& path) { return services.ReadAs<std::string>("Production/" + path); }
    void HandOver(const std::string& key, JsonRender order) {
        services.Write("Production/user/7/task/" + key, engine::Write(order));
        services.Write("Production/" + node + "/task/" + key, engine::Write(order));
        services.Write("Production/" + node + "/status", R"("Working")");
        order.status = "Doing";
        services.Write("Production/task/" + key, engine::Write(order));
    }
    JsonRender Ended(const std::string& key) {
        EXPECT_TRUE(StepUntil([&] { return Text("task/" + key + "/status") != "Doing"; }, 200));
        Pass(0.5);
        return services.ReadAs<JsonRender>("Production/user/7/task/" + key);
    }
    JsonRender Render(const std::string& key, const JsonRender& order) {
        engine::display.OpenOffScreen(64, 128);
        HandOver(key, order);
        return Ended(key);
    }
    /// An empty room costs least.
    static JsonRender Bare() {
        JsonRender order = SampleOrder();
        order.products = {};
        return order;
    }
    Picture PictureOf(const std::string& key) {
        const auto file = services.Object("Upload/Production/user/7/task/" + key + "/Zimbrel-Perspective-1-HQ.jpg");
        return Picture::Decode(engine::AsBytes(file.value())).value();
    }
    /// In which packs can be missing or others.
    static engine::Path StoreOfItsOwn() {
        const engine::Path store = engine::device::DataFolder() / "Asset";
        std::filesystem::remove(store);
        files::MakeFolder(store);
        for (const auto& packs : std::filesystem::directory_iterator(SamplePacks()))
            std::filesystem::create_symlink(packs, store / packs.path().filename());
        return store;
    }
    const HttpRequest& RequestTo(std::string_view ending) {
        const auto found =
            std::ranges::find_if(services.requests, [&](auto& each) { return each.url.ends_with(ending); });
        return services.requests.at(std::size_t(found - services.requests.begin()));
    }

    const DocumentService documentService{engine::device::DataFolder(), {}};
    Ref<ServerController> worker;
    std::string node = "none", broken;
    std::vector<std::string> writes;
    std::vector<std::size_t> meshesShown;  ///< in each order's room, when its pictures had been taken
};

/// The share of pixels that differ plainly.
float Difference(const Picture& a, const Picture& b, bool isMirrored = false) {
    int differing = 0;
    for (int y = 0; y < a.Height(); ++y)
        for (int x = 0; x < a.Width(); ++x)
            differing += std::abs(a.At(x, y).g - b.At(isMirrored ? a.Width() - 1 - x : x, y).g) > 0.12f;
    return float(differing) / float(a.Width() * a.Height());
}

TEST_F(StationTest, AnOrderWhoseAccountIsDeletedMeanwhileLeavesNothing) {
    engine::display.OpenOffScreen(64, 128);
    HandOver("k", Bare());
    for (const char* gone : {"Production/task", "Production/user"}) services.Write(gone, "null");
    ASSERT_TRUE(StepUntil([&] { return Text(node + "/status") == "Ready"; }, 200));
    Pass(2);
    EXPECT_EQ(services.Read("Production/task") + services.Read("Production/user"), "nullnull");
    EXPECT_FALSE(services.Object("Upload/Production/user/7/task/k/Zimbrel-Perspective-1-HQ.jpg"));
}

TEST_F(StationTest, WhatIsStoredOfAnOrderThatIsWithdrawnDuringTheUploadIsRemoved) {
    engine::display.OpenOffScreen(64, 128);
    const auto isStored = [&] {
        return services.Object("Upload/Production/user/7/task/k/Zimbrel-Perspective-1-HQ.jpg").has_value();
    };
    for (const char* refused : {"", "4-SQ.jpg"}) {
        broken = refused;
        services.hold = [](const HttpRequest& request) { return request.url.ends_with("4-SQ.jpg"); };
        HandOver("k", Bare());
        ASSERT_TRUE(StepUntil(isStored, 200));
        EXPECT_TRUE(Finish(order_book::IsUploading(worker->reference.Child("Production"), "k", worker->server_name)));
        for (const char* gone : {"Production/task", "Production/user"}) services.Write(gone, "null");
        services.hold = {};
        ASSERT_TRUE(StepUntil([&] { return Text(node + "/status") == "Ready"; }, 200));
        EXPECT_FALSE(isStored()) << refused;
    }
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("4-SQ.jpg")));
}

TEST_F(StationTest, AnOrderBecomesItsFilesItsMailAndItsRecordsInTheAgreedOrder) {
    JsonRender order = SampleOrder();
    order.user_data.firstnameEN = "<b>Nok";
    order.user_data.lastnameTH = "ใจดี";  // as it came from Google
    order.user_data.password = "left-in-by-a-client";
    JsonRender done = Render("k", order);

    EXPECT_EQ(done.status, "Done");
    EXPECT_EQ(services.Read("Production/task/k"), services.Read("Production/user/7/task/k"));
    EXPECT_EQ(done.user_data.password, "");
    std::erase_if(writes, [](const std::string& path) { return path.ends_with("online"); });
    EXPECT_THAT(writes, ElementsAre("server/own/task/k", "task/k", "user/7/task/k", "server/own"));
    EXPECT_EQ(Text(node + "/status"), "Ready");

    std::vector<std::string> groups;
    for (const auto [kind, group] : done.dicRenderAsset) {
        groups.push_back(fmt::format("{} {}", kind, group.dicAssetManifest.Count()));
        for (const auto [key, entry] : group.dicAssetManifest) {
            const auto object = services.Object((kind == "360" ? "images/Production/" : "Upload/Production/") + key,
                                                kind == "360" ? "zimbrel-360" : "zimbrel");
            EXPECT_EQ(object.value_or("").size(), std::size_t(entry.assetByteLength)) << key;
        }
    }
    EXPECT_THAT(groups, ElementsAre("HQ 4", "LQ 4", "360 1", "PDF 1", "SQ 4"));
    EXPECT_EQ(PictureOf("k").Width(), 154);
    EXPECT_THAT(files::ListBelow(engine::device::DataFolder() / "Task"), IsEmpty());

    EXPECT_THAT(RequestTo("/addWatermark").body,
                AllOf(HasSubstr(R"("projectName":"P1")"), HasSubstr(" : 2 Floor : Bedroom 1")));
    EXPECT_THAT(RequestTo("/toPDF").body, AllOf(HasSubstr("nok@example.com"), Not(HasSubstr("password"))));
    EXPECT_THAT(RequestTo("/sendNotification").body,
                AllOf(HasSubstr("Design Completed!"), HasSubstr("Floor 2, Bedroom 1")));
    std::string fields;
    for (const engine::FormField& field : RequestTo("/mail").form) fields += field.name + " ";
    EXPECT_EQ(fields, "photos photos photos photos to cc cc cc cc cc subject types message ");
    EXPECT_THAT(RequestTo("/mail").form.back().value, HasSubstr("Name : &#60;b&#62;Nok ใจดี</p>"));
    EXPECT_THAT(Lines(), testing::Contains(HasSubstr("Success send email")));
}

TEST_F(StationTest, TheGuideRefersToTheMinuteThatTheMailNamesHoweverLongThePicturesTake) {
    worker->settings.pictures.pause = 10;  // after each of eight
    Render("k", SampleOrder());
    const auto& form = RequestTo("/mail").form;
    const auto subject = std::ranges::find(form, "subject", &engine::FormField::name);
    files::Write(folder / "guide.pdf", services.Object("Upload/Production/user/7/task/k/Zimbrel-PDF.pdf").value());
    const std::string guide = PagesOf(folder / "guide.pdf").at(0);
    EXPECT_THAT(guide, HasSubstr("-P1-" + subject->value.substr(subject->value.size() - 5)));
    EXPECT_THAT(guide, HasSubstr("Bedroom 1"));
}

TEST_F(StationTest, TheGuideShowsProductsWhosePicturesTheStationDidNotHaveYet) {
    const engine::Path store = StoreOfItsOwn();
    std::filesystem::remove(store / "product");
    files::MakeFolder(store / "product/qp");
    std::filesystem::create_directory_symlink(SamplePacks() / "product/qp/model", store / "product/qp/model");
    settings->appInfo->awsUrl = engine::Services().files;
    const JsonRender order = SampleOrder();
    List<std::string> pictures;
    for (const JsonProductValue& product : order.products) {
        const auto& offered = data->patch->jsonZimbrel.jsonControlProduct.dicProduct;
        const std::string& key = pictures.emplace_back(offered[product.original_sku].ImageKeys().front());
        services.PutObject(key, files::ReadText(SamplePacks() / key));
        data->jsonControlAsset->dicAssetDownload.Set(key, data->jsonControlAsset->dicAssetManifest[key]);
    }
    EXPECT_EQ(Render("k", order).status, "Done");
    for (const std::string& key : pictures) EXPECT_TRUE(files::Exists(store / key)) << key;

    for (const std::string& key : pictures) {
        files::Remove(store / key);
        data->jsonControlAsset->dicAssetDownload.Set(key, data->jsonControlAsset->dicAssetManifest[key]);
    }
    services.intercept = [this](const HttpRequest& request) -> std::optional<engine::TransferEnd> {
        if (engine::Contains(request.url, "/image/")) return engine::TransferEnd{.failure = "Connection refused"};
        return Intercept(request);
    };
    EXPECT_EQ(Render("l", order).status, "Done") << "all that the room needs is there";
    EXPECT_THAT(TakeErrors(), testing::Contains(HasSubstr("The guide may lack pictures")));
}

TEST_F(StationTest, TheGuideNamesAProjectWhoseKeyIsWrittenInOtherLetters) {
    auto& projects = data->patch->jsonZimbrel.jsonControlProject.dicJsonProject;
    projects.Add("สวน&K", projects["P1"]);
    const engine::Path store = StoreOfItsOwn();
    files::Remove(store / "patch");
    files::Write(store / "patch", engine::WritePack({data->patch}));
    JsonRender order = SampleOrder();
    order.info.data_key.project_key = "สวน&k";
    EXPECT_EQ(Render("k", order).status, "Done");
}

TEST_F(StationTest, EachPictureShowsItsOwnOrderAndNothingOfTheOneBefore) {
    JsonRender plain = SampleOrder("livingroom");
    plain.info.onProp = false;
    JsonRender empty = plain;
    empty.products = {};
    Render("first", SampleOrder("livingroom"));
    Render("plain", plain);
    EXPECT_THAT(Render("empty", empty).dicRenderAsset["PDF"].dicAssetManifest.Keys(), IsEmpty());
    Render("again", SampleOrder("livingroom"));
    Render("mirrored", SampleOrder("livingroom", "R"));

    const Picture first = PictureOf("first");
    const std::size_t all = meshesShown.at(0);
    EXPECT_THAT(meshesShown, ElementsAre(all, testing::Lt(all), testing::Lt(meshesShown.at(1)), all, all));
    EXPECT_GT(Difference(first, PictureOf("empty")), 0.08f);
    EXPECT_LT(Difference(first, PictureOf("mirrored"), true), Difference(first, PictureOf("mirrored")) / 2);
    EXPECT_THAT(TakeErrors(), testing::Each(testing::ContainsRegex("^(Load|Unload)Scene")));
}

TEST_F(StationTest, UnknownKeysEndWithoutPicturesAndASecondOrderWaitsItsTurn) {
    JsonRender project = Bare(), house = Bare();
    project.info.data_key.project_key = "p99";
    house.info.data_key.house_key = "h99";
    HandOver("a", project);
    HandOver("b", house);
    for (const char* key : {"a", "b"}) {
        const JsonRender ended = Ended(key);
        EXPECT_EQ(ended.status, "Done");
        EXPECT_TRUE(ended.dicRenderAsset.IsEmpty());
    }
    EXPECT_THAT(writes, ElementsAre("task/a", "user/7/task/a", "server/own", "task/b", "user/7/task/b", "server/own"));
}

TEST_F(StationTest, AnOrderIsDrawnWithoutWhatHasLeftTheCatalogueAndTheGuideKeepsItsPrice) {
    JsonRender order = SampleOrder();
    const std::size_t all = order.products.size();
    order.info.data_key.houseLink_key = "h99";  // which had the room's scenes then
    order.products.push_back({.original_sku = "GONE"});
    order.materials.push_back({.object_key = order.materials.at(0).object_key, .material_key = "mat-w-999"});
    order.dicProductEstimatePrice.Add("GONE", {.product_name = "Old sofa", .original_sku = "GONE", .total_price = 900});
    const JsonRender done = Render("k", order);
    EXPECT_EQ(done.status, "Done");
    EXPECT_EQ(done.dicRenderAsset["HQ"].dicAssetManifest.Count(), 4);
    EXPECT_EQ(done.products.size(), all + 1);
    EXPECT_THAT(RequestTo("/toPDF").body, HasSubstr("Old sofa"));
}

class StationBehindTest : public StationTest, public testing::WithParamInterface<const char*> {};
INSTANTIATE_TEST_SUITE_P(, StationBehindTest, testing::Values("Product", "Project", "Scene"),
                         [](auto& info) { return info.param; });

TEST_P(StationBehindTest, ItMakesWayForAFreshOneThatTakesTheNewerCatalogue) {
    JsonRender order = Bare();
    if (GetParam() == std::string("Product")) order.products = {{.original_sku = "NEW"}};
    else if (GetParam() == std::string("Scene")) order.info.data_key.houseLink_key = "h99";
    else order.info.data_key.project_key = "p99";
    const auto newer = SampleCatalogue();
    newer->jsonZimbrel.updateDate = "2099-01-01 00:00:00";
    Publish(newer);
    EXPECT_NE(Render("k", order).status, "Done");
    EXPECT_EQ(Text(node + "/status"), "Working");
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("key was not present")));
}

TEST_F(StationTest, AnOrderIsNotGivenUpBecauseTheServerWasBusyOnce) {
    JsonRender order = Bare();
    order.products = {{.original_sku = "GONE"}};
    services.intercept = [this, isBusy = true](const HttpRequest& request) mutable {
        const bool asksForCatalogue = request.url.ends_with("/patch");
        return asksForCatalogue && std::exchange(isBusy, false) ? MemoryServices::Reply(503) : Intercept(request);
    };
    EXPECT_NE(Render("k", order).status, "Done");
    TakeErrors();
}

TEST_F(StationTest, AnOrderThatIsAnothersByNowIsNeitherMailedNorEnded) {
    engine::display.OpenOffScreen(64, 128);
    HandOver("k", Bare());
    services.Write("Production/task/k/server", R"("another")");
    ASSERT_TRUE(StepUntil([&] { return Text(node + "/status") == "Ready"; }, 200));
    EXPECT_EQ(Text("task/k/status"), "Doing");
    EXPECT_THAT(Text("user/7/task/k/status"), Not("Done"));
    for (const HttpRequest& request : services.requests) EXPECT_FALSE(request.url.ends_with("/mail"));
}

TEST_F(StationTest, WhoOrdersByMailGetsTheChosenPicturesOrHearsThatTheyWereNotSent) {
    JsonRender order = Bare();
    order.info.send_email = "guest@example.com";
    order.info.cc_emails = {"dao@example.com"};
    order.info.camera_toggle = {true, false, false, true};
    EXPECT_EQ(Render("k", order).status, "Done");
    EXPECT_EQ(Text("user/7/task/k/message"), "");
    std::vector<std::string> files, people;
    for (const HttpRequest& request : services.requests) {
        const auto isTo = [](const auto& field) { return field.name == "to" && field.value == "guest@example.com"; };
        if (!request.url.ends_with("/mail") || std::ranges::none_of(request.form, isTo)) continue;
        for (const engine::FormField& field : request.form) {
            if (field.name == "photos") files.push_back(field.fileName);
            if (field.name == "to" || field.name == "cc") people.push_back(field.value);
        }
    }
    EXPECT_THAT(files, ElementsAre(HasSubstr("-1-SQ.jpg"), HasSubstr("-4-SQ.jpg"), "Email.jpg"));
    EXPECT_THAT(people, ElementsAre("guest@example.com", "dao@example.com"));
    EXPECT_THAT(services.mails, IsEmpty()) << "a render machine of its own has no SMTP server";

    order.info.cc_emails = {"nobody"};
    EXPECT_EQ(Render("refused", order).status, "Done");
    EXPECT_EQ(Text("user/7/task/refused/message"), "Message could not be sent.");
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("not mailed")));
}

TEST_F(StationTest, TheUserHearsOfTheEndOnlyOnceItIsStored) {
    const auto isTold = [&] {
        return std::ranges::any_of(services.requests,
                                   [](const HttpRequest& each) { return each.url.ends_with("/sendNotification"); });
    };
    services.hold = [](const HttpRequest& request) {
        return request.method == "PUT" && engine::Contains(request.url, "/user/7/task/k.json");
    };
    Render("k", Bare());
    EXPECT_FALSE(isTold());
    services.hold = {};
    EXPECT_TRUE(StepUntil(isTold));
    EXPECT_EQ(Text("user/7/task/k/status"), "Done");
}

TEST_F(StationTest, AMailOutlastsARestartAndFailsNoOrderWhereItIsRefusedOrNeverAnswered) {
    broken = "/mail";
    EXPECT_EQ(Render("refused", Bare()).status, "Done");
    EXPECT_EQ(Text("user/7/task/refused/message"), "Message could not be sent.");
    broken = "";
    services.requests.clear();
    settings->appInfo->isBeta = true;
    std::vector<engine::TransferEnd> restart{{.failure = "cut"}, MemoryServices::Reply(502)};
    services.intercept = [&](const HttpRequest& request) -> std::optional<engine::TransferEnd> {
        if (!request.url.ends_with("/mail") || restart.empty()) return Intercept(request);
        const engine::TransferEnd end = restart.back();
        restart.pop_back();
        return end;
    };
    Render("accepted", Bare());
    EXPECT_EQ(Text("user/7/task/accepted/message"), "");
    for (const engine::FormField& field : RequestTo("/mail").form) EXPECT_NE(field.name, "cc") << "it was only a trial";
    services.hold = [](const HttpRequest& request) { return request.url.ends_with("/mail"); };
    EXPECT_EQ(Render("unanswered", Bare()).status, "Done");
    EXPECT_EQ(TakeErrors().size(), 2u);
}

struct Trouble {
    const char *name, *status;
    std::function<void(StationTest&, JsonRender&)> cause;
};
class StationTroubleTest : public StationTest, public testing::WithParamInterface<Trouble> {};

TEST_P(StationTroubleTest, ItIsNoSuccessAndTheWorkerFallsSilent) {
    JsonRender order = Bare();
    GetParam().cause(*this, order);
    const JsonRender copy = Render("k", order);
    EXPECT_THAT(Text("task/k/status"), HasSubstr(GetParam().status));
    EXPECT_NE(copy.status, "Done");
    EXPECT_TRUE(copy.dicRenderAsset.IsEmpty());
    EXPECT_FALSE(files::FolderExists(engine::device::DataFolder() / "elsewhere"));
    EXPECT_FALSE(services.Object("Upload/Production/user/7/task/k/Zimbrel-Perspective-1-HQ.jpg"));

    writes.clear();
    Pass(5);
    EXPECT_THAT(writes, IsEmpty());
    EXPECT_EQ(Text(node + "/status"), "Working");
    for (const HttpRequest& request : services.requests) EXPECT_THAT(request.url, Not(HasSubstr("sendNotification")));
    TakeErrors();
}

const Trouble troubles[] = {
    {"PathAsUser", "no plain name", [](auto&, JsonRender& order) { order.user_key = "../elsewhere"; }},
    {"UnknownRoom", "No Asset Key", [](auto&, JsonRender& order) { order.info.data_key.room_key = "../../attic"; }},
    {"LostProduct", "could not be loaded",
     [](StationTest& test, JsonRender& order) {
         order.products = {SampleOrder().products[0]};
         test.data->jsonControlAsset->dicAssetManifest.Remove("product/qp/model/" +
                                                              engine::Lower(order.products[0].original_sku));
     }},
    {"NoWatermark", "broken", [](StationTest& test, auto&) { test.broken = "/addWatermark"; }},
    {"NoUpload", "did not take", [](StationTest& test, auto&) { test.broken = "2-SQ.jpg"; }},
};
INSTANTIATE_TEST_SUITE_P(, StationTroubleTest, testing::ValuesIn(troubles), [](auto& info) { return info.param.name; });

TEST_F(StationTest, TheMailBySmtpCarriesTheChosenPicturesAndTheGuideAndDecidesTheEnd) {
    JsonRender order = SampleOrder();
    order.info = {
        .send_email = "Nok <nok@example.com>", .cc_emails = {"dao@example.com"}, .camera_toggle = {false, true}};
    order.user_data.type = "sale";
    worker->jsonTaskRender = {"k", order};
    worker->filename_key = "Zimbrel Perspective ../A/B-14:07";
    worker->path_save = folder;
    worker->path_exportImg = {folder / "1.jpg", folder / "2.jpg"};
    worker->begun = {2024, 3, 5, 14, 7};
    worker->CreatePDF(worker->jsonTaskRender);
    EXPECT_THAT(PagesOf(worker->path_pdf).at(0), HasSubstr("05-03-24-P1-14:07"));
    EXPECT_THROW(worker->SendEmail(worker->jsonTaskRender), std::invalid_argument) << "a picture is missing";

    const auto handOut = [&] {
        for (const char* place : {"task/k", "user/7/task/k"})
            services.Write(std::string("Production/") + place, R"({"status":"Doing","user_key":"7"})");
    };
    files::Write(folder / "2.jpg", "a picture");
    handOut();
    worker->SendEmail(worker->jsonTaskRender);
    Pass(1);
    ASSERT_EQ(services.mails.size(), 1u);
    const engine::Mail& mail = services.mails[0];
    EXPECT_THAT(mail.to, ElementsAre("renders@zimbrel.example"));
    EXPECT_EQ(mail.bcc.size(), 5u);
    EXPECT_THAT(mail.body, HasSubstr("cid:" + mail.pictures.at(0).contentId));
    EXPECT_THAT(mail.attachments, ElementsAre(folder / "2.jpg", worker->path_asset + "/UI/Logo/Email.jpg",
                                              folder / "Zimbrel Perspective ..-A-B-14-07.pdf"));
    EXPECT_EQ(Text("user/7/task/k/status"), "Done");

    handOut();
    services.refusedRecipients = {"nok@example.com"};
    worker->SendEmail(worker->jsonTaskRender);
    Pass(1);
    EXPECT_EQ(Text("user/7/task/k/status"), "Error Send Email");
    EXPECT_NE(Text("user/7/task/k/message"), "") << "for good: the others would get it twice";
    services.refusedRecipients.clear();

    handOut();
    services.isDown = true;
    worker->SendEmail(worker->jsonTaskRender);
    Step(2);
    services.isDown = false;
    Pass(15);
    EXPECT_EQ(Text("user/7/task/k/status"), "Error Send Email");

    for (const char* gone : {"Production/task", "Production/user"}) services.Write(gone, "null");
    worker->SendEmail(worker->jsonTaskRender);
    Pass(1);
    EXPECT_EQ(services.Read("Production/task") + services.Read("Production/user"), "nullnull") << "it stays deleted";
    EXPECT_THAT(TakeErrors(), testing::Contains(HasSubstr("not sent")));
}

}  // namespace
}  // namespace test
