/*
 * Runs the main scene on the sample houses and lets each test enter its own products and
 * inspirations. The constructor replaces the project tables, marks both accounts as past the first
 * question and drops the user whom CoreTest has signed in. Tests then sign in, tap through the
 * screens and read the cells. Offer and Inspire write each item together with the index entries
 * that lead to it, and belong before the screen that reads them.
 */
#include "tests/support/HomeTest.h"

#include "content/tool/Entry.h"
#include "content/tool/catalogue/ProductTables.h"
#include "content/tool/catalogue/ProjectTables.h"
#include "engine/ui/Text.h"
#include "engine/ui/widgets/RecyclingList.h"
#include "screens/account/ZimbrelLogin.h"
#include "ui/widgets/ImageInfo.h"

namespace test {

using content::File;
using Zimbrel_Zaduv::ZimbrelLogin;

HomeTest::HomeTest() : CoreTest(Screens::Real) {
    JsonControlProject& projects = Catalogue().jsonControlProject =
        content::MakeProjectTables(content::Entry::Load(ProjectFolder() / "content/catalogue/houses.yaml"));
    // The samples' own inspirations and their index go together, so that no key is left that
    // points to a removed one.
    projects.dicJsonInspiration = {};
    projects.dicReadyProjectStyleRoom_inspiration = {};
    for (const auto& who : {nok, dao}) services.Write(NodeOf(who, "user_information/first_pass"), "true");
    user->ForgetUser();
    Step();
}

// The base clears the world first, so errors from its end are counted too. Errors() also empties
// the log's list, so the destructor does not report the dropped ones again.
void HomeTest::TearDown() {
    CoreTest::TearDown();
    EXPECT_THAT(Errors(), testing::IsEmpty());
}

HomeTest::Names HomeTest::Errors() {
    Names errors = TakeErrors();
    std::erase_if(errors, [](const std::string& line) { return line.starts_with("Try Catch : "); });
    return errors;
}

void HomeTest::SignIn(const MemoryServices::User& who) {
    // Finish steps the loop and throws if the login takes more than 60 virtual seconds. The
    // further second, 60 frames, is for the lists of Home.
    Finish(ZimbrelLogin::instance->LoginUserInfoAsync("Bearer", who.token));
    Pass(1);
}

void HomeTest::SignOut() {
    ZimbrelLogin::instance->LogOut();
    Settle();
}

void HomeTest::Tap(const std::string& path) {
    engine::hand::Tap(path);
    Settle();
}

void HomeTest::OpenTab(const std::string& name) {
    Tap("MenuBar/" + name);
    // Tap has already waited 0.7 seconds, or 42 frames. The second wait is for a tab that is built
    // only when it is opened.
    Settle();
}

void HomeTest::Offer(const std::string& sku, const std::string& view, const std::string& category,
                     const std::string& brand, const std::string& type) {
    JsonProduct& product = AddProduct(sku, 1000);
    // Only the variant gets this name. The product keeps "Sofa " and the sku from AddProduct.
    product.productDetails[0].productNameEN = "The " + sku;
    product.view.viewNameEN = view;
    product.category.categoryNameEN = category;
    product.category.subCategoryNameEN = type;
    product.vendor.vendorNameEN = brand;

    JsonControlProduct& index = Catalogue().jsonControlProduct;
    // Creates the entry for the first product under a key and appends for the next ones, so
    // products can share a place.
    const auto list = [&](DictionaryOfStringAndJsonDicListString& table, const std::string& key) {
        (table.ContainsKey(key) ? table[key] : table.Add(key)).listData.list.push_back(sku);
    };
    // The keys are joined with hyphens: view "Furniture", category "Living", brand "Baan" and type
    // "Sofa" give "Furniture-Living" and "Furniture-Living-Baan-Sofa".
    const std::string place = view + "-" + category;
    list(index.dicProductCategory, place);
    list(index.dicViewCategoryBrandSubCategory_product, place + "-" + brand + "-" + type);
    // This index alone has underscores for the hyphens of the view: "Built-in" is filed as
    // "Built_in" here and unchanged below.
    File(index.dicPiorityView_category, engine::Replace(view, "-", "_"), category);
    File(index.dicViewCategory, view, category);
    File(index.dicBrandView, brand, view);
    File(index.dicBrandViewCategory_subCategory, brand + "-" + place, type);
    File(index.dicViewCategory_brand, place, brand);
    File(index.dicViewCategory_subCategory, place, type);
}

JsonInspiration& HomeTest::Inspire(const std::string& sku, int id, const std::string& house, const std::string& style,
                                   const std::string& isReady) {
    JsonControlProject& projects = Catalogue().jsonControlProject;
    JsonInspiration& inspiration = projects.dicJsonInspiration.Add(sku);
    inspiration.inspirationId = id;
    inspiration.inspirationSku = sku;
    inspiration.amountImage = 3;
    inspiration.isReadyDesign = isReady;
    // The room is copied into the inspiration, and the next line narrows that copy to one style.
    // The room in the table keeps all of its styles.
    JsonRoom& room = inspiration.masterRoom = projects.dicJsonRoom[house + "-livingroom"];
    room.roomStyles = {projects.dicJsonRoomStyle[style]};
    // With the default "Yes" the key begins with "yes" and ends with "living room" with a space,
    // unlike the "-livingroom" of the room's own key.
    File(projects.dicReadyProjectStyleRoom_inspiration,
         fmt::format("{}-{}-{}-living room", engine::Lower(isReady), room.masterBrandProject.brandProjectSku, style),
         sku);
    return inspiration;
}

// The environment comes from the application's settings, so this works only once SettingApp
// exists.
std::string HomeTest::NodeOf(const MemoryServices::User& who, const std::string& path) {
    const std::string& environment = Zimbrel_Zaduv::SettingApp::instance->appInfo->applicationType;
    return fmt::format("{}/user/{}/{}", environment, who.id, path);
}

// Gives no names when the list is not shown. Cells without a holder are out of sight and are
// skipped; each of the others must have the named part with a text in it.
HomeTest::Names HomeTest::Cells(const std::string& list, const std::string& part) {
    Names names;
    const engine::Element* shown = engine::hand::Find(list);
    const auto cells = shown ? shown->FindInChildren<engine::RecyclingList>() : nullptr;
    for (int index = 0; cells && index < cells->Count(); ++index)
        if (const engine::CellHolder* holder = cells->HolderOf(index))
            names.push_back(engine::WithoutTags(holder->root->FindBelow(part)->Find<engine::Text>()->GetText()));
    return names;
}

// Reads the key and not the picture, which works although no picture can be loaded.
std::string HomeTest::PictureOf(const std::string& path) {
    const engine::Element* shown = engine::hand::Find(path);
    return shown ? shown->FindInChildren<ImageInfo>()->image_key : "(not shown)";
}

}  // namespace test
