#include "content/tool/rooms/RoomPictures.h"

#include "content/tool/Steps.h"
#include "content/tool/catalogue/ProjectTables.h"
#include "content/tool/catalogue/Workshop.h"
#include "content/tool/rooms/Furnishing.h"
#include "core/records/PageAssets.h"
#include "engine/assets/PackWriter.h"
#include "engine/pictures/Texture.h"

namespace content {

using namespace engine;

namespace {

constexpr int version = 1;  ///< raise it when the renderer's light has changed
constexpr Vector2 pictureSize{1600, 1000}, draftSize{640, 400};
constexpr int quality = 82;

std::string FileNameOf(const std::string& room, const std::string& design, int camera) {
    return fmt::format("{}-{}-{}.jpg", room, Replace(Lower(design), " ", "-"), camera);
}

class Album {
public:
    explicit Album(const Build& build)
        : build(build),
          workshop(MakeShared<Workshop>(build.Source("catalogue"))),
          houses(Entry::Load(build.Source("catalogue/houses.yaml"))) {}

    /// From "room", "style" and a camera's number.
    KeptPicture PictureOf(const Entry& shown, const Entry& camera) {
        try {
            return PictureOf(shown["room"].Text(), houses["styles"][shown["style"].Text()]["en"].Text(),
                             int(camera.Number()));
        } catch (const std::invalid_argument& error) {
            shown.Fail(error.what());
        }
    }
    KeptPicture PictureOf(const std::string& room, const std::string& design, int camera) {
        const std::string name = FileNameOf(room, design, camera);
        if (!known.contains(name)) known.emplace(name, PictureOfRoom(build, workshop, room, design, camera));
        return known.at(name);
    }

    const Build& build;
    const Shared<Workshop> workshop;
    const Entry houses;

private:
    std::map<std::string, KeptPicture> known;  ///< many houses show the same rooms
};

/// Every room of every house as each setting furnishes it.
void AddSettingPictures(Build& build, Album& album) {
    for (const auto& [sku, house] : MakeProjectTables(album.houses).dicJsonHouse)
        for (const JsonHouseSetting& setting : house.houseSettings) {
            const std::string folder =
                Lower(fmt::format("house/{}/roomstyle/{}/", sku, Replace(setting.name, " ", "")));
            for (const auto& [room, entry] : album.houses["rooms"].Pairs()) {
                const JsonRoomStyle* style = setting.dicRoomStyle.Find(room);
                const std::string design =
                    style ? style->roomStyleNameEN : (*RoomPlan::Read(build.Source(""), room).designs.begin()).key;
                AddPicturePack(build, folder + room, album.PictureOf(room, design, 1));
            }
        }
}

void AddPromotion(Build& build, Album& album) {
    std::vector<KeptPicture> pictures;
    Recipe recipe("promotion", 1);
    for (const Entry& shown : album.houses["best"].Items())
        recipe = recipe.With(pictures.emplace_back(album.PictureOf(shown, shown["camera"])).recipe);
    build.AddPack("promote/slide", recipe, [&build, pictures] {
        const auto promotion = MakeShared<PromoteSO>();
        for (const KeptPicture& picture : pictures) promotion->images.push_back(Sprite::FromFile(picture.File(build)));
        return WritePack({promotion});
    });
}

}  // namespace

KeptPicture PictureOfRoom(const Build& build, const Shared<Workshop>& workshop, const std::string& room,
                          const std::string& design, int camera) {
    const Path content = build.Source("");
    const RoomPlan plan = RoomPlan::Read(content, room);
    if (!plan.designs.ContainsKey(design))
        throw std::invalid_argument(fmt::format("{} has no design {}", room, design));
    if (camera < 1 || camera > int(plan.cameras.size()))
        throw std::invalid_argument(fmt::format("{} has no camera {}", room, camera));
    return {"rooms/" + FileNameOf(room, design, camera),
            RecipeOf(plan, plan.designs[design], *workshop, content).With(version).With(camera), [=, &build] {
                const auto pictures =
                    Photograph(plan, plan.designs[design], {plan.cameras[camera - 1]}, *workshop, build, pictureSize);
                return pictures.front().ToJpeg(quality);
            }};
}

void AddRoomPictures(Build& build) {
    Album album(build);
    AddSettingPictures(build, album);
    for (const auto& [sku, style] : album.houses["styles"].Pairs())
        if (style.Has("room"))
            AddPicturePack(build, "roomstyle/image/" + Lower(sku),
                           album.PictureOf(style["room"].Text(), style["en"].Text(), 1));
    for (const auto& [sku, inspiration] : album.houses.Pairs("inspirations"))
        for (int page = 0; const Entry& camera : inspiration["cameras"].Items())
            AddPicturePack(build, fmt::format("inspiration/image/{0}/{0}-{1}", Lower(sku), ++page),
                           album.PictureOf(inspiration, camera));
    for (const auto& [slide, shown] : album.houses.Pairs("slides"))
        AddSlidePack(build, slide, album.PictureOf(shown, shown["camera"]));
    AddPromotion(build, album);
}

void CopyBestRoomPictures(const Build& build, const Path& docs) {
    Album album(build);
    for (int number = 0; const Entry& shown : album.houses["best"].Items())
        files::Write(docs / fmt::format("room-{}.jpg", ++number), album.PictureOf(shown, shown["camera"]).File(build));
}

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
