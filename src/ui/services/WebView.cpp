#include "ui/services/WebView.h"

#include "engine/input/Screen.h"
#include "ui/services/WebViewManagement.h"

static const engine::Known<WebView> known;

void WebView::FitMargins() {
    if (engine::screen.IsSideways()) WebViewManagement::instance->SetLandscapeMargin();
    else WebViewManagement::instance->SetPortraitMargin();
}
