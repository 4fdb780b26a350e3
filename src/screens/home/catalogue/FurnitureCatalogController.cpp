/*
 * Builds the furniture tab: a row of category chips above a grid of products. A build runs when
 * none exists for the current catalogue date; it gives each chip its product list and then chooses
 * "All". Choosing a chip shows its whole list and offers its brands and types to the filter
 * drawer, which calls FilterProduct back with what was ticked. These steps share current_category,
 * so they need the chips to have been made.
 */
#include "screens/home/catalogue/FurnitureCatalogController.h"

#include "core/hub/Busy.h"
#include "core/state/DataManagement.h"
#include "core/state/UserManagement.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "products/Cards.h"
#include "products/FurnitureCatalogProductInfo.h"
#include "products/ProductPacks.h"

using Zimbrel_Zaduv::Products;

static const engine::Known<FurnitureCatalogCategoryInfo> knownChip;
static const engine::Known<FurnitureCatalogController> known;

namespace {

// Both the view and the category of the first chip. SetupFilter and FilterProduct recognise that
// chip by its view.
const std::string all = "All";

/// Product keys in the order of their first appearance.
class ProductSet {
public:
    void Add(const JsonDicListString& listed) {
        // Only the keys count; the value is a filler. A product listed under two categories is
        // kept once.
        for (const std::string& key : listed.listData.list) keys.Set(key, true);
    }
    List<std::string> Keys() const { return keys.Keys(); }

private:
    Dictionary<std::string, bool> keys;
};

// A key that is not in the index gives an empty list.
List<std::string> ListIn(const DictionaryOfStringAndListString& index, const std::string& key) {
    const ListStringForDictionary* listed = index.Find(key);
    return listed ? listed->list : List<std::string>{};
}

}  // namespace

void FurnitureCatalogCategoryInfo::LoadAsset() {
    icon_image->Owner().SetActive(category_key != all);
    if (category_key == all) return title_text->SetPhrase(engine::PhraseOf("common.all"));
    title_text->SetPhrase(products::CategoryName(category_key));
    products::ShowPicture(icon_image, products::IconKey(category_key));
}

void FurnitureCatalogCategoryInfo::SelectCategory() { furnitureCatalogController->SelectCategory(category_key); }

void FurnitureCatalogCategoryInfo::ShowChosen(bool isChosen) {
    afterClick_effect->SetActive(isChosen);
    icon_image->SetColor(isChosen ? colorImage_after : colorImage_before);
    title_text->SetColor(isChosen ? colorText_after : colorText_before);
}

void FurnitureCatalogController::OnCreate() {
    Zimbrel_Zaduv::UserManagement::userChanged.Add(this, [this] {
        // Before the first build there is no chip to choose.
        if (!isCreated) return;
        filterCatalog_drawer->CloseFilterCatalog();
        SelectCategory(all);
    });
}

static const std::string& DateOfCatalogue() {
    return Zimbrel_Zaduv::DataManagement::instance->patch->jsonZimbrel.updateDate;
}

void FurnitureCatalogController::SetUpFurnitureCatalog() {
    // A changed date makes the next opening of the tab rebuild everything. While a build is
    // running, further openings start no second one.
    const bool isCurrent = isCreated && catalogue_date == DateOfCatalogue();
    if (!isCurrent && !isBuilding) Start(Build());
}

Task<> FurnitureCatalogController::Build() {
    // Lives as long as the coroutine, so it covers both waits.
    const Busy busy;
    isBuilding = true;
    // Clears the flag whichever way the coroutine ends; left set, it would block every later
    // build.
    const Finally end{[this] { isBuilding = false; }};
    co_await Seconds(0.5);
    CreateFurnitureCatalog();
    co_await Seconds(0.5);
    isCreated = true;
}

void FurnitureCatalogController::CreateFurnitureCatalog() {
    catalogue_date = DateOfCatalogue();
    dicCategory_button = {};
    // Cleared because the old chips are about to be destroyed, and SelectCategory below would
    // otherwise call InactiveButton on one of them.
    current_category = nullptr;
    category_scroll->content->DestroyChildren();

    // This refers to the chip itself and not to its dictionary entry, so it can still be used
    // after the other chips are added.
    FurnitureCatalogCategoryInfo& first = AddChip(all, all);
    ProductSet everything;
    for (const auto [storedView, categories] : Products().dicPiorityView_category) {
        // The index keys join their parts with hyphens, so "Furniture_Ceiling" is read as
        // "Furniture-Ceiling", which the next line then skips.
        const std::string view = engine::Replace(storedView, "_", "-");
        if (view == "Material-Floor" || view == "Furniture-Ceiling") continue;
        for (const std::string& category : categories.list) {
            const JsonDicListString* listed = Products().dicProductCategory.Find(view + "-" + category);
            if (listed) everything.Add(*listed);
            // Chips are filed by category alone, so a name can have one chip only. A second view
            // with the same category is logged instead, yet its products already count towards
            // "All".
            if (!listed || dicCategory_button.ContainsKey(category)) LogError("{}-{}", view, category);
            else AddChip(view, category).listProduct = listed->listData.list;
        }
    }
    // Only complete after the loop, though this chip had to be added first to stand at the front.
    first.listProduct = everything.Keys();
    SelectCategory(all);
}

FurnitureCatalogCategoryInfo& FurnitureCatalogController::AddChip(const std::string& view_key,
                                                                  const std::string& category_key) {
    GameObject& made = *furnitureCatalogCategoryInfo_prefab->Copy(*category_scroll->content);
    made.name = category_key;
    made.SetActive(true);
    FurnitureCatalogCategoryInfo& chip =
        *dicCategory_button.Add(category_key, made.Find<FurnitureCatalogCategoryInfo>());
    chip.furnitureCatalogController = this;
    chip.view_key = view_key;
    chip.category_key = category_key;
    chip.LoadAsset();
    chip.InactiveButton();
    return chip;
}

void FurnitureCatalogController::SelectCategory(const std::string& category_key) {
    if (current_category) current_category->InactiveButton();
    current_category = dicCategory_button[category_key];
    current_category->ActiveButton();
    category_scroll->Reveal(engine::ElementOf(*current_category));
    // The list is passed as a copy, so the chip keeps its full one and choosing it again undoes a
    // filter.
    OpenCategory(current_category->listProduct);
    SetupFilter();
}

void FurnitureCatalogController::OpenCategory(List<std::string> listProduct) {
    results_text->SetPhrase(engine::PhraseOf("products.results").With(listProduct.Count()));
    null_panel->SetActive(listProduct.empty());
    catalogGridAdapter->Owner().SetActive(!listProduct.empty());
    // The list is moved from here, so its count and emptiness are read above.
    catalogGridAdapter->listProduct = std::move(listProduct);
    catalogGridAdapter->CreateCatalog();
}

void FurnitureCatalogController::SetupFilter() {
    const JsonControlProduct& index = Products();
    const std::string key = current_category->view_key + "-" + current_category->category_key;
    if (current_category->view_key != all)
        return filterCatalog_drawer->SetupFilter(this, key, ListIn(index.dicViewCategory_brand, key),
                                                 ListIn(index.dicViewCategory_subCategory, key));
    // "All" has no entry of its own in the index, so the types of every brand, view and category
    // are strung together. Repeats are harmless, as CreateFilter makes one box for each value.
    List<std::string> types;
    for (const auto [where, listed] : index.dicBrandViewCategory_subCategory)
        types.insert(types.end(), listed.list.begin(), listed.list.end());
    filterCatalog_drawer->SetupFilter(this, key, index.dicBrandView.Keys(), std::move(types));
}

void FurnitureCatalogController::OpenFilterProduct() {
    // Without a chosen category the drawer has been offered nothing yet.
    if (current_category) filterCatalog_drawer->OpenFilterCatalog();
}

// Looks up each combination of view, category, brand and type. Two brands and three types in one
// category make six look-ups; under "All" that is repeated for every category of every view. A
// product found more than once is shown once.
void FurnitureCatalogController::FilterProduct(const List<std::string>& list_brand,
                                               const List<std::string>& list_type) {
    const JsonControlProduct& index = Products();
    ProductSet found;
    std::string key;  // one buffer: a large catalogue has some hundred thousand combinations
    const auto search = [&](const std::string& view, const std::string& category) {
        for (const std::string& brand : list_brand) {
            const std::string start = fmt::format("{}-{}-{}-", view, category, brand);
            for (const std::string& type : list_type)
                if (const auto* listed = index.dicViewCategoryBrandSubCategory_product.Find(key.assign(start) += type))
                    found.Add(*listed);
        }
    };
    if (current_category->view_key != all) search(current_category->view_key, current_category->category_key);
    else
        for (const auto [view, categories] : index.dicViewCategory)
            for (const std::string& category : categories.list) search(view, category);
    // With either list empty no combination is tried, so the grid is bound to be empty; the
    // message then says that nothing is ticked rather than nothing found. It is set before
    // OpenCategory shows the panel.
    const bool isOneEmpty = list_brand.empty() || list_type.empty();
    null_text->SetPhrase(engine::PhraseOf(isOneEmpty ? "products.nothing-ticked" : "products.nothing"));
    OpenCategory(found.Keys());
}
