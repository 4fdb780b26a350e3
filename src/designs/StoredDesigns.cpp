// What the stores of orders and saved designs ask of the open room's design.
#include "delivery/FirebaseProgressManagement.h"
#include "delivery/FirebaseSaveAsManagement.h"
#include "designs/ProductController.h"

namespace Zimbrel_Zaduv {

static const engine::Known<FirebaseProgressManagement> knownOrders;
static const engine::Known<FirebaseSaveAsManagement> knownDesigns;

void FirebaseProgressManagement::SetUpDesigns() {
    // Skipped while there is no product controller. The functions below go straight to it, so they
    // may be called only when one is present.
    if (productController) productController->Setup();
}

void FirebaseSaveAsManagement::SetUpDesigns() {
    if (productController) productController->Setup();
}

std::string FirebaseProgressManagement::DesignAsOrder() const { return productController->GetJsonRender(); }

// Hands the controller's task on without awaiting it, so its result reaches whoever awaits this
// one.
Task<Stored> FirebaseProgressManagement::SaveUserValue() { return productController->SaveUserValue(); }
void FirebaseProgressManagement::SaveLatestUserValue() { productController->SaveLatestUserValue(); }
void FirebaseProgressManagement::LastVisitedValue() { productController->LastVisitedValue(); }
Task<> FirebaseProgressManagement::SaveAsValue(JsonDicTaskSaveAs jsonDicTaskSaveAs, std::optional<AppDataKey> room) {
    // Both arguments were taken by value and are moved on, so the save does not depend on the
    // caller's copies while it waits.
    co_await productController->SaveAsValue(std::move(jsonDicTaskSaveAs), std::move(room));
}

}  // namespace Zimbrel_Zaduv
