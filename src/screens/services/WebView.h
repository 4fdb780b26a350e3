#pragma once
#include "ui/layout/ZimbrelViewPanel.h"

/// The layout of the web page's screen: keeps the page's margins on the sides that have room.
class WebView : public ZimbrelViewPanel {
public:
    static void FitMargins();

    void ApplyViewVariablePhone(bool isApplyPrefab, bool isAppyBackUp) override;
    void ApplyViewVariableTablet(bool isApplyPrefab, bool isAppyBackUp) override;
    void OnUpdate() override { UpdateApply(); }
};
