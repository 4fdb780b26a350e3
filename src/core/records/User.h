/// Who the user is, as the web API tells it, and the user's settings in the database.
#pragma once
#include "core/Common.h"

/// A new field also stands in `User` (services/api/Accounts.h) and in tests/core/records.txt; one that users edit, in
/// ForEachField (EditProfileController.cpp) and in CopyProfile (services/api/WebApi.cpp), or it is never stored.
struct UserJson {
    std::string email, password, password_confirmation;
    std::string type;  ///< "sale" marks the builder's sales staff
    std::string created_by_channel;
    bool verify = false;
    std::string firstnameTH, firstnameEN, lastnameTH, lastnameEN;
    std::string mobile, birthday, gender, revenue, location, userProfileUrl;
    int vendorId = 1;
    bool isLive = false;
    std::string houseProject, houseNumber;
    int houseYear = 0;
    int userId = 0;                      ///< in decimal it is the user's key in the database
    std::string apple, facebook, gmail;  ///< the user's ids with these providers

    /// For the staff. Each name is the Thai one where the English is empty, as after a sign-up with Google.
    std::string FullName() const;
    /// Where mail reaches the user. Empty where `email` was made up, for a Facebook account that has none.
    std::string MailAddress() const;
    /// The copy that goes into designs, orders, events and whatever else is stored or shared.
    UserJson WithoutPassword() const;

    static UserJson CreateFromJSON(std::string_view text);
    std::string ToString() const;
    FIELDS(email, password, password_confirmation, type, created_by_channel, verify, firstnameTH, firstnameEN,
           lastnameTH, lastnameEN, mobile, birthday, gender, revenue, location, userProfileUrl, vendorId, isLive,
           houseProject, houseNumber, houseYear, userId, apple, facebook, gmail)
};

/// The tutorials that the user has been through.
struct JsonUserTutorial {
    bool wallpaperTutorial_pass = false;
    bool curtainTutorial_pass = false;
    bool furnitureTutorial_pass = false;
    bool mode3dTutorial_pass = false;
    bool furniture3dTutorial_pass = false;
    bool wallpaper3dTutorial_pass = false;
    bool curtain3dTutorial_pass = false;

    static JsonUserTutorial CreateFromJSON(std::string_view text);
    FIELDS(wallpaperTutorial_pass, curtainTutorial_pass, furnitureTutorial_pass, mode3dTutorial_pass,
           furniture3dTutorial_pass, wallpaper3dTutorial_pass, curtain3dTutorial_pass)
};

/// A user's node "user_information".
struct JsonUserInformation {
    bool first_pass = false;  ///< has been through the first questionnaire
    std::string updated_date;
    bool renderNoti_isOn = true;      ///< wants to be told when a render order is done
    std::string language_key = "EN";  ///< "EN" or "TH"
    JsonUserTutorial jsonUserTutorial;

    static JsonUserInformation CreateFromJSON(std::string_view text);
    std::string ToString() const;
    FIELDS(first_pass, updated_date, renderNoti_isOn, language_key, jsonUserTutorial)
};
