// The room as a design and as an order. PricePages.cpp has the drawer.
#include "earlier/designs/PriceController.h"

#include "core/helpers/HelpTool.h"
#include "core/helpers/Prices.h"
#include "designs/ProductController.h"
#include "earlier/core/DataManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/core/UserManagement.h"
#include "earlier/render/ExportController.h"
#include "earlier/room/EarlierProducts.h"
#include "earlier/room/PropController.h"
#include "earlier/screens/ToggleSwitch.h"
#include "earlier/screens/account/ZimbrelLogin.h"
#include "earlier/screens/home/FavoriteController.h"
#include "earlier/screens/home/UserCards.h"
#include "engine/ui/Drawer.h"
#include "room/scene/RoomController.h"

using Zimbrel_Zaduv::ProductController;

static const AppDataKey& Selection() { return ::DataManagement::instance->appDataKey; }
static UserJson User() { return ::ZimbrelLogin::instance->currentUser.WithoutPassword(); }

JsonDefaultValue PriceController::GetDefault() const {
    JsonDefaultValue design = ProductController::Snapshot();
    design.user_key = Selection().user_key;
    design.user_data = User();
    return design;
}

std::string PriceController::GetJsonDefault() const { return engine::Write(GetDefault()); }

PriceController::Prices PriceController::GetDicJsonProductPrice() {
    Prices priced;
    for (const auto& [key, line] :
         PriceLines(earlier_products::Products(), ProductController::GetJsonProductValue(), Pricing::Own)) {
        if (line.estimated_price == 0) continue;
        JsonProductPrice nameless = line;
        nameless.product_name = nameless.brand_name = "";
        priced.Add(key, std::move(nameless));
    }
    return priced;
}

std::string PriceController::GetJsonRender() const {
    ExportController& form = *ExportController::instancce;
    JsonRender order;
    order.status = "new";
    order.user_data = User();
    order.user_key = std::to_string(order.user_data.userId);
    order.info = {.data_key = Selection(),
                  .onProp = PropController::instance->toggle_prop->isOn(),
                  .send_email = form.GetToEmail(),
                  .cc_emails = form.GetCCs(),
                  .camera_toggle = form.GetCameraToggle()};
    order.dicProductPrice = GetDicJsonProductPrice();
    order.materials = ProductController::GetJsonMaterialValue();
    order.products = ProductController::GetJsonProductValue();
    order.distributed_at = HelpTool::NowAsStored();
    Start(::UserManagement::instance->PostEvent("Room", "render", "render_client", Selection(), "-1", "-1", order));
    return engine::Write(order);
}

Task<Stored> PriceController::SaveUserValue() {
    if (::UserManagement::instance->isGuestUser) {
        setback("earlier-room.guest");
        co_return Stored::No;
    }
    const AppDataKey room = Selection();
    const JsonDefaultValue design = GetDefault();
    const Stored stored = co_await Confirm(::ScreenController::StoreDesign(room, design));
    if (stored == Stored::No) {
        ::ScreenController::ForgetRefusedDesign();  // the room still has it
        co_return stored;
    }
    if (room == Selection()) {
        RoomController::instance->saved = Fingerprint(design);
        RoomController::instance->kept = MakeShared<JsonDefaultValue>(design);
        RoomController::instance->role = DesignRole::Latest;
    }
    Task<Stored> card = Confirm(UserCards::instance->Save(room));
    if (stored == Stored::Yes) co_await std::move(card);  // or else it follows the design
    co_return stored;
}

Task<> PriceController::SaveDefaultValue() {
    uiDrawer_SaveDefault->Close();
    if (::UserManagement::instance->isGuestUser) co_return setback("earlier-room.guest");
    if (Selection().house_mode_key != "L") co_return setback("earlier-room.left-only");
    std::vector<Task<>> writes;
    {
        const Finally end{[] { RoomController::instance->SetMirrorMode("L"); }};
        writes.push_back(SaveDefaultL());
        writes.push_back(SaveDefaultR());
    }
    co_await Confirm(engine::All(std::move(writes)));
}

Task<> PriceController::SaveDefault(std::string side) {
    RoomController::instance->SetMirrorMode(side);
    JsonDefaultValue design = GetDefault();
    design.user_data = {};  // every customer reads it
    RoomController::instance->LeaveOutGone(design);
    return ::ScreenController::instance->DefaultDesignNode(side).SetRecord(design);
}

Task<Stored> PriceController::FavoriteUserValue() {
    return Confirm(UserCards::instance->SetFavorite(Selection(), FavoriteController::instance->isOn));
}

void PriceController::LastVisitedValue() { Start(UserCards::instance->Visit(Selection())); }

std::string PriceController::GetLogKey(const JsonCardInfo& json) { return UserCards::KeyOf(json.data_key); }
