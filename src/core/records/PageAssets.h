/// What packs hold for the pages around the room: slides, tutorials, the side menu's texts, the map.
#pragma once
#include "core/records/Dictionaries.h"
#include "core/records/Places.h"

/// One text element's content in every language. The dictionaries' keys are "EN" and "TH".
struct JsonTextAsset {
    DictionaryOfStringAndTextAsset dicTextAsset;  ///< shown when useTextAsset is set
    DictionaryOfStringAndString dicTextValue;
    DictionaryOfStringAndString dicFontWeight;
    std::string text_name;
    std::optional<std::string> text_type;  ///< "code" or empty: not translated. Any other is, and so is none
    std::string text_key;
    bool useTextAsset = false;
    FIELDS(dicTextAsset, dicTextValue, dicFontWeight, text_name, text_type, text_key, useTextAsset)
};
using DictionaryOfStringAndJsonTextAsset = SerializableDictionary<std::string, JsonTextAsset>;

/// The pack "promote/slide".
class PromoteSO : public engine::Asset {
public:
    List<Shared<engine::Sprite>> images;
    MORE_FIELDS(engine::Asset, images)
};

/// One slide for newcomers.
struct JsonSuggest {
    std::string suggest_key;
    JsonTextAsset title_textAsset, detail_textAsset;
    FIELDS(suggest_key, title_textAsset, detail_textAsset)
};

/// The pack "suggest/slide".
class SuggestSO : public engine::Asset {
public:
    List<JsonSuggest> suggests;
    MORE_FIELDS(engine::Asset, suggests)
};

struct JsonTutorialDic {
    DictionaryOfStringAndString dicString;
    FIELDS(dicString)
};
using DictionaryOfStringAndJsonTutorialDic = SerializableDictionary<std::string, JsonTutorialDic>;

/// The pack "tutorial/dictionary": the texts of the guided tours, by panel.
class TutorialDicSO : public engine::Asset {
public:
    /// The key under which the Thai form of a text lies, beside the English one.
    static std::string InThai(const std::string& key) { return key + "_th"; }

    DictionaryOfStringAndJsonTutorialDic dicJsonTutorialDic;
    MORE_FIELDS(engine::Asset, dicJsonTutorialDic)
};

/// The pack "tutorial/function": a picture for each page.
class TutorialSO : public engine::Asset {
public:
    List<Shared<engine::Sprite>> tutorial_images;
    MORE_FIELDS(engine::Asset, tutorial_images)
};

struct JsonAboutUs {
    std::string aboutus_text_en, address_text_en, aboutus_text_th, address_text_th;
    float lat = 0, lng = 0;  ///< of the office
    std::string placeId, email;
    FIELDS(aboutus_text_en, address_text_en, aboutus_text_th, address_text_th, lat, lng, placeId, email)
};

struct JsonPrivacyInfo {
    std::string title_text_en, title_text_th;
    Shared<engine::TextAsset> detail_asset_en, detail_asset_th;
    FIELDS(title_text_en, title_text_th, detail_asset_en, detail_asset_th)
};

struct JsonPrivacy {
    Shared<engine::TextAsset> privacy_asset_en, privacy_asset_th;
    List<JsonPrivacyInfo> jsonPrivacyInfos;
    Shared<engine::TextAsset> term_asset_en, term_asset_th;
    List<JsonPrivacyInfo> jsonTermInfos;
    std::string lastUpdate_text, lastUpdate_text_th;
    FIELDS(privacy_asset_en, privacy_asset_th, jsonPrivacyInfos, term_asset_en, term_asset_th, jsonTermInfos,
           lastUpdate_text, lastUpdate_text_th)
};

struct JsonHelpInfo {
    std::string question_text_en, question_text_th;
    Shared<engine::TextAsset> answer_asset_en, answer_asset_th;
    FIELDS(question_text_en, question_text_th, answer_asset_en, answer_asset_th)
};

struct JsonHelp {
    List<JsonHelpInfo> jsonHelpInfos;
    FIELDS(jsonHelpInfos)
};

struct JsonTutorialInfio {
    Shared<engine::Sprite> tutorial_icon;
    std::string tutorial_title;
    List<Shared<engine::Sprite>> tutorials_image;  ///< its pages
    // These are in Thai. Where there is none, the others stand for both languages.
    std::string tutorial_title_th;
    List<Shared<engine::Sprite>> tutorials_image_th;
    FIELDS(tutorial_icon, tutorial_title, tutorials_image, tutorial_title_th, tutorials_image_th)
};

struct JsonTutorial {
    List<JsonTutorialInfio> jsonTutorialInfios;
    FIELDS(jsonTutorialInfios)
};

/// The pages of the side menu.
struct JsonHamburgerMenu {
    JsonAboutUs jsonAboutUs;
    JsonPrivacy jsonPrivacy;
    JsonHelp jsonHelp;
    JsonTutorial jsonTutorial;
    FIELDS(jsonAboutUs, jsonPrivacy, jsonHelp, jsonTutorial)
};

/// The pack "text/hamburgermenu".
class HamburgerMenuSO : public engine::Asset {
public:
    JsonHamburgerMenu jsonHamburgerMenu;
    MORE_FIELDS(engine::Asset, jsonHamburgerMenu)
};

/// The pack "map/mapso".
class MapSO : public engine::Asset {
public:
    std::string updateDate;
    DictionaryOfStringAndJsonPlaceDetails dicJsonPlaceDetails;  ///< by project
    MORE_FIELDS(engine::Asset, updateDate, dicJsonPlaceDetails)
};

struct JsonProjectDetail {
    Shared<engine::TextAsset> information_asset, residentail_asset, price_asset, highlight_asset;
    // These are in Thai. Where there is none, the others stand for both languages.
    Shared<engine::TextAsset> information_asset_th, residentail_asset_th, price_asset_th, highlight_asset_th;
    FIELDS(information_asset, residentail_asset, price_asset, highlight_asset, information_asset_th,
           residentail_asset_th, price_asset_th, highlight_asset_th)
};

/// The pack "project/SKU/detail/SKU".
class ProjectDetailSO : public engine::Asset {
public:
    JsonProjectDetail jsonProjectDetail;
    MORE_FIELDS(engine::Asset, jsonProjectDetail)
};
