#pragma once
#include "core/records/Orders.h"
#include "ui/widgets/OptionPage.h"

/// The menu at the dots of a render's card. Its options "save" and "replace" have no entry: one of them asks when an
/// order finds no free place.
class RenderOptionController : public OptionMenu {
public:
    Ref<GameObject> share_entry;  ///< gone for an order without pictures
    /// The order that it was opened for. Its card may show another by the time a question is answered.
    Shared<JsonTaskRender> current_jsonTaskRender;

    void OpenMenuPanel(Ref<GameObject> gob) override;
    MORE_FIELDS(OptionMenu, share_entry)
};
