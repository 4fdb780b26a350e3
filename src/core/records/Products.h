/// A product of the catalogue, with its variants. Prices are baht.
#pragma once
#include "core/records/Projects.h"

struct JsonProductPhoto {
    int photoId = 0;
    int photoAmount = 0;  ///< in a variant's first photo: how many pictures the product has
    std::string photoNameTH, photoNameEN, photoPath, photoUrl;
    bool isExternalLink = false;
    std::string pathLoad, pathSave, bundleHash;
    FIELDS(photoId, photoAmount, photoNameTH, photoNameEN, photoPath, photoUrl, isExternalLink, pathLoad, pathSave,
           bundleHash)
};

struct JsonMaterial {
    int productDetailMaterialsId = 0, materialId = 0;
    std::string materialNameTH, materialNameEN;
    FIELDS(productDetailMaterialsId, materialId, materialNameTH, materialNameEN)
};

struct JsonStyle {
    int productDetailStyleId = 0, styleId = 0;
    std::string styleNameTH, styleNameEN;
    FIELDS(productDetailStyleId, styleId, styleNameTH, styleNameEN)
};

struct JsonMasterColor {
    int colorId = 0;
    std::string colorNameTH, colorNameEN;
    FIELDS(colorId, colorNameTH, colorNameEN)
};

/// The widest division of the catalogue: "Furniture-Ceiling", "Material-Wallpaper", ...
struct JsonMasterView {
    int viewId = 0;
    std::string viewNameTH, viewNameEN;
    FIELDS(viewId, viewNameTH, viewNameEN)
};

struct JsonMasterCategory {
    int categoryId = 0;
    std::string categoryNameTH, categoryNameEN;
    int subCategoryId = 0;
    std::string subCategoryNameTH;
    std::string subCategoryNameEN;  ///< a key of JsonControlProduct::dicSubCategory
    int subCategory_sub = 0;
    FIELDS(categoryId, categoryNameTH, categoryNameEN, subCategoryId, subCategoryNameTH, subCategoryNameEN,
           subCategory_sub)
};

struct JsonProductSize {
    int sizeId = 0;
    std::string sizeNameTH, sizeNameEN, sizeText, sizeTextTH;
    float sizeWidth = 0, sizeHeight = 0, sizeLength = 0;  ///< millimetres; the length is from front to back
    FIELDS(sizeId, sizeNameTH, sizeNameEN, sizeText, sizeWidth, sizeHeight, sizeLength, sizeTextTH)
};

struct JsonSubCategory {
    int subCategoryId = 0;
    std::string viewName, categoryName, subCategoryName;
    float estimatePrice = 0;
    bool showEstimate = false;  ///< the estimate stands in for products without a price
    int piority = 0;

    static JsonSubCategory CreateFromJSON(std::string_view text);
    FIELDS(subCategoryId, viewName, categoryName, subCategoryName, estimatePrice, showEstimate, piority)
};
using DictionaryOfStringAndJsonSubCategory = SerializableDictionary<std::string, JsonSubCategory>;

/// One variant of a product.
struct JsonProductDetail {
    std::string productDetailId, productNameTH, productNameEN;
    std::string productSkuOriginal;  ///< names the model and picture packs; the first variant's is the product's key
    std::string productSkuZimbrel;   ///< our own SKU: `zimbrel_sku` in designs and price lines
    std::string productDetailTH, productDetailEN;
    float productPrice = 0;
    List<JsonProductPhoto> productDetailPhotos;
    List<JsonMaterial> productDetailMaterials;
    List<JsonStyle> productDetailStyles;
    JsonMasterColor masterColor;
    JsonStatus masterStatus;
    std::string updateDate;

    static JsonProductDetail CreateFromJSON(std::string_view text);
    FIELDS(productDetailId, productNameTH, productNameEN, productSkuOriginal, productSkuZimbrel, productDetailTH,
           productDetailEN, productPrice, productDetailPhotos, productDetailMaterials, productDetailStyles, masterColor,
           masterStatus, updateDate)
};

struct JsonProduct {
    int productId = 0;
    std::string productNameTH, productNameEN, productSku, productDescriptionTH, productDescriptionEN;
    float productPrice = 0;  ///< 0: it has none, and its sub-category's estimate stands in
    std::string productDiscountPercent, productDiscountNumber, assetBundleUI, assetBundlePlan;
    List<JsonProductPhoto> productPhotos;
    List<JsonProductDetail> productDetails;  ///< the first is the one shown, placed and priced
    JsonVendor vendor;
    JsonMasterView view;
    JsonMasterCategory category;
    JsonProductSize masterSize;
    List<JsonProject> projects;  ///< with houses and rooms: where it is offered
    List<JsonHouse> houses;
    List<JsonRoom> rooms;
    JsonStatus masterStatus;
    std::string updatedDate, pathLoad, pathSave, bundleHash;

    /// The asset keys of its pictures: one at least.
    List<std::string> ImageKeys() const;
    static JsonProduct CreateFromJSON(std::string_view text);
    FIELDS(productId, productNameTH, productNameEN, productSku, productDescriptionTH, productDescriptionEN,
           productPrice, productDiscountPercent, productDiscountNumber, assetBundleUI, assetBundlePlan, productPhotos,
           productDetails, vendor, view, category, masterSize, projects, houses, rooms, masterStatus, updatedDate,
           pathLoad, pathSave, bundleHash)
};
using DictionaryOfStringAndJsonProduct = SerializableDictionary<std::string, JsonProduct>;
