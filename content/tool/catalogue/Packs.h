/// The parts of the step AddCatalogue, each in a file of its name.
#pragma once

#include "content/tool/Build.h"
#include "core/records/Catalogue.h"

namespace content {

class Entry;
class Workshop;

/// A picture that is slow to draw, and so is kept in the project.
struct KeptPicture {
    std::string name;  ///< as for Build::Kept
    Recipe recipe;
    Build::Maker draw;

    engine::Bytes File(const Build& build) const { return build.Kept(name, recipe, draw); }
};
KeptPicture PictureOfHouse(const Build& build, const Shared<Workshop>& workshop, const std::string& sku,
                           float distance = 1);

/// A model and a picture for each product, and the icons of the categories.
void AddProductPacks(Build& build, const Shared<Workshop>& workshop);
/// A material and a picture for each finish, and the three lists of them.
void AddFinishPacks(Build& build, const Shared<Workshop>& workshop);
/// Logos, project pages, the map, and the home feed's nodes of the database.
void AddHousePacks(Build& build, const Entry& houses, const JsonControlProject& tables, const std::string& date);
/// The pictures of houses, house types and projects.
void AddHousePictures(Build& build, const Shared<Workshop>& workshop, const JsonControlProject& tables);
/// Slides, the side menu's pages, the credits and the waiting animations.
void AddPagePacks(Build& build, const Workshop& workshop);

/// Devices keep the catalogue that they have unless the published one is newer. So `file` remembers the last date with
/// a hash of the records: the same records keep their date, and any others get a later one. It is no part of the
/// project, for a change that is taken back there would bring its old date back, too.
std::string DateOf(const JsonZimbrel& catalogue, const engine::Path& file);

/// Publishes a picture file as a pack with one sprite.
void AddPicturePack(Build& build, const std::string& key, const Recipe& recipe, const Build::Maker& drawFile);
void AddPicturePack(Build& build, const std::string& key, const KeptPicture& picture);
/// Publishes the picture of the newcomers' slide that pages.yaml has under `slide`.
void AddSlidePack(Build& build, const std::string& slide, const KeptPicture& picture);
/// Changes with the way in which meshes and materials are stored: an ingredient of every pack that holds some.
Recipe RecipeOfModelPacks();
Shared<engine::TextAsset> TextAssetOf(std::string text);

}  // namespace content
