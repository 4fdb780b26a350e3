#include "render/results/RenderOptionController.h"

#include "engine/ui/Drawer.h"
#include "render/results/RenderResult.h"
#include "screens/account/renders/MyRenderController.h"
#include "screens/account/renders/MyRenderInfo.h"

using Zimbrel_Zaduv::MyRenderController;

void RenderOptionController::OpenMenuPanel(Ref<GameObject> gob) {
    current_jsonTaskRender = gob->Find<Zimbrel_Zaduv::MyRenderInfo>()->json;
    share_entry->SetActive(render_result::StateOf(current_jsonTaskRender->jsonRender) ==
                           render_result::State::Finished);
    OptionMenu::OpenMenuPanel(gob);
}

class RenderOption : public MenuOption {
protected:
    Shared<JsonTaskRender> Order() const {
        return menu->Owner().Find<RenderOptionController>()->current_jsonTaskRender;
    }
};

class RenderDelete : public RenderOption {
public:
    void ClickYesButton() override {
        Start(MyRenderController::instance->DeleteRender(Order()));
        ClosePanel();
    }
};

class RenderSave : public RenderOption {
public:
    void ClickYesButton() override {
        Start(MyRenderController::instance->ContinueRender());
        ClosePanel();
    }
};

class RenderShare : public RenderOption {
public:
    void OpenPanel() override { Start(render_result::SharePictures(*Order())); }
};

class RenderViewWishlist : public RenderOption {
public:
    void OpenPanel() override { MyRenderController::ViewWishlist(Order()); }
};

static const engine::Known<RenderOptionController> known;
static const engine::Known<RenderDelete> knownDelete;
static const engine::Known<RenderSave> knownSave;
static const engine::Known<RenderShare> knownShare;
static const engine::Known<RenderViewWishlist> knownWishlist;
