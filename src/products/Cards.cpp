/*
 * Puts pictures and weighted names into views, and records the selected house in the state that
 * DataManagement's instance shares.
 */
#include "products/Cards.h"

#include "core/helpers/HelpTool.h"
#include "engine/ui/Text.h"

using Zimbrel_Zaduv::DataManagement;

namespace products {

void ShowPicture(Ref<engine::Image> image, const std::string& asset_key) {
    DataManagement::instance->SetImage(image, asset_key);
}

void ShowName(Ref<engine::Text> text, const engine::Phrase& name, std::string_view weight) {
    // The name goes through Literal before the weight is added, so Literal does not touch what
    // AddFontWeight adds.
    text->SetPhrase(HelpTool::AddFontWeight(engine::Literal(name), weight));
}

void ShowName(Ref<engine::Text> text, std::string_view name, std::string_view weight) {
    text->SetText(HelpTool::AddFontWeight(engine::Literal(name), weight));
}

void SelectHouse(const JsonBrandProject& brandProject, const JsonProject& project, const JsonHouse& house) {
    // A reference, so the assignments change the shared keys and not a copy. Keys are stored in
    // lower case, so lookups must use that form too.
    AppDataKey& keys = DataManagement::instance->appDataKey;
    keys.brandproject_key = engine::Lower(brandProject.brandProjectSku);
    keys.project_key = engine::Lower(project.projectSku);
    keys.house_key = engine::Lower(house.houseSku);

    // Always the English names, whatever language is shown, and with their case kept.
    AppDataName& names = DataManagement::instance->appDataName;
    names.brandproject_name = brandProject.brandProjectNameEN;
    names.project_name = project.projectNameEN;
    names.house_name = house.houseNameEN;
}

}  // namespace products
