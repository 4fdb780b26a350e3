/// The three choices of the profile form. Each stands beside a DropDownController.
#pragma once
#include "core/records/SerializableDictionary.h"
#include "engine/ui/Phrase.h"
#include "ui/widgets/IDropable.h"

namespace Zimbrel_Zaduv {

class EditProfileController;

class ProfileDropdown : public Component, public IDropable {
public:
    void SetupDropdown();
    void OpenDropdown() override;
    /// Where the form's own way to show the stored value is not enough.
    virtual void ShowStored() {}

protected:
    EditProfileController& Form() const;

    using Phrases = SerializableDictionary<std::string, engine::Phrase>;

private:
    virtual Phrases Choices() const = 0;
};

/// The profile keeps the English word.
class ProfileGenderController : public ProfileDropdown {
public:
    List<engine::Phrase> listGender;

    void ShowStored() override;
    void SelectDropdown(const std::string& key) override;
    MORE_FIELDS(Component, listGender)

private:
    Phrases Choices() const override;
};

class ProfileHouseProjectController : public ProfileDropdown {
    Phrases Choices() const override;
    void SelectDropdown(const std::string& key) override;
};

class ProfileHouseYearController : public ProfileDropdown {
public:
    int houseYear_num = 0;  ///< the most years that can be chosen
    MORE_FIELDS(Component, houseYear_num)

private:
    Phrases Choices() const override;
    void SelectDropdown(const std::string& key) override;
};

}  // namespace Zimbrel_Zaduv
