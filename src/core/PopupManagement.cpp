/*
 * Shows named popups with texts from the program. The public Show methods each pick a popup name
 * and its labels and pass them to the private Show, which fetches the popup, fills it and brings
 * it up. The popup last fetched stays in m_popup, which is null when the fetch found none.
 */
#include "core/PopupManagement.h"
#include "core/HelpTool.h"
#include "engine/ui/Popup.h"

static const engine::Known<PopupManagement> known;

void PopupManagement::ShowResultPopup(const std::string& title, const std::string& description) {
    Log("Show Result Popup : {} -> {}", title, description);
    Show(result_PopupName, {HelpTool::AddFontWeight(title, "600"), HelpTool::AddFontWeight(description, "400")});
    if (m_popup) Log("{}", m_popup->labels.size());
}

void PopupManagement::ShowTaskPopup(const std::string& description) {
    Log("Show Task Popup");
    Show(task_PopupName, {description});
}

void PopupManagement::ShowResponsePopup(const std::string& description) {
    Log("Show Response Popup : {}", description);
    Show(response_PopupName, {HelpTool::AddFontWeight(description, "400")});
    if (m_popup) Log("{}", m_popup->labels.size());
}

void PopupManagement::ClearPopupQueue() { engine::Popup::ClearQueue(); }

void PopupManagement::Show(const std::string& popupName, const List<std::string>& labels) {
    // Overwrites the popup of an earlier call even when nothing is found, so the callers' test of
    // m_popup before they count labels concerns this call.
    m_popup = engine::Popup::Fetch(popupName);
    if (!m_popup) return;
    m_popup->SetLabels(labels);
    m_popup->Show();
}
