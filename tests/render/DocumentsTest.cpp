#include "engine/input/Input.h"
#include "engine/net/Http.h"
#include "engine/pictures/Picture.h"
#include "render/documents/DocumentService.h"
#include "render/documents/Requests.h"
#include "render/documents/WatermarkWWW.h"
#include "services/server/CallServer.h"
#include "tests/render/Samples.h"
#include "tests/support/LoopTest.h"

namespace test {
namespace {

namespace files = engine::files;
using engine::Path, engine::Picture, testing::HasSubstr, testing::Not;

class DocumentsTest : public LoopTest {
public:
    DocumentsTest() {
        files::Write(plain, Picture(960, 540, {0.8f, 0.7f, 0.6f, 1}).ToJpeg());
        std::filesystem::create_directory_symlink(SamplePacks(), data / "Asset");
    }
    template <class Record> static engine::HttpRequest RequestOf(const Record& record) {
        const AppDataKey room{.project_key = "p1", .house_key = "h1", .room_key = "bedroom1"};
        return {.headers = {{documents::roomHeader, engine::Write(room)}}, .body = Write(record, engine::Form::Plain)};
    }

    const Path data = engine::device::DataFolder(), order = data / "Task/7/k", plain = order / "1-HQ.jpg";
    const DocumentService service{data / "./", {.shopName = "Baan Nok"}};  // as an operator may type it
};

TEST_F(DocumentsTest, TheGuideAddsItsRoundedLinesUpAndHasItsNotesOnEveryPage) {
    const Shared<PatchSO> catalogue = SampleCatalogue();
    const auto& products = catalogue->jsonZimbrel.jsonControlProduct.dicProduct;
    PdfInfoJson asked{.user_data = {.email = "a.name.that.takes.all.the.line@example.com"},
                      .pdfPath = order / "guide.pdf"};
    const List<std::string> keys = products.Keys();
    for (int line = 0; line < 9; ++line)
        asked.dicProductEstimatePrice.Add(keys[line], {.original_sku = keys[line],
                                                       .estimated_price = 617.25f,
                                                       .amount = 2,
                                                       .total_price = line < 7 ? 1234.5f : 1235.5f});
    service.ToPDF(RequestOf(asked));

    const List<std::string> pages = PagesOf(asked.pdfPath);
    ASSERT_EQ(pages.size(), 2u);
    const JsonProduct& first = products[keys[0]];
    const auto& houses = catalogue->jsonZimbrel.jsonControlProject.dicJsonHouse;
    for (const char* text : {asked.user_data.email.c_str(), "Bedroom 1", "617 ฿", "1,234 ฿"})
        EXPECT_THAT(pages[0], HasSubstr(text));
    EXPECT_THAT(pages[0], HasSubstr(houses["H1"].houseNameEN));
    EXPECT_THAT(pages[0], HasSubstr(first.productDetails[0].productNameTH));
    EXPECT_THAT(pages[0], HasSubstr(fmt::format("*W{} x L", first.masterSize.sizeWidth / 1000)));
    EXPECT_THAT(pages[1], HasSubstr("1,236 ฿"));
    EXPECT_THAT(pages[1], HasSubstr("11,110 ฿"));
    for (const char* text : {"ที่ BAAN NOK", "โชว์รูม BAAN NOK", "ร้าน Baan Nok", "@quenwillo"})
        EXPECT_THAT(pages[1], HasSubstr(text));
    EXPECT_THAT(pages[1], Not(HasSubstr("REF")));
    for (const std::string& page : pages)
        EXPECT_THAT(page, HasSubstr("4. เงื่อนไขการจัดส่ง ติดตั้ง รับประกันสินค้า เป็นไปตามนโยบายของเจ้าของผลิตภัณฑ์"));
}

TEST_F(DocumentsTest, TheGuideHasALineForWhatHasLeftTheCatalogueSinceItWasOrdered) {
    PdfInfoJson asked{.pdfPath = order / "guide.pdf"};
    asked.dicProductEstimatePrice.Add("GONE", {.product_name = "Wicker " + std::string(300, 'x'),
                                               .original_sku = "GONE",
                                               .zimbrel_sku = "ZS-7",
                                               .estimated_price = 900,
                                               .amount = 2,
                                               .total_price = 1800});
    service.ToPDF(RequestOf(asked));
    const std::string page = PagesOf(asked.pdfPath).at(0);
    for (const char* text : {"Wicker", "ZS-7", "1,800 ฿"}) EXPECT_THAT(page, HasSubstr(text));
    EXPECT_THAT(page, Not(HasSubstr("*W")));
    EXPECT_LT(std::ranges::count(page, 'x'), 60);
}

TEST_F(DocumentsTest, TheGuideHasTheLettersOfEachCustomersName) {
    PdfInfoJson asked{.pdfPath = order / "guide.pdf"};
    asked.dicProductEstimatePrice.Add(
        "GONE", {.product_name = "王小明 さくら 김민준 प्रिया محمد ສົມສັກ សុខា အောင်", .original_sku = "GONE"});
    service.ToPDF(RequestOf(asked));
    const std::string page = PagesOf(asked.pdfPath).at(0);
    for (const char* letters : {"王小明", "さくら", "김민준", "प्रिया", "ح", "ສົມສັກ", "សុខា", "အောင်"})
        EXPECT_THAT(page, HasSubstr(letters));
}

TEST_F(DocumentsTest, TheGuideSellsNothingForNothing) {
    PdfInfoJson asked{.pdfPath = order / "guide.pdf"};
    const List<std::string> keys = SampleCatalogue()->jsonZimbrel.jsonControlProduct.dicProduct.Keys();
    asked.dicProductEstimatePrice.Add(keys[0], {.original_sku = keys[0], .amount = 1});
    asked.dicProductEstimatePrice.Add(
        keys[1], {.original_sku = keys[1], .estimated_price = 617, .amount = 2, .total_price = 1234});
    service.ToPDF(RequestOf(asked));
    const std::string page = engine::Replace(PagesOf(asked.pdfPath).at(0), "\n", " ");
    for (const char* text : {"*Prop for decoration only 1 ", "617 ฿ 2 1,234 ฿"}) EXPECT_THAT(page, HasSubstr(text));
    EXPECT_THAT(page, Not(HasSubstr(" 0 ฿")));
}

TEST_F(DocumentsTest, TheGuideNamesNoAddressThatIsNone) {
    const std::string text(300, 'x');  // laying a long one out takes minutes
    const PdfInfoJson asked{.user_data = {.email = text}, .pdfPath = order / "guide.pdf"};
    service.ToPDF(RequestOf(asked));
    EXPECT_THAT(PagesOf(asked.pdfPath).at(0), Not(HasSubstr("xxx")));
}

TEST_F(DocumentsTest, TheWatermarkKeepsToOneCorner) {
    service.AddWatermark(RequestOf(WatermarkInfoJson{"P1", "The Grove : Pine : 2 Floor : Bedroom 1", {plain}}));
    const Picture before = *Picture::Decode(files::Read(plain)),
                  after = *Picture::Decode(files::Read(order / "1-SQ.jpg"));
    int marked = 0, elsewhere = 0;
    for (int y = 0; y < before.Height(); ++y)
        for (int x = 0; x < before.Width(); ++x)
            if (std::abs(before.At(x, y).r - after.At(x, y).r) > 0.05f) ++(x > 600 && y > 490 ? marked : elsewhere);
    EXPECT_GT(marked, 1000);
    EXPECT_EQ(elsewhere, 0);
}

TEST_F(DocumentsTest, AnOrderThatHasLeftTheMachineMeanwhileDoesNotComeBack) {
    EXPECT_THROW(service.ToPDF(RequestOf(PdfInfoJson{.pdfPath = data / "Task/7/gone/guide.pdf"})), std::runtime_error);
    EXPECT_FALSE(files::FolderExists(data / "Task/7/gone"));
}

TEST_F(DocumentsTest, NoPathLeadsOutOfTheOrdersFolders) {
    const Path outside = folder / "outside";
    files::Write(outside / "1-HQ.jpg", files::Read(plain));
    std::filesystem::create_directory_symlink(outside, order / "link");
    std::filesystem::create_symlink(outside / "1-HQ.jpg", order / "2-HQ.jpg");
    std::filesystem::create_symlink(outside / "new.pdf", order / "link.pdf");
    for (const Path& place :
         {outside, order / "../../../../outside", order / "link", Path("Task/7/k"), data / "Task.."}) {
        EXPECT_THROW(service.AddWatermark(RequestOf(WatermarkInfoJson{.imagePaths = {plain, place / "1-HQ.jpg"}})),
                     std::invalid_argument)
            << place;
        EXPECT_THROW(service.ToPDF(RequestOf(PdfInfoJson{.pdfPath = place / "guide.pdf"})), std::invalid_argument)
            << place;
    }
    EXPECT_THROW(service.AddWatermark(RequestOf(WatermarkInfoJson{.imagePaths = {order / "2-HQ.jpg"}})),
                 std::invalid_argument);
    for (const char* name : {"link.pdf", "1-HQ.jpg"})
        EXPECT_THROW(service.ToPDF(RequestOf(PdfInfoJson{.pdfPath = order / name})), std::invalid_argument) << name;
    EXPECT_THAT(files::ListBelow(outside), testing::ElementsAre("1-HQ.jpg"));
    EXPECT_FALSE(files::Exists(order / "1-SQ.jpg"));
}

TEST_F(DocumentsTest, TheServerAnswersOnlyThoseWhoCanReadItsKey) {
    const services::CallServer server({{"/mark", std::bind_front(&DocumentService::AddWatermark, &service)}},
                                      documents::KeyFile(), 0);
    const std::string url = server.Address() + "/mark", body = RequestOf(WatermarkInfoJson{.imagePaths = {plain}}).body;
    const auto statusOf = [this](auto call) {
        try {
            WaitFor(std::move(call));
            return 200;
        } catch (const engine::HttpError& error) {
            return error.status;
        }
    };
    EXPECT_EQ(statusOf(engine::http::Post(url, body, {{"Authorization", "Bearer "}})), 401);
    EXPECT_EQ(statusOf(documents::Post(url, "no JSON")), 400);
    EXPECT_FALSE(files::Exists(order / "1-SQ.jpg"));
    EXPECT_EQ(statusOf(documents::Post(url, body)), 200);
    EXPECT_TRUE(files::Exists(order / "1-SQ.jpg"));
}

TEST_F(DocumentsTest, TheDevelopersKeySendsItsPicture) {
    const services::CallServer server({{"/mark", std::bind_front(&DocumentService::AddWatermark, &service)}},
                                      documents::KeyFile(), 0);
    const auto trial = Spawn<WatermarkWWW>();
    trial->screenShotURL = server.Address() + "/mark";
    trial->imagePath = "Task/7/k/1-HQ.jpg";
    engine::input.PressKey(engine::Key('S'));
    EXPECT_TRUE(WaitUntil([&] { return files::Exists(order / "1-SQ.jpg"); }));
    engine::input.ReleaseKey(engine::Key('S'));
}

}  // namespace
}  // namespace test
