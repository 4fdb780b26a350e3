#include "screens/account/profile/ProfileDropdown.h"
#include "core/AllKnown.h"
#include "core/state/DataManagement.h"
#include "engine/ui/Text.h"
#include "screens/account/ProjectNames.h"
#include "screens/account/profile/EditProfileController.h"
#include "ui/widgets/DropDownController.h"

namespace Zimbrel_Zaduv {

static const AllKnown<ProfileGenderController, ProfileHouseProjectController, ProfileHouseYearController> known;

void ProfileDropdown::SetupDropdown() {
    DropDownController& list = *Owner().Find<DropDownController>();
    list.Setup(this);
    list.CreateDropDownList(Choices());
}

void ProfileDropdown::OpenDropdown() { Owner().Find<DropDownController>()->OpenDropdown(); }

EditProfileController& ProfileDropdown::Form() const { return *Owner().FindInParents<EditProfileController>(); }

ProfileDropdown::Phrases ProfileGenderController::Choices() const {
    Phrases genders;
    for (const engine::Phrase& gender : listGender) genders.Add(engine::Lower(gender.en), gender);
    return genders;
}

void ProfileGenderController::ShowStored() {
    for (const engine::Phrase& gender : listGender)
        if (gender.en == Form().userJson.gender) Form().gender_text->SetPhrase(gender);
}

void ProfileGenderController::SelectDropdown(const std::string& key) {
    for (const engine::Phrase& gender : listGender)
        if (engine::Lower(gender.en) == key) Form().SelectGender(gender.en);
}

ProfileDropdown::Phrases ProfileHouseProjectController::Choices() const { return ProjectNames(); }

void ProfileHouseProjectController::SelectDropdown(const std::string& key) { Form().SelectHouseProject(key); }

ProfileDropdown::Phrases ProfileHouseYearController::Choices() const {
    Phrases years;
    for (int year = 1; year <= houseYear_num; ++year) years.Add(std::to_string(year), {.en = std::to_string(year)});
    return years;
}

void ProfileHouseYearController::SelectDropdown(const std::string& key) { Form().SelectHouseYear(std::stoi(key)); }

}  // namespace Zimbrel_Zaduv
