/*
 * Fills the cells of the three lists and passes a click on to the shared SelectViewController.
 * Each cell names its picture in OwnPicture and writes its texts in SetName, both from the record
 * or key it was given. A house card can also lay its plan over the picture: OpenPlanPanel closes
 * the panel opened before it, and LoadPlan then fetches the record and makes sure after the wait
 * that the card still asks for that house.
 */
#include "screens/selection/ListCells.h"

#include "core/helpers/HelpTool.h"
#include "core/hub/PopupManagement.h"
#include "core/hub/ScreenController.h"
#include "core/records/RoomAssets.h"
#include "core/state/DataManagement.h"
#include "core/state/UserManagement.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "screens/selection/SelectViewController.h"
#include "screens/selection/Selection.h"

using engine::Lower, selection::PackKey;

namespace Zimbrel_Zaduv {

static const engine::Known<ProjectInfo> knownProject;
static const engine::Known<ProjectTypeInfo> knownType;
static const engine::Known<HouseInfo> knownHouse;

static engine::Phrase SpaceOf(const JsonHouse& house) {
    return engine::PhraseOf("selection.square-metres").With(engine::Grouped(house.houseSpace));
}

// ---- A project ----

SelectionCell::Picture ProjectInfo::OwnPicture() const {
    return {icon, Lower(json.projectSku), PackKey("project", json.projectSku, "icon")};
}

std::string ProjectInfo::GetAssetKey() const { return PackKey("project", json.projectSku, "view"); }

void ProjectInfo::SetName() {
    title_text->SetPhrase(NameOf(json));
    const engine::Phrase motto{.en = json.projectConcept, .th = json.projectConceptTH};
    detail_text->SetPhrase(HelpTool::AddFontWeight(motto, "500"));
}

void ProjectInfo::SelectProject() {
    Log("Select Project : {}", json.projectSku);
    selectViewController->Lead("SelectProject", json.projectSku, "selection.project-gone",
                               [this] { selectViewController->SelectProject(json.projectSku); });
}

void ProjectInfo::OpenHousePanel() {
    List<engine::Phrase> houses;
    // HousesOf looks under the brand project and house type chosen at the moment, so the same
    // project can list other houses under another type. A sku without a record is passed over.
    // Each house that is found gives one line, its name and its area.
    for (const std::string& sku : selectViewController->HousesOf(json.projectSku))
        if (const JsonHouse* house = Projects().dicJsonHouse.Find(sku))
            houses.push_back(Joined({NameOf(*house), SpaceOf(*house)}, ", "));
    houses_text->SetPhrase(Joined(houses, "\n"));
    housePanel->SetActive(true);
}

void ProjectInfo::CloseHousePanel() { housePanel->SetActive(false); }

// ---- A house type ----

SelectionCell::Picture ProjectTypeInfo::OwnPicture() const {
    // An empty key gives an empty picture key instead of the bare folder. A key such as "Villa"
    // gives "housetype/icon/villa".
    return {icon, "House Type : " + key, key.empty() ? "" : "housetype/icon/" + Lower(key)};
}

void ProjectTypeInfo::SetName() {
    title_text->SetPhrase(HelpTool::AddFontWeight(selection::HouseTypeName(key), "600"));
    List<engine::Phrase> names;
    // Brand projects without a record in the catalogue are left out of the line.
    for (const std::string& sku : brandProjects_key.list)
        if (const auto* brand = Projects().dicJsonBrandProject.Find(sku)) names.push_back(NameOf(*brand));
    detail_text->SetPhrase(Joined(names, ", "));
}

void ProjectTypeInfo::SelectProjectType() {
    Log("Select ProjectType : {}", key);
    // The choice is made before the event is called, so that what follows the event finds the new
    // brand project and its lists.
    selectViewController->SelectProjectType(key);
    ScreenController::instance->CallEvent("SelectProjectType");
}

// ---- A house ----

SelectionCell::Picture HouseInfo::OwnPicture() const { return {icon, Lower(json.houseSku), GetAssetKey()}; }

std::string HouseInfo::GetAssetKey() const { return PackKey("house", json.houseSku, "image"); }

void HouseInfo::SetName() {
    const auto medium = [](const auto& text) { return HelpTool::AddFontWeight(text, "500"); };
    houseName->SetPhrase(HelpTool::AddFontWeight(NameOf(json), "600"));
    houseSpace->SetPhrase(medium(SpaceOf(json)));
    houseRoom->SetText(medium(std::to_string(json.houseRoom)));
    houseBathroom->SetText(medium(std::to_string(json.houseBathroom)));
    houseParking->SetText(medium(std::to_string(json.houseParking)));
}

void HouseInfo::SelectHouse() {
    Log("Select House : {}", Lower(json.houseSku));
    // The shared key is in lower case, whereas the controller below is given the sku as the record
    // has it.
    DataManagement::instance->appDataKey.house_key = Lower(json.houseSku);
    DataManagement::instance->appDataName.house_name = json.houseNameEN;
    UserManagement::instance->checkPlan = false;  // of a continue card whose plan was never opened
    selectViewController->SelectHouse(json.houseSku, selection::none, "L", "floor1", selection::none);
    ScreenController::instance->CallEvent("SelectHouse");
}

void HouseInfo::OpenPlanPanel() {
    Log("Select House : {}", Lower(json.houseSku));
    // A reference to the controller's field, not a copy: the assignment below tells the next card
    // which panel to close. If it is this card's own panel, it is closed here and opened again
    // further down.
    Ref<GameObject>& open = selectViewController->housePlanPanel;
    if (open) open->SetActive(false);
    open = planPanel;
    // Both images stay off until LoadPlan has given them their sprites, so that no earlier plan is
    // seen during the wait.
    planL->SetEnabled(false);
    planR->SetEnabled(false);
    OpenHouseLPanel();
    CloseHouseRPanel();
    // Has to come before the load starts, since LoadPlan takes an inactive panel to mean that the
    // plan is no longer wanted.
    planPanel->SetActive(true);
    Start(LoadPlan());
}

Task<> HouseInfo::LoadPlan() {
    // A copy, because the cell may be given another house during the wait. isAskedFor compares the
    // two skus and so notices it.
    const JsonHouse house = json;
    const auto isAskedFor = [&] { return json.houseSku == house.houseSku && planPanel->IsActive(); };
    try {
        const auto record = co_await selection::LoadRecord<HouseUISO>(PackKey("house", house.houseSku, "ui"));
        if (!isAskedFor()) co_return;
        const JsonPanelFloor ground = record->dicPanelFloor.Values().at(0);
        for (const auto& [image, side] : {std::pair{planL, "L"}, {planR, "R"}}) {
            // The drawing fits the side named by housePlan, and the other side shows it flipped.
            // With housePlan "L", planL gets the X scale 1 and planR gets -1.
            const bool isMirrored = house.housePlan != side;
            image->SetSprite(ground.ImageOf(isMirrored));
            image->Owner().SetLocalScale({isMirrored ? -1.f : 1.f, 1, 1});
            image->SetEnabled(true);
        }
    } catch (const std::exception& error) {
        LogError("The plan of {} cannot be shown: {}", house.houseSku, error.what());
        // Without this test the failure of an old load would close the panel of the house that the
        // card shows by now.
        if (!isAskedFor()) co_return;
        // The panel can be active itself while something above it is hidden. Then it is closed
        // without a message.
        if (planPanel->IsActiveInTree())  // or else the user has gone on
            PopupManagement::instance->Tell(engine::Say("selection.no-plan"), engine::TroubleOf(error));
        ClosePlanPanel();
    }
}

void HouseInfo::ClosePlanPanel() { planPanel->SetActive(false); }
// These four switch one side each and leave the other alone. To change sides, open one and close
// the other, as OpenPlanPanel does.
void HouseInfo::OpenHouseLPanel() { houseLPanel->SetActive(true); }
void HouseInfo::CloseHouseLPanel() { houseLPanel->SetActive(false); }
void HouseInfo::OpenHouseRPanel() { houseRPanel->SetActive(true); }
void HouseInfo::CloseHouseRPanel() { houseRPanel->SetActive(false); }

}  // namespace Zimbrel_Zaduv
