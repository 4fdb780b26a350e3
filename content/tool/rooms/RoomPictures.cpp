/*
 * Describes the photographs of furnished rooms and adds them to the build as packs and files. An
 * Album turns a room, style and camera into a KeptPicture, which holds a name, a recipe and a
 * lambda that takes the photograph; the Add functions only pass these on under the names of
 * settings, styles, inspirations, slides and the promotion. DraftsOf goes past the Album and
 * photographs at once.
 */
#include "content/tool/rooms/RoomPictures.h"

#include "content/tool/Steps.h"
#include "content/tool/catalogue/Workshop.h"
#include "content/tool/rooms/Furnishing.h"
#include "content/tool/rooms/SampleHouses.h"
#include "core/records/PageAssets.h"
#include "engine/assets/PackWriter.h"
#include "engine/net/Services.h"
#include "engine/pictures/Texture.h"

namespace content {

using namespace engine;

namespace {

constexpr int version = 6;  ///< raise it when the renderer's light has changed
constexpr Vector2 pictureSize{1600, 1000}, draftSize{640, 360};
constexpr int quality = 82, panoramaWidth = 3072;

// Reads the catalogue and the houses once for all pictures of a run. It keeps only a reference to
// the Build, which must outlive it and each lambda that it hands out.
class Album {
public:
    explicit Album(const Build& build)
        : build(build), workshop(MakeShared<Workshop>(build.Source("catalogue"))), houses(build.Source("")) {}

    /// `shown` names the "room", and the "house" unless that is the first.
    KeptPicture PictureOf(const Entry& shown, const std::string& style, int camera) {
        // Without a "house" the first of the tables is taken. An unknown room, style or camera
        // that ends in invalid_argument is reported at the entry that asked for it.
        try {
            const std::string house = shown.Text("house", (*houses.tables.dicJsonHouse.begin()).key);
            return PictureOf(houses.RoomOf(house, shown["room"].Text(), style), camera);
        } catch (const std::invalid_argument& error) {
            shown.Fail(error.what());
        }
    }
    /// It names the "style" too.
    KeptPicture PictureOf(const Entry& shown, const Entry& camera) {
        return PictureOf(shown, shown["style"].Text(), int(camera.Number()));
    }
    // The name is also the key in `known`, so the room's name must differ wherever its plan or
    // design does. Describe throws before anything is stored, so a wrong camera leaves no entry
    // behind.
    KeptPicture PictureOf(const StyledRoom& room, int camera) {
        const std::string name = fmt::format("rooms/{}-{}.jpg", room.name, camera);
        if (!known.contains(name)) known.emplace(name, Describe(name, room, camera));
        return known.at(name);
    }

    // Unlike PictureOf this keeps nothing in `known`: each call describes the panorama anew.
    KeptPicture PanoramaOf(const StyledRoom& room) const {
        const Design design = room.plan.designs[room.design];
        // The lambda may run when the Album is gone. So it copies plan and design, shares the
        // workshop, and refers to the Build itself rather than to the Album's member.
        return {fmt::format("around/{}.jpg", room.name),
                RecipeOf(room.plan, design, *workshop, build.Source("")).With(version).With(panoramaWidth),
                [plan = room.plan, design, &build = build, workshop = workshop] {
                    return PhotographAllRound(plan, design, *workshop, build, panoramaWidth).ToJpeg(quality);
                }};
    }

    const Build& build;
    const Shared<Workshop> workshop;
    const SampleHouses houses;

private:
    KeptPicture Describe(const std::string& name, const StyledRoom& room, int camera) const {
        const RoomPlan& plan = room.plan;
        // Cameras count from 1, as in the pictures' names: camera 1 is plan.cameras[0].
        if (camera < 1 || camera > int(plan.cameras.size()))
            throw std::invalid_argument(fmt::format("{} has no camera {}", room.file, camera));
        const Design design = plan.designs[room.design];
        // The recipe is not given pictureSize or quality, so a change to either needs a higher
        // `version`. The camera is in it, as one plan serves several pictures.
        return {name, RecipeOf(plan, design, *workshop, build.Source("")).With(version).With(camera),
                [plan, design, camera, &build = build, workshop = workshop] {
                    return Photograph(plan, design, {plan.cameras[camera - 1]}, *workshop, build, pictureSize)
                        .front()
                        .ToJpeg(quality);
                }};
    }

    std::map<std::string, KeptPicture> known;  ///< many houses show the same rooms
};

/// Every room of every house as each setting furnishes it.
void AddSettingPictures(Build& build, Album& album) {
    const JsonControlProject& tables = album.houses.tables;
    for (const auto& [sku, house] : tables.dicJsonHouse)
        for (const RoomOfHouse& room : RoomsOf(album.houses.EntryOf(sku))) {
            const JsonRoom& record = tables.dicJsonRoom[JsonControlProject::RoomKey(sku, room.key)];
            // One index serves both houseSettings and the record's roomStyles, so the two lists
            // must have the same order and roomStyles must be no shorter.
            for (int index = 0; index < house.houseSettings.Count(); ++index) {
                const std::string setting = Replace(house.houseSettings[index].name, " ", "");
                const StyledRoom styled = album.houses.RoomOf(sku, room.key, record.roomStyles[index].roomStyleSku);
                // A setting "Warm Oak" becomes "warmoak" here. The whole pack name is in lower
                // case, while in the panorama's path below only the setting is: sku and room key
                // keep their case there.
                AddPicturePack(build, Lower(fmt::format("house/{}/roomstyle/{}/{}", sku, setting, room.key)),
                               album.PictureOf(styled, 1));
                // Each setting gets its picture, but a panorama is added only for a room that the
                // setting lists itself.
                if (!house.houseSettings[index].dicRoomStyle.ContainsKey(room.key)) continue;
                // Where the style screen's 360° button looks for it.
                const KeptPicture around = album.PanoramaOf(styled);
                build.AddFile(fmt::format("seed/{}/images/Beta/360App/{}/{}/{}.jpeg", ServiceSettings().panorama_bucket,
                                          sku, Lower(setting), room.key),
                              around.recipe, [&build, around] { return around.File(build); });
            }
        }
}

void AddPromotion(Build& build, Album& album) {
    std::vector<KeptPicture> pictures;
    // Takes in the recipe of each picture in turn, so that the promotion's own recipe follows a
    // change in any of them.
    Recipe recipe("promotion", 1);
    for (const Entry& shown : album.houses.source["best"].Items())
        recipe = recipe.With(pictures.emplace_back(album.PictureOf(shown, shown["camera"])).recipe);
    // The pictures are copied into the lambda, since the vector ends with this function. Their
    // files are asked for only when the pack is written.
    build.AddPack("promote/slide", recipe, [&build, pictures] {
        const auto promotion = MakeShared<PromoteSO>();
        for (const KeptPicture& picture : pictures) promotion->images.push_back(Sprite::FromFile(picture.File(build)));
        return WritePack({promotion});
    });
}

}  // namespace

// One Album serves all the groups, so a room that several of them show with the same camera is
// described once.
void AddRoomPictures(Build& build) {
    Album album(build);
    AddSettingPictures(build, album);
    for (const auto& [sku, style] : album.houses.source["styles"].Pairs())
        if (style.Has("room")) AddPicturePack(build, "roomstyle/image/" + Lower(sku), album.PictureOf(style, sku, 1));
    // Pages count from 1 within each inspiration: the first camera of "Abc" gives
    // "inspiration/image/abc/abc-1".
    for (const auto& [sku, inspiration] : album.houses.source.Pairs("inspirations"))
        for (int page = 0; const Entry& camera : inspiration["cameras"].Items())
            AddPicturePack(build, fmt::format("inspiration/image/{0}/{0}-{1}", Lower(sku), ++page),
                           album.PictureOf(inspiration, camera));
    for (const auto& [slide, shown] : album.houses.source.Pairs("slides"))
        AddSlidePack(build, slide, album.PictureOf(shown, shown["camera"]));
    AddPromotion(build, album);
}

// The numbers follow the order of "best", so moving an entry there renames the copies.
void CopyBestRoomPictures(const Build& build, const Path& docs) {
    Album album(build);
    for (int number = 0; const Entry& shown : album.houses.source["best"].Items())
        files::Write(docs / fmt::format("room-{}.jpg", ++number), album.PictureOf(shown, shown["camera"]).File(build));
}

// Three designs and four cameras make a sheet of 2560 by 1080. Photograph takes all cameras of a
// design in one call, and the column counts its pictures in the order in which they come back.
Picture DraftsOf(const Build& build, const std::string& room) {
    Workshop workshop(build.Source("catalogue"));
    const RoomPlan plan = RoomPlan::Read(build.Source(""), room);
    const int width = int(draftSize.x), height = int(draftSize.y);
    Picture sheet(width * int(plan.cameras.size()), height * int(plan.designs.Count()));
    for (int row = 0; const auto& [name, design] : plan.designs) {
        for (int column = 0;
             const Picture& draft : Photograph(plan, design, plan.cameras, workshop, build, draftSize, Effort::Good))
            sheet.Paste(draft, width * column++, height * row);
        ++row;
    }
    return sheet;
}

}  // namespace content
