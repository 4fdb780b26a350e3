#pragma once
#include "ui/layout/ScreenView.h"

/// The layout of the web page's screen: keeps the page's margins on the sides that have room.
class WebView : public ScreenView {
public:
    static void FitMargins();

private:
    void AfterRecord() override { FitMargins(); }
};
