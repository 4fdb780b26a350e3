#pragma once
#include "core/Common.h"

namespace engine {
class Drawer;
class InputField;
class Text;
class Toggle;
}  // namespace engine

/// The earlier form for a render order: who gets the mail, who gets a copy, and which pictures go into it. It keeps
/// what was entered until somebody else signs in.
class ExportController : public Component {
public:
    static inline Ref<ExportController> instancce;

    Ref<engine::Drawer> drawer;
    Ref<GameObject> container;  ///< in the scene it is as high as with the copies' part open
    Ref<engine::InputField> to_email_input, cc_email_input;
    Ref<GameObject> to_email_panel, cc_email_panel, cc_email_button, cc_email_fold;
    Ref<GameObject> listcc_panel, listcc_content;
    List<Ref<engine::Toggle>> cameraToggles;  ///< by render camera

    std::string to_email;          ///< the last recipient that was an address
    List<Ref<GameObject>> listCC;  ///< the rows; each has a CCInfo

    void OpenCCPanel() { ShowCopies(true); }
    /// Only while nobody gets a copy. An address that was just typed gets one.
    void CloseCCPanel();
    /// At the end of an edit. A run of wrong entries is told of once.
    void SetEmail();
    void SetCCEmail();
    /// Makes a row of the typed address.
    void CreateCCItem();
    /// Makes a row of the typed address. False, without a word, where it has one already.
    bool CheckCCEmailOnInput();
    void DeleteCCItem(int index);
    void EditCCItem(const std::string& email);
    Task<> SendTask();

    std::string GetToEmail();
    List<std::string> GetCCs() const;
    List<bool> GetCameraToggle() const;
    static bool IsValidEmail(std::string_view email);

    /// An order is on its way, and is lost if the program ends.
    bool IsSending() const { return isSending; }

    void OnCreate() override { instancce = this; }
    void OnUpdate() override;

    MORE_FIELDS(Component, drawer, container, to_email_input, cc_email_input, to_email_panel, cc_email_panel,
                cc_email_button, cc_email_fold, listcc_panel, listcc_content, cameraToggles)
    OPERATIONS(Component, OpenCCPanel, CloseCCPanel, SetEmail, SetCCEmail, CreateCCItem, SendTask)

private:
    void BeginFor(const std::string& email);
    void ShowCopies(bool areShown);
    void Arrange();

    std::optional<std::string> owner;  ///< the address of the user whom it was filled for
    bool areCopiesShown = true;
    bool isSending = false;
};

/// One address that gets a copy.
class CCInfo : public Component {
public:
    int index = 0;
    Ref<engine::Text> text;
    std::string email;

    void EditItem() { ExportController::instancce->EditCCItem(email); }
    void DeleteItem() { ExportController::instancce->DeleteCCItem(index); }

    MORE_FIELDS(Component, text)
    OPERATIONS(Component, EditItem, DeleteItem)
};
