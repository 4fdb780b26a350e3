#pragma once
#include "room/editing/Declarations.h"
#include "room/editing/furniture/ProductPlace.h"

/// What is under way with the room's products, from the first touch to its end. Only there does it enter the history,
/// and only what differs then: a record for each product that came, went or stands elsewhere.
///
/// A drag or a turn is one edit. So is the choice of a ceiling slot with all that happens in it, and the trial of a new
/// product until that has stood free.
class Edit {
public:
    /// Before anything about the product changes. It joins what is under way.
    void Begin(FurnitureGameObject& product);
    /// Right after a product was made. It joins what is under way.
    void BeginNew(FurnitureGameObject& product);

    /// Something is not as it was at the beginning.
    bool HasChanged() const;
    /// Records what has come of it, and says whether that was anything. A new product that has found no place goes.
    bool Finish();
    /// Puts everything back. A new product goes.
    void TakeBack();

private:
    struct Part {
        Ref<FurnitureGameObject> product;
        std::optional<ProductPlace> before;  ///< none: it was not in the room
    };
    List<Part> PartsStillThere() const;

    List<Part> parts;
};
