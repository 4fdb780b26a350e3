/// An inspiration's card, and the grid of them.
#pragma once
#include "core/records/Projects.h"
#include "products/CollectibleCard.h"
#include "ui/widgets/Adapter.h"
#include "ui/widgets/IScrollable.h"

namespace engine {
class Text;
}

class InspirationInfo : public CollectibleCard, public IScrollable {
public:
    Ref<engine::Image> bg_image;
    Ref<engine::Text> brandProject_text, project_text;
    Ref<GameObject> ready_tag;
    bool isStartDesign = true;  ///< the detail that it opens may start a design

    // The card's own copy, which SelectInspiration hands on.
    JsonInspiration json;
    // Set at the end of Show, so that SeeContent does not fill a card that is filled already.
    bool isSeen = false;

    void Show(const JsonInspiration& inspiration);
    void SeeContent() override;
    // Rests on the record giving at least one image key, and on `json` being set first.
    std::string GetAssetKey() const { return json.ImageKeys()[0]; }
    void SetName();

    void SelectInspiration();
    void SelectCollection() override { SelectInspiration(); }
    void ActiveInterectPanel(bool active) override;

    MORE_FIELDS(CollectibleCard, bg_image, brandProject_text, project_text, ready_tag, isStartDesign)
    OPERATIONS(CollectibleCard, SelectInspiration)
};

class InspirationGridAdapter : public GridAdapter<std::string, InspirationInfo> {
public:
    // To be set before CreateInspiration, since the refill takes its keys from here and looks for
    // them in the catalogue.
    List<std::string> listInspiration;

    void CreateInspiration() { Refill(); }

private:
    List<std::string> FetchItems() override;
    void BindCell(InspirationInfo& cell, std::string& key, int) override;
};
