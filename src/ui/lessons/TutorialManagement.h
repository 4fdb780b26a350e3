#pragma once
#include "core/records/SerializableDictionary.h"

class TutorialPage;
using DictionaryOfStringAndTutorialPage = SerializableDictionary<std::string, Ref<TutorialPage>>;

namespace Zimbrel_Zaduv {

/// Finds the room's tutorial pages by key, and keeps one of them open at most. A render station shows none.
/// The room asks for "mode3d", "furniture3d", "wallpaper3d" and "curtain3d"; an unknown key does nothing.
class TutorialManagement : public Component {
public:
    static inline Ref<TutorialManagement> instance;

    List<Ref<TutorialPage>> list_tutorial;
    DictionaryOfStringAndTutorialPage dicTutorialPage;
    Ref<TutorialPage> currentTutorialPage;  ///< the one entered last, also after it was exited

    /// Enters the pages of the list under their keys, and closes them.
    void Setup();
    void EnterTutorial(const std::string& tutorial_key);
    void ExitTutorial(const std::string& tutorial_key);
    /// Every page begins at its first step again.
    void ResetTutorial();
    /// Exits the current page where it belongs to the 3D view.
    void Close3DTutorial();
    void ApplyTutorialPanel();

    void OnCreate() override;
    void OnStart() override { Setup(); }

    MORE_FIELDS(Component, list_tutorial)
    OPERATIONS(Component, EnterTutorial, ExitTutorial, ResetTutorial, ApplyTutorialPanel)

private:
    Ref<TutorialPage> PageToShow(const std::string& tutorial_key) const;
};

}  // namespace Zimbrel_Zaduv
