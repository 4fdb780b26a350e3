#pragma once
#include "core/Common.h"
#include "engine/net/Trouble.h"

namespace engine {
class Popup;
}

/// Shows the three kinds of message. Texts may hold tags: put what a user has typed through engine::Literal.
/// Where the scene has no popup of the name, the message is only logged.
class PopupManagement : public Component {
public:
    static inline Ref<PopupManagement> instance;

    std::string task_PopupName = "TaskPopup";
    std::string result_PopupName = "ResultPopup";
    std::string response_PopupName = "ResponsePopup";
    Ref<engine::Popup> m_popup;  ///< the latest

    /// Says that something failed or succeeded, and stays until the user has read it.
    void ShowResultPopup(const std::string& title, const std::string& description);
    /// The same of a mail that went out. With the local services it adds where that lies.
    void TellOfMail(const std::string& title, const std::string& description);
    /// Says that something failed, why, and what the user can do about it.
    void Tell(const std::string& title, engine::Trouble trouble);
    /// That sentence alone.
    static std::string Explain(engine::Trouble trouble);
    /// One line about a render order.
    void ShowTaskPopup(const std::string& description);
    /// A short confirmation.
    void ShowResponsePopup(const std::string& description);
    void ClearPopupQueue();

    void OnCreate() override;

    MORE_FIELDS(Component, task_PopupName, result_PopupName, response_PopupName)
    OPERATIONS(Component, ShowTaskPopup, ShowResponsePopup, ClearPopupQueue)

private:
    bool Fetch(const std::string& popupName);
    void Show(const List<std::string>& labels);

    engine::Subscription copies, addresses, setbacks, failures;
};
