/// The lessons of the 3D view. The room reports every finished gesture to them:
///
///     if (const auto page = FindTutorialPage<Furniture3DTutorialPage>("furniture3d")) page->DoMoveTutorial(true);
#pragma once
#include "core/records/User.h"
#include "ui/lessons/TutorialPage.h"

class TutorialInfoPage;
/// Where the signed-in user's record says that a page is passed.
using TutorialFlag = bool JsonUserTutorial::*;

/// The page that is registered under this key, or none.
Ref<TutorialPage> FindTutorialPage(const std::string& key);
template <class Page> Ref<Page> FindTutorialPage(const std::string& key) { return FindTutorialPage(key).As<Page>(); }

/// A page whose steps count gestures. Once it is passed or skipped, the user's record says so and it never shows again.
class GestureTutorialPage : public TutorialPage {
public:
    Ref<GameObject> overlay;
    List<Ref<TutorialInfoPage>> tutorialInfoPages;  ///< one for each panel of the pager
    bool isEnterTutorial = false;                   ///< shown, and taking reports

    void NextPage() override;
    void EnterTutorial() override;
    void ExitTutorial() override;
    void SkipTutorial() override;
    void ResetTutorial() override;
    void OnPanelChanged() override;
    void SetTutorialInfoPages();
    Task<> UpdateJsonUserInformation();

    void OnStart() override;
    void OnUpdate() override;

    MORE_FIELDS(TutorialPage, overlay, tutorialInfoPages)

protected:
    virtual TutorialFlag PassFlag() const = 0;
    /// Keeps the reported value in `flag`, and tells the current step if it is a Step.
    template <class Step> void Report(bool& flag, bool value);

private:
    bool IsPassed() const;
};

/// "mode3d": turning, moving and zooming the view.
class Mode3DTutorialPage : public GestureTutorialPage {
public:
    bool isRotate = false, isMove = false, isZoom = false;

    void DoRotateTutorial(bool value);
    void DoMoveTutorial(bool value);
    void DoZoomTutorial(bool value);

protected:
    TutorialFlag PassFlag() const override;
};

/// "furniture3d": turning a product by a drag (1) and by a tap (2) on its handle, and moving it.
class Furniture3DTutorialPage : public GestureTutorialPage {
public:
    bool isRotate1 = false, isRotate2 = false, isMove = false;

    void DoRotate1Tutorial(bool value);
    void DoRotate2Tutorial(bool value);
    void DoMoveTutorial(bool value);

protected:
    TutorialFlag PassFlag() const override;
};

/// "wallpaper3d" and "curtain3d": giving a material to one surface by a tap (1), and to all by a long press (2).
class Material3DTutorialPage : public GestureTutorialPage {
public:
    bool isChangeMaterial1 = false, isChangeMaterial2 = false;

    void DoChangeMaterial1Tutorial(bool value);
    void DoChangeMaterial2Tutorial(bool value);

protected:
    TutorialFlag PassFlag() const override;
};
