#include "core/hub/PopupManagement.h"

#include "core/helpers/Browse.h"
#include "core/helpers/HelpTool.h"
#include "delivery/Stored.h"
#include "engine/device/Device.h"
#include "engine/net/Services.h"
#include "engine/ui/Phrase.h"
#include "engine/ui/Popup.h"

static const engine::Known<PopupManagement> known;

void PopupManagement::OnCreate() {
    setbacks = setback.Subscribe(
        [this](const std::string& key) { ShowResultPopup(engine::Say(key), engine::Say(key + "-detail")); });
    failures =
        failure.Subscribe([this](const std::string& key, engine::Trouble trouble) { Tell(engine::Say(key), trouble); });
    addresses = notBrowsed.Subscribe(
        [this](const std::string& address) { ShowResultPopup(engine::Say("menu.no-browser"), address); });
    copies = HelpTool::copied.Subscribe([this] { ShowResponsePopup(engine::Say("common.link-copied")); });
}

void PopupManagement::ShowResultPopup(const std::string& title, const std::string& description) {
    Log("Show Result Popup : {} -> {}", title, description);
    if (!Fetch(result_PopupName)) return;
    Log("{}", m_popup->labels.size());
    Show({HelpTool::AddFontWeight(title, "600"), HelpTool::AddFontWeight(description, "400")});
}

void PopupManagement::TellOfMail(const std::string& title, const std::string& description) {
    ShowResultPopup(title,
                    engine::DoMailsStayHere() ? description + "\n" + engine::Say("account.outbox") : description);
}

/// The local services lie on the same disk, and fall silent where it is full.
static bool AreServicesOutOfRoom() {
    constexpr std::uintmax_t megabyte = 1 << 20;
    return engine::AreServicesLocal() && std::filesystem::space(engine::device::DataFolder()).available < megabyte;
}

void PopupManagement::Tell(const std::string& title, engine::Trouble trouble) {
    const bool isOutOfRoom = engine::IsSilence(trouble) && AreServicesOutOfRoom();
    ShowResultPopup(title, Explain(isOutOfRoom ? engine::Trouble::DiskFull : trouble));
}

std::string PopupManagement::Explain(engine::Trouble trouble) {
    static constexpr const char* names[] = {"offline",   "silent",  "busy",    "server-old", "signed-out",
                                            "refused",   "missing", "changed", "clock",      "impostor",
                                            "disk-full", "no-room", "other"};
    return engine::Say(std::string("trouble.") + names[std::size_t(trouble)]);
}

void PopupManagement::ShowTaskPopup(const std::string& description) {
    Log("Show Task Popup");
    if (Fetch(task_PopupName)) Show({description});
}

void PopupManagement::ShowResponsePopup(const std::string& description) {
    Log("Show Response Popup : {}", description);
    if (!Fetch(response_PopupName)) return;
    Log("{}", m_popup->labels.size());
    Show({HelpTool::AddFontWeight(description, "400")});
}

void PopupManagement::ClearPopupQueue() { engine::Popup::ClearQueue(); }

bool PopupManagement::Fetch(const std::string& popupName) {
    m_popup = engine::Popup::Fetch(popupName);
    return bool(m_popup);
}

void PopupManagement::Show(const List<std::string>& labels) {
    m_popup->SetLabels(labels);
    m_popup->Show();
}
