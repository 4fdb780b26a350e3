#include "screens/home/inspiration/InspirationController.h"

#include "core/hub/Busy.h"
#include "core/state/UserManagement.h"
#include "products/Cards.h"
#include "products/InspirationInfo.h"
#include "products/InspirationTags.h"

using Zimbrel_Zaduv::Projects;

static const engine::Known<InspirationController> known;

/// With a new sign-in may come a new catalogue.
void InspirationController::OnCreate() {
    Zimbrel_Zaduv::UserManagement::userChanged.Add(this, [this] {
        if (!isCreated) return;
        TagChips(listTagController).Setup(this);
        ClearTags();
    });
}

void InspirationController::OpenInspiration() {
    if (isCreated || isBuilding) return;
    TagChips(listTagController).Setup(this);
    Start(Build());
}

void InspirationController::OpenInspirationWithFilter() {
    OpenInspiration();
    FilterInspiration();
}

Task<> InspirationController::Build() {
    const Busy busy;
    isBuilding = true;
    const Finally end{[this] { isBuilding = false; }};
    co_await Seconds(0.5);
    FilterInspiration();
    co_await Seconds(0.5);
    isCreated = true;
}

void InspirationController::UpdateTag() {
    Log("Update Tag");
    FilterInspiration();
}

void InspirationController::ClearTags() {
    TagChips(listTagController).Clear();
    FilterInspiration();
}

void InspirationController::FilterInspiration() {
    const auto& inspirations = Projects().dicJsonInspiration;
    if (const TagChips chips(listTagController); chips.IsAnyInUse()) {
        listKeys_inspiration = chips.Admitted().Find();
        std::ranges::stable_sort(listKeys_inspiration, {},
                                 [&](const std::string& key) { return inspirations[key].inspirationId; });
    } else listKeys_inspiration = inspirations.Keys();

    inspirationGridAdapter->listInspiration = listKeys_inspiration;
    inspirationGridAdapter->CreateInspiration();
    null_panel->SetActive(listKeys_inspiration.empty());
    inspirationGridAdapter->Owner().SetActive(!listKeys_inspiration.empty());
}
