/*
 * Keeps one file-local KnownAsset object for each page pack's type; no code here calls them, so
 * they work by being constructed.
 */
#include "core/records/PageAssets.h"
#include "engine/pictures/Texture.h"

static const engine::KnownAsset<PromoteSO> knownPromotions;
static const engine::KnownAsset<SuggestSO> knownSuggestions;
static const engine::KnownAsset<TutorialDicSO> knownTourTexts;
static const engine::KnownAsset<TutorialSO> knownTutorial;
static const engine::KnownAsset<HamburgerMenuSO> knownSideMenu;
static const engine::KnownAsset<MapSO> knownMap;
static const engine::KnownAsset<ProjectDetailSO> knownProjectDetail;
