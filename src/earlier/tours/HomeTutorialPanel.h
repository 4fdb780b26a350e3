#pragma once
#include "earlier/tours/TourPanel.h"

enum class HomeTourStep { start, project_button, favorite_button, save_button, demo_button, end };

/// Explains the four buttons of the earlier home menu. A tap goes on; the last step ends when the demo room is opened.
class HomeTutorialPanel : public Tour<HomeTourStep> {
public:
    static inline Ref<HomeTutorialPanel> instance;

    Ref<GameObject> project_button, favorite_button, save_button, demo_button;

    void ProjectButton();
    void FavoriteButton();
    void SaveButton();
    Task<> DemoButton();
    /// A tap on the shade. The last step wants its button.
    void TapBeside();
    void Reset() override;

    MORE_FIELDS(Component, project_button, favorite_button, save_button, demo_button)
    OPERATIONS(TourPanel, TapBeside)

private:
    void Advance() override;
    bool WaitsForPage() const override { return true; }
};
