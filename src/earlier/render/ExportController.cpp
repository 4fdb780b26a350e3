#include "earlier/render/ExportController.h"

#include "core/hub/PopupManagement.h"
#include "earlier/core/ScreenController.h"
#include "earlier/core/UserManagement.h"
#include "earlier/delivery/FirebaseProgressManagement.h"
#include "earlier/designs/PriceController.h"
#include "earlier/screens/account/ZimbrelLogin.h"
#include "engine/net/Mail.h"
#include "engine/ui/Drawer.h"
#include "engine/ui/Image.h"
#include "engine/ui/InputField.h"
#include "engine/ui/RichText.h"
#include "engine/ui/Toggle.h"

using engine::ElementOf, engine::InputField;

static const engine::Known<ExportController> known;
static const engine::Known<CCInfo> knownRow;

namespace {

constexpr float rowHeight = 100, copiesHeight = 300;

void ActiveOutlineInput(const InputField& input, bool active) {
    input.Owner().Find<engine::Outline>()->SetEnabled(active);
}

bool OutlineIsActive(const InputField& input) { return input.Owner().Find<engine::Outline>()->IsEnabled(); }

bool Check(const InputField& input) {
    const bool isValid = ExportController::IsValidEmail(input.Value());
    if (!isValid && !OutlineIsActive(input))
        PopupManagement::instance->ShowResultPopup(engine::Say("earlier.email"), engine::Say("earlier.bad-email"));
    ActiveOutlineInput(input, !isValid);
    return isValid;
}

}  // namespace

bool ExportController::IsValidEmail(std::string_view email) { return engine::IsMailAddress(email); }

void ExportController::OnUpdate() {
    if (const std::string& email = ::ZimbrelLogin::instance->currentUser.email; owner != email) BeginFor(email);
}

void ExportController::BeginFor(const std::string& email) {
    owner = email;
    ShowCopies(false);
    while (!listCC.empty()) DeleteCCItem(0);
    to_email = ::ZimbrelLogin::instance->currentUser.MailAddress();
    to_email_input->SetValue(to_email);
    cc_email_input->SetValue("");
    for (const auto& input : {to_email_input, cc_email_input}) ActiveOutlineInput(*input, false);
    for (const auto& toggle : cameraToggles) toggle->SetOn(true);
}

void ExportController::CloseCCPanel() {
    CheckCCEmailOnInput();
    if (listCC.empty()) ShowCopies(false);
}

void ExportController::ShowCopies(bool areShown) {
    if (std::exchange(areCopiesShown, areShown) == areShown) return;
    engine::Element& body = ElementOf(*container);
    body.SetSize(engine::Y, body.Size().y + (areShown ? copiesHeight : -copiesHeight));
    cc_email_button->SetActive(!areShown);
    cc_email_panel->SetActive(areShown);
    listcc_panel->SetActive(areShown);
}

void ExportController::SetEmail() {
    if (Check(*to_email_input)) to_email = to_email_input->Value();
}

void ExportController::SetCCEmail() {
    // Nobody has to name a copy.
    if (cc_email_input->Value().empty()) ActiveOutlineInput(*cc_email_input, false);
    else Check(*cc_email_input);
}

void ExportController::CreateCCItem() {
    if (!CheckCCEmailOnInput())
        PopupManagement::instance->ShowResultPopup(engine::Say("earlier.email"),
                                                   engine::Say("earlier-room.copied-already"));
}

bool ExportController::CheckCCEmailOnInput() {
    const std::string email = cc_email_input->Value();
    if (!IsValidEmail(email)) return true;
    if (std::ranges::count(GetCCs(), email) > 0) return false;
    const Ref<GameObject> row = ::ScreenController::instance->ccBox->Copy(*listcc_content);
    row->SetActive(true);
    row->Find<CCInfo>()->email = email;
    row->Find<CCInfo>()->text->SetText(engine::Literal(email));
    listCC.push_back(row);
    Arrange();
    cc_email_input->SetValue("");
    return true;
}

void ExportController::DeleteCCItem(int index) {
    listCC[index]->Destroy();
    listCC.RemoveAt(index);
    Arrange();
}

void ExportController::Arrange() {
    cc_email_fold->SetActive(listCC.empty());
    for (int index = 0; index < listCC.Count(); ++index) {
        listCC[index]->Find<CCInfo>()->index = index;
        ElementOf(*listCC[index]).SetAnchoredPosition({0, -rowHeight * (float(index) + 0.5f)});
        ElementOf(*listCC[index]).SetSizeDelta({0, rowHeight});
    }
    ElementOf(*listcc_content).SetSize(engine::Y, rowHeight * float(listCC.size()));
}

void ExportController::EditCCItem(const std::string& email) { cc_email_input->SetValue(email); }

Task<> ExportController::SendTask() {
    if (::UserManagement::instance->isGuestUser) {
        drawer->Close();
        co_return setback("earlier-room.guest");
    }
    if (!GetCameraToggle().Contains(true)) co_return setback("earlier-room.no-picture");
    if (!IsValidEmail(to_email_input->Value())) {  // the order would go to an address that the form does not show
        ActiveOutlineInput(*to_email_input, false);
        co_return SetEmail();
    }
    const std::string& copy = cc_email_input->Value();
    if (areCopiesShown && !copy.empty() && !IsValidEmail(copy)) {  // nobody would hear that it gets none
        ActiveOutlineInput(*cc_email_input, false);
        co_return SetCCEmail();
    }
    if (std::exchange(isSending, true)) co_return;
    const Finally end{[this] { isSending = false; }};
    CheckCCEmailOnInput();
    drawer->Close();
    try {
        co_await ::FirebaseProgressManagement::instance->SendTask(PriceController::instance->GetJsonRender());
        PopupManagement::instance->ShowTaskPopup(engine::Say("earlier-room.rendering"));
    } catch (const std::out_of_range& error) {
        Log("The order has no prices: {}", error.what());  // a product has left the catalogue
        failure("saving.order-not-sent", engine::Trouble::Missing);
    } catch (const std::exception& error) {
        LogError("The render order was not placed: {}", error.what());
        failure("saving.order-not-sent", engine::TroubleOf(error));
    }
}

std::string ExportController::GetToEmail() {
    if (IsValidEmail(to_email_input->Value())) to_email = to_email_input->Value();
    return to_email;
}

List<std::string> ExportController::GetCCs() const {
    List<std::string> addresses;
    for (const auto& row : listCC) addresses.push_back(row->Find<CCInfo>()->email);
    return addresses;
}

List<bool> ExportController::GetCameraToggle() const {
    List<bool> wanted;
    for (const auto& toggle : cameraToggles) wanted.push_back(toggle->IsOn());
    return wanted;
}
