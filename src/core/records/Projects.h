/// The builder's side of the catalogue: brand projects, projects, houses, rooms, styles, inspirations and map zones.
/// A record holds full copies of those above it: a room its house, a house its project.
/// Where a text in Thai is empty, the English one stands for both (core/helpers/CatalogueNames.h).
#pragma once
#include "core/records/Dictionaries.h"
#include "core/records/Places.h"

struct JsonStatus {
    int statusId = 0;
    std::string statusTH, statusEN;
    FIELDS(statusId, statusTH, statusEN)
};

/// A brand. Its English name is shown, and stands in the keys of the product indexes.
struct JsonVendor {
    int vendorId = 0;
    std::string vendorNameTH, vendorNameEN;
    FIELDS(vendorId, vendorNameTH, vendorNameEN)
};

/// Stands where the catalogue has a key that never holds anything.
struct NoFields {
    void ListFields(auto&) const {}
};
using JsonArea = NoFields;
using JsonDistrict = NoFields;
using JsonProvince = NoFields;

struct JsonBrandProjectPhoto {
    int brandProjectPhotoId = 0;
    std::string brandProjectPhotoNameTH, brandProjectPhotoNameEN, brandProjectPhotoPath, brandProjectPhotoUrl;
    bool isExternalLink = false;
    std::string pathLoad, pathSave, bundleHash;
    FIELDS(brandProjectPhotoId, brandProjectPhotoNameTH, brandProjectPhotoNameEN, brandProjectPhotoPath,
           brandProjectPhotoUrl, isExternalLink, pathLoad, pathSave, bundleHash)
};

struct JsonBrandProject {
    int brandProjectId = 0;
    std::string brandProjectNameTH, brandProjectNameEN, brandProjectSku, brandProjectConcept, brandProjectConceptTH;
    List<JsonBrandProjectPhoto> brandProjectPhotos;
    JsonVendor vendor;
    JsonStatus masterStatus;
    std::string updatedDate, pathLoad, pathSave;

    static JsonBrandProject CreateFromJSON(std::string_view text);
    FIELDS(brandProjectId, brandProjectNameTH, brandProjectNameEN, brandProjectSku, brandProjectConcept,
           brandProjectPhotos, vendor, masterStatus, updatedDate, pathLoad, pathSave, brandProjectConceptTH)
};
using DictionaryOfStringAndJsonBrandProject = SerializableDictionary<std::string, JsonBrandProject>;

struct JsonProjectPhoto {
    int projectPhotoId = 0;
    std::string projectPhotoNameTH, projectPhotoNameEN, projectPhotoPath, projectPhotoUrl;
    bool isExternalLink = false;
    std::string pathLoad, pathSave, bundleHash;
    FIELDS(projectPhotoId, projectPhotoNameTH, projectPhotoNameEN, projectPhotoPath, projectPhotoUrl, isExternalLink,
           pathLoad, pathSave, bundleHash)
};

struct JsonProject {
    int projectId = 0;
    std::string projectNameTH, projectNameEN, projectSku;
    std::string projectPlaceID;  ///< asks the place-details service
    std::string projectConcept, projectConceptTH, projectActiveStatus, project3DStatus;
    std::string projectLineUrl;  ///< offered only when it is a secure web address
    List<JsonProjectPhoto> projectPhotos;
    JsonArea masterArea;
    JsonDistrict masterDistrict;
    JsonProvince masterProvince;
    JsonVendor vendor;
    JsonBrandProject masterBrandProject;
    JsonStatus masterStatus;
    DictionaryOfStringAndString dicBrandProject;
    std::string updatedDate, pathLoad, pathSave;

    static JsonProject CreateFromJSON(std::string_view text);
    FIELDS(projectId, projectNameTH, projectNameEN, projectSku, projectPlaceID, projectConcept, projectActiveStatus,
           project3DStatus, projectLineUrl, projectPhotos, masterArea, masterDistrict, masterProvince, vendor,
           masterBrandProject, masterStatus, dicBrandProject, updatedDate, pathLoad, pathSave, projectConceptTH)
};
using DictionaryOfStringAndJsonProject = SerializableDictionary<std::string, JsonProject>;

struct JsonRoomStyle {
    int roomStyleId = 0;
    std::string roomStyleSku, roomStyleNameTH, roomStyleNameEN;
    std::string roomStyleLink;  ///< the variant of the room's scene: becomes AppDataKey::roomLink_key
    std::string roomDetail, roomDetailTH;
    JsonStatus masterStatus;
    std::string updatedDate;

    static JsonRoomStyle CreateFromJSON(std::string_view text);
    std::string ToString() const;
    FIELDS(roomStyleId, roomStyleSku, roomStyleNameTH, roomStyleNameEN, roomStyleLink, roomDetail, masterStatus,
           updatedDate, roomDetailTH)
};
using DictionaryOfStringAndJsonRoomStyle = SerializableDictionary<std::string, JsonRoomStyle>;

/// One way in which a house is decorated.
struct JsonHouseSetting {
    std::string name;                                 ///< in lower case it becomes AppDataKey::houseSetting_key
    std::string nameTH;                               ///< only shown
    int amount_image = 0;                             ///< how many style pictures it has
    DictionaryOfStringAndJsonRoomStyle dicRoomStyle;  ///< by SKU
    FIELDS(name, amount_image, dicRoomStyle, nameTH)
};

struct JsonHousePhoto {
    int housePhotoId = 0;
    std::string housePhotoNameTH, housePhotoNameEN, housePhotoPath, housePhotoUrl;
    bool isExternalLink = false;
    std::string pathLoad, pathSave, bundleHash;
    FIELDS(housePhotoId, housePhotoNameTH, housePhotoNameEN, housePhotoPath, housePhotoUrl, isExternalLink, pathLoad,
           pathSave, bundleHash)
};

struct JsonHouse {
    int houseId = 0;
    std::string houseNameTH, houseNameEN, houseSku, houseDetail;
    int houseRoom = 0;  ///< bedrooms
    int houseBathroom = 0, houseParking = 0;
    float houseSpace = 0;  ///< square metres
    float housePrice = 0;
    std::string houseType, housePoint;
    std::string housePlan;   ///< "R": the plan is drawn for the right side, and shown mirrored for "L"
    std::string houseScene;  ///< "R": the scenes are built for the right side, so the chosen side is swapped
    std::string assetBundleUI, assetBundlePlan;
    List<JsonHousePhoto> housePhotos;
    List<JsonHouseSetting> houseSettings;
    JsonVendor vendor;
    JsonBrandProject masterBrandProject;
    JsonProject masterProject;
    JsonStatus masterStatus;
    DictionaryOfStringAndString dicProject;
    std::string updatedDate, pathUiLoad, pathUiSave, pathPlanLoad, pathPlanSave, bundleUiHash, bundlePlanHash;

    static JsonHouse CreateFromJSON(std::string_view text);
    FIELDS(houseId, houseNameTH, houseNameEN, houseSku, houseDetail, houseRoom, houseBathroom, houseParking, houseSpace,
           housePrice, houseType, housePoint, housePlan, houseScene, assetBundleUI, assetBundlePlan, housePhotos,
           houseSettings, vendor, masterBrandProject, masterProject, masterStatus, dicProject, updatedDate, pathUiLoad,
           pathUiSave, pathPlanLoad, pathPlanSave, bundleUiHash, bundlePlanHash)
};
using DictionaryOfStringAndJsonHouse = SerializableDictionary<std::string, JsonHouse>;

struct JsonRoomSize {
    float roomSizeLength = 0, roomSizeWidth = 0, roomSizeHeight = 0;
    FIELDS(roomSizeLength, roomSizeWidth, roomSizeHeight)
};

struct JsonRoomPhoto {
    int roomPhotoId = 0;
    std::string roomPhotoNameTH, roomPhotoNameEN, roomPhotoPath, roomPhotoUrl;
    bool isExternalLink = false;
    std::string pathLoad, pathSave;
    FIELDS(roomPhotoId, roomPhotoNameTH, roomPhotoNameEN, roomPhotoPath, roomPhotoUrl, isExternalLink, pathLoad,
           pathSave)
};

struct JsonRoom {
    int roomId = 0;
    std::string roomNameTH, roomNameEN, roomFloor, roomDetail;
    List<std::string> houseLink;  ///< for each of the house's settings, the house whose room scenes serve it
    JsonRoomSize roomSize;
    std::string assetBundleUI, assetBundlePlan;
    List<JsonRoomPhoto> roomPhotos;
    List<JsonRoomStyle> roomStyles;
    JsonVendor vendor;
    JsonBrandProject masterBrandProject;
    JsonProject masterProject;
    JsonHouse masterHouse;
    JsonStatus masterStatus;
    std::string updatedDate, pathLoad, pathSave, bundleHash;

    static JsonRoom CreateFromJSON(std::string_view text);
    FIELDS(roomId, roomNameTH, roomNameEN, roomFloor, roomDetail, houseLink, roomSize, assetBundleUI, assetBundlePlan,
           roomPhotos, roomStyles, vendor, masterBrandProject, masterProject, masterHouse, masterStatus, updatedDate,
           pathLoad, pathSave, bundleHash)
};
using DictionaryOfStringAndJsonRoom = SerializableDictionary<std::string, JsonRoom>;

/// A ready-made room design, shown as pictures.
struct JsonInspiration {
    int inspirationId = 0;
    std::string inspirationSku;
    int amountImage = 0;
    JsonRoom masterRoom;
    std::string isReadyDesign;  ///< "Yes" when the design itself can be opened
    JsonVendor vendor;
    JsonStatus masterStatus;

    /// The asset keys of its pictures: one at least.
    List<std::string> ImageKeys() const;
    static JsonInspiration CreateFromJSON(std::string_view text);
    FIELDS(inspirationId, inspirationSku, amountImage, masterRoom, isReadyDesign, vendor, masterStatus)
};
using DictionaryOfStringAndJsonInspiration = SerializableDictionary<std::string, JsonInspiration>;

/// A part of the project map, with its zoom and centre for each device class.
struct JsonZone {
    int zoneId = 0;
    std::string zoneSku, zoneName, zoneNameTH;
    float zoneZoom_phone = 0;
    JsonPlaceResultGeometryLocation location_phone;
    float zoneZoom_tablet = 0;
    JsonPlaceResultGeometryLocation location_tablet;
    JsonVendor vendor;
    JsonStatus masterStatus;

    static JsonZone CreateFromJSON(std::string_view text);
    FIELDS(zoneId, zoneSku, zoneName, zoneZoom_phone, location_phone, zoneZoom_tablet, location_tablet, vendor,
           masterStatus, zoneNameTH)
};
using DictionaryOfStringAndJsonZone = SerializableDictionary<std::string, JsonZone>;
