#include "room/editing/undo/Edit.h"

#include "room/editing/furniture/FurnitureGameObject.h"
#include "room/editing/touch/EditingHint.h"
#include "room/editing/undo/UndoController.h"

namespace {

/// None while it is not in the room.
std::optional<ProductPlace> PlaceOf(const FurnitureGameObject& product) {
    return product.Owner().IsActive() ? std::optional(product.Place()) : std::nullopt;
}

/// It is new and has not found a place.
bool IsStranded(const FurnitureGameObject& product) { return !product.Owner().IsActive() || product.IsUnplaced(); }

void Record(FurnitureGameObject& product, const std::optional<ProductPlace>& before,
            const std::optional<ProductPlace>& now) {
    const Ref<GameObject> object = &product.Owner();
    if (!before) return RecordEdit<UndoFurnitureCreateState>(object);
    if (!now) return RecordEdit<UndoFurnitureDeleteState>(object);
    ProductPlace turned = *before;
    turned.eulerAngles = now->eulerAngles;
    if (turned == *now) RecordEdit<UndoFurnitureRotationState>(object, before->eulerAngles, now->eulerAngles);
    else RecordEdit<UndoFurniturePositionState>(object, *before, *now);
}

}  // namespace

void Edit::Begin(FurnitureGameObject& product) {
    const Ref<FurnitureGameObject> touched = &product;
    if (std::ranges::count(parts, touched, &Part::product) == 0) parts.push_back({touched, PlaceOf(product)});
}

void Edit::BeginNew(FurnitureGameObject& product) { parts.push_back({&product, std::nullopt}); }

List<Edit::Part> Edit::PartsStillThere() const {
    List<Part> there = parts;
    std::erase_if(there, [](const Part& part) { return !part.product || part.product->Owner().IsDestroyed(); });
    return there;
}

bool Edit::HasChanged() const {
    return std::ranges::any_of(PartsStillThere(),
                               [](const Part& part) { return !part.before || part.before != PlaceOf(*part.product); });
}

bool Edit::Finish() {
    List<Part> ended = PartsStillThere();
    parts.clear();
    // Undone in turn, a new lamp is gone before the one that made way for it comes back.
    std::ranges::stable_partition(ended, [](const Part& part) { return !PlaceOf(*part.product); });
    bool isRecorded = false;
    for (const auto& [product, before] : ended) {
        if (!before && IsStranded(*product)) {
            Log("Destroy when Instantiate");
            if (product->Owner().IsActive()) EditingHint::Tell(&EditingHint::takenOut);
            product->Owner().Destroy();
            continue;
        }
        product->willCheckTriggerWhenInstatiate = false;
        const auto now = PlaceOf(*product);
        if (now == before) continue;
        Record(*product, before, now);
        isRecorded = true;
    }
    return isRecorded;
}

void Edit::TakeBack() {
    const List<Part> ended = PartsStillThere();
    parts.clear();
    for (const auto& [product, before] : ended) {
        if (!before) {
            product->Owner().Destroy();
            continue;
        }
        product->Owner().SetActive(true);
        product->ReturnTo(*before);
    }
}
