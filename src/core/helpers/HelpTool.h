#pragma once
#include "core/Common.h"

namespace engine {
class AspectFitter;
class Element;
class Image;
class RenderTexture;
class Text;
class Texture;
struct Padding;
struct Phrase;
}  // namespace engine

class ZimbrelViewPanel;
struct AppDataKey;
struct JsonLayoutGroup;
struct JsonOSAParams;
struct JsonProceduralImage;
struct JsonRectOffset;
struct JsonRectTransform;
struct JsonSubCategory;
struct JsonTaskCollection;
struct JsonTextAsset;
struct JsonTextMeshPro;
struct JsonUI;
struct JsonUIComponent;

/// The one way in which every screen writes a date, a name, a key or a layout. The bodies are in core/helpers/,
/// those for layouts in ui/layout/.
class HelpTool {
public:
    // ---- Dates: wall-clock times without a zone ----

    static constexpr const char* storedDateForm = "yyyy-MM-dd HH:mm:ss";

    /// The present time as records store it.
    static std::string NowAsStored();
    /// In the Gregorian calendar, with English month names.
    static std::string ToDateFormatString(const engine::DateTime& dateTime, std::string_view pattern = storedDateForm);
    /// Reads the stored form, and dates with "/" or ":" in either calendar, whatever the pattern says.
    /// Throws std::invalid_argument: "Invalid date format: ...".
    static engine::DateTime ParseToDateFormat(std::string_view text, std::string_view pattern = storedDateForm);
    /// Drops an "AM" or "PM" that follows an hour of the 24-hour clock.
    static std::string FixInvalidTimeFormat(std::string_view text);
    /// "Jan 5, 2023 at 14:30 PM".
    static std::string ConvertTimeFormat(std::string_view text);

    // ---- Texts ----

    /// `weight` is "400", "500" or "600". Tags in the text stay: put what a user has typed through engine::Literal
    /// first.
    static std::string AddFontWeight(std::string_view text, std::string_view weight);
    static engine::Phrase AddFontWeight(const engine::Phrase& phrase, std::string_view weight);
    /// Removes all that stands between "<" and the next ">" of its line.
    static std::string RemoveFontWeight(std::string_view text);
    /// The heaviest that the text names.
    static std::string GetFontWeight(std::string_view text);
    /// Makes soft hyphens of their escapes. With `breakWord` one follows every character, so that a line may end
    /// anywhere.
    static std::string TitleTextToString(std::string_view text, bool breakWord);
    static std::string TextAssetToString(const Shared<engine::TextAsset>& asset, bool breakWord);
    /// Makes escapes of soft hyphens again.
    static std::string CopyText(std::string_view text);
    static std::string ReplaceNewLine(std::string_view text, std::string_view replacement);
    /// Makes line breaks of their escapes.
    static std::string ConvertNewLine(std::string_view text);
    static void CopyToClipboard(const std::string& text);
    static inline engine::Event<> copied;  ///< the popups tell the user so
    /// From now on the element shows the text of the user's language.
    static void SetFontManagementInfo(Ref<engine::Text> text, std::string_view english, std::string_view englishWeight,
                                      std::string_view thai, std::string_view thaiWeight);
    /// Copies the source over the target. Languages that only the target has stay.
    static void SetTextJson(JsonTextAsset& target, const JsonTextAsset& source);

    // ---- Names. A key without a name of its own is its name. ----

    static std::string PrintNameRoom(std::string_view room_key);
    static std::string PrintNameHouseType(std::string_view type_key);
    static std::string PrintNameFloor(std::string_view floor_key);
    /// "English", "Thai" or empty.
    static std::string PrintLanguage(std::string_view language_key);
    /// "floor" or "wall".
    static std::string PrintViewType(std::string_view view);
    /// Logs it too.
    static std::string PrintName(Ref<GameObject> object);
    /// A category's name as it stands in the address of the builder's product page.
    static std::string PrintCategoryWebLink(std::string_view category);

    // ---- Numbers ----

    /// What a product without a price is taken to cost, in baht.
    static float GetEstimatePrice(const JsonSubCategory& subCategory);
    /// How far the outdoors lie below a floor, which is "0", "1" or "floor1", "floor2".
    static float GetFloorHeight(std::string_view floor);
    static float ConvertBytesToMegabytes(std::int64_t bytes);
    /// For vectors the tolerance is that of the squared distance.
    static bool FuzzyEquals(float a, float b, float tolerance);
    static bool FuzzyEquals(Vector2 a, Vector2 b, float tolerance);
    static bool FuzzyEquals(Vector3 a, Vector3 b, float tolerance);
    static bool FuzzyEquals0(float value, float tolerance) { return FuzzyEquals(value, 0, tolerance); }
    static bool FuzzyEquals0(Vector2 value, float tolerance) { return FuzzyEquals(value, Vector2{}, tolerance); }
    static bool FuzzyEquals0(Vector3 value, float tolerance) { return FuzzyEquals(value, Vector3{}, tolerance); }
    /// Long enough to have a direction.
    static bool IsValidViewingVector(Vector3 vector);
    /// The length of its decimal text, with the sign.
    static int Digits_IfChain(int number);

    // ---- Keys and paths. Nothing is checked or escaped here. ----

    /// One that no device has ever given before.
    static std::string NewKey();
    /// Names a room among the user's cards: brand-project-house-setting-side-room.
    static std::string GetCardKey(const AppDataKey& key);
    /// The folder of the pictures of a room's saved designs, in object storage and on the device. It has no blanks.
    static std::string GetSaveRefKey(const AppDataKey& key);
    // The database paths of a room's designs: the continue copy, the saved design, and the default one for everybody.
    static std::string GetRecontinueKey(const AppDataKey& key, std::string_view applicationType);
    static std::string GetSavedKey(const AppDataKey& key, std::string_view applicationType);
    static std::string GetDefaultKey(const AppDataKey& key, std::string_view applicationType);
    /// The database path of the card with a room's saved designs.
    static std::string GetSaveAsKey(const AppDataKey& key, std::string_view applicationType);
    /// The card that a file below GetSaveRefKey belongs to. Throws for a key of another form.
    static std::string DicManifestKeyToCardKey(std::string_view fileKey);
    /// A render result has a small picture (LQ), a large one (HQ) and that with a watermark (SQ).
    static std::string ConvertLQToAssetKeyHQ(std::string_view fileKey);
    static std::string ConvertHQToAssetKeyLQ(std::string_view fileKey);
    static std::string ConvertHQToAssetKeySQ(std::string_view fileKey);
    /// A surface's group: "wall", "floor", "ceilanddeadarea" or "other".
    static std::string CheckTypeMesh(std::string_view object_key);
    /// A group's letter in the names of materials: "w", "f", "c" or empty.
    static std::string CheckTypeKey(std::string_view object_type);

    /// A copy with the entries of one view only. It is for showing: written back, it would lose the others.
    static Shared<JsonTaskCollection> GetCollectionByViewKey(const JsonTaskCollection& collection,
                                                             std::string_view view_key);

    // ---- Layout records (core/records/LayoutRecords.h). What an element lacks is passed over. ----

    static JsonRectTransform GetJsonRectTransform(engine::Element& element);
    static JsonTextMeshPro GetJsonTextMeshPro(const engine::Text& text);
    static JsonUIComponent GetJsonUIComponent(engine::Element& element);
    static JsonProceduralImage GetJsonProceduralImage(engine::Element& element);
    static JsonLayoutGroup GetJsonLayoutGroup(engine::Element& element);
    static JsonOSAParams GetJsonOSAParams(engine::Element& element);

    static void SetJsonRectTransform(engine::Element& element, const JsonRectTransform& json);
    static void SetJsonTextMeshPro(engine::Text& text, const JsonTextMeshPro& json);
    static void SetJsonUIComponent(engine::Element& element, const JsonUIComponent& json);
    static void SetJsonProceduralImage(engine::Element& element, const JsonProceduralImage& json);
    static void SetJsonLayoutGroup(engine::Element& element, const JsonLayoutGroup& json);
    static void SetJsonOSAParams(engine::Element& element, const JsonOSAParams& json);
    static void SetJsonRectOffset(engine::Padding& padding, const JsonRectOffset& json);

    /// Equal when written with two decimals.
    static bool IsVectorEquals(Vector2 a, Vector2 b);
    static bool IsVectorEquals(Vector3 a, Vector3 b);
    static bool IsRectOffsetEquals(const JsonRectOffset& a, const JsonRectOffset& b);

    /// Gives the elements of a list's cell the layouts that begin at these places in the view's record.
    static void ApplyCellPrefab(Ref<GameObject> cell, const JsonUI& jsonUI, Ref<ZimbrelViewPanel> panel,
                                int runner_rect, int runner_text);

    // ---- Elements and objects ----

    /// Half a second later, makes a recycling list lay itself out again.
    static void RefreshOSA(Ref<GameObject> list);
    static Shared<engine::Texture> ToTexture2D(const Shared<engine::RenderTexture>& renderTexture);
    /// Gives the fitter the shape of the image's sprite.
    static void UpdateAspectRatio(Ref<engine::Image> image, Ref<engine::AspectFitter> fitter);
    /// The screen's size, in layout units.
    static Vector2 GetMainGameViewSize();
    /// Destroys its children.
    static void ClearContent(Ref<GameObject> content);
    /// Gives `object` the local position, rotation and scale of `other`.
    static void ApplyTo(Ref<GameObject> object, Ref<GameObject> other);
    static void Reset(Ref<GameObject> object);
};
