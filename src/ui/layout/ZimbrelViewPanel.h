#pragma once
#include "ui/layout/JsonUI.h"

namespace engine {
class Drawer;
}

/// The base of the screens whose code has a share in their layout.
///
/// What a scene file says for each layout is set without it. A panel adds records of its registered elements, one for
/// each device class and orientation, which the content tool captures (content/tool/scenes/ViewPanels.h), and the hooks
/// in which a subclass changes what is not in the file. A subclass calls UpdateApply in every frame.
class ZimbrelViewPanel : public Component {
public:
    /// A scene lists the elements, or names only `root_gob` and leaves them to be collected.
    JsonViewVariable jsonViewVariable;
    List<Ref<GameObject>> listPrefab;  ///< the cell templates
    /// Not to be collected.
    List<Ref<GameObject>> listExceptionPanel, listExceptionText, listExceptionPanel_prefab, listExceptionText_prefab;
    List<Ref<engine::Drawer>> listUIDrawer;  ///< for a subclass to refresh after a layout is applied

    JsonPhoneVariable jsonPhoneVariable, jsonPhoneVariable_backup;  ///< the backup is what a save has replaced
    JsonTabletVariable jsonTabletVariable, jsonTabletVariable_backup;

    Vector2 resolution;  ///< the screen's size when it was last looked at
    bool isApply = false;

    /// Applies the layout at the first call, and after that when the screen's size has changed.
    virtual void UpdateApply();
    virtual void ApplyPanel() { ApplyViewVariable(); }
    virtual void ApplyViewVariable() { Apply(false, false); }
    /// These two apply the record of the present orientation.
    virtual void ApplyViewVariablePhone(bool isApplyPrefab, bool isApplyBackUp);
    virtual void ApplyViewVariableTablet(bool isApplyPrefab, bool isApplyBackUp);
    /// A view with cells gives one the template's entries that begin at these places.
    virtual void ApplyPrefab(Ref<GameObject> /*content*/, int /*runner_rect*/, int /*runner_text*/) {}
    /// A view with recycling lists captures and puts back their parameters.
    virtual JsonOSAParams GetJsonOSAParams(Ref<GameObject> /*gob*/) { return {}; }
    virtual void SetJsonOSAParams(Ref<GameObject> /*gob*/, const JsonOSAParams& /*json*/) {}

    /// A registry of the elements below `root`. Unless `isAuthoring`, it is empty. With `isPrefabRule` those in the
    /// cell templates are kept apart.
    JsonViewVariable GetJsonViewVariable(Ref<GameObject> root, bool isPrefabRule) const;

    void OnStart() override;

    // ---- For making layouts (ZimbrelViewAuthoring.cpp). Each works on the present device class and orientation. ----

    bool isAuthoring = false;
    JsonUI jsonUI_then, jsonUI_now;  ///< the elements that differed in the last comparison: as stored, and as they lay
    Ref<ZimbrelViewPanel>
        zimbrelViewPanel_ref;  ///< CopyValue reads `listRef_gob` through it, and writes `listCopy_gob`
    List<Ref<GameObject>> listRef_gob, listCopy_gob;

    /// Makes the registry anew, of all below this object.
    void LinkViewVariable();
    void FindAllVariableInTransform(GameObject& object, JsonViewVariable& registry, bool isPrefabRule) const;
    static bool NotException(const GameObject& object);
    bool NotExceptionGameObject(Ref<GameObject> object, bool isPrefab) const;
    bool NotExceptionText(Ref<GameObject> object, bool isPrefab) const;

    /// Captures the elements as they lie.
    void SaveViewVariable();
    void SaveViewVariablePhone() { Save(jsonPhoneVariable, jsonPhoneVariable_backup, "PhoneView"); }
    void SaveViewVariableTablet() { Save(jsonTabletVariable, jsonTabletVariable_backup, "TabletView"); }
    /// Logs the elements that do not lie as their record says.
    void ReviewViewVariable();
    void ReviewViewVariablePhone() { Review(jsonPhoneVariable, "PhoneView"); }
    void ReviewViewVariableTablet() { Review(jsonTabletVariable, "TabletView"); }
    void CompareJsonUI(const JsonUI& jsonUI_backup, const JsonUI& jsonUI_new);

    void ApplyViewVariableWithPrefab();
    void ApplyBackUpViewVariable() { ApplyBackUp(false); }
    void ApplyBackUpViewVariableWithPrefab() { ApplyBackUp(true); }
    virtual void CopyValue();
    virtual void ResgisterAllPrefab();
    /// Drops the templates that are gone.
    virtual void CheckResgisterPrefab();

    MORE_FIELDS(Component, jsonViewVariable, listPrefab, listExceptionPanel, listExceptionText,
                listExceptionPanel_prefab, listExceptionText_prefab, listUIDrawer, jsonPhoneVariable,
                jsonPhoneVariable_backup, jsonTabletVariable, jsonTabletVariable_backup, zimbrelViewPanel_ref,
                listRef_gob, listCopy_gob)
    OPERATIONS(Component, ApplyPanel, ReviewViewVariable)

protected:
    static bool IsPhone();
    /// That of the present orientation. A square screen counts as held sideways.
    static JsonUI& RecordOf(JsonPhoneVariable& records);

private:
    void Apply(bool isApplyPrefab, bool isApplyBackUp);
    void ApplyBackUp(bool isApplyPrefab);
    void Save(JsonPhoneVariable& records, JsonPhoneVariable& backup, std::string_view device);
    void Review(JsonPhoneVariable& records, std::string_view device);
    void Collect(GameObject& object, JsonViewVariable& registry, bool isPrefabRule, bool isInTemplate) const;
    void CopyLayout(Ref<GameObject> from, Ref<GameObject> to) const;
};

/// Keeps cell templates at hand while a screen is made. Nothing reads it while the application runs.
class ZimbrelViewPrefab : public Component {
public:
    Ref<GameObject> copy_content;
    List<Ref<GameObject>> listPrefab;
    MORE_FIELDS(Component, copy_content, listPrefab)
};
