#include "ui/services/WebViewObject.h"

#include "engine/desktop/DesktopServices.h"
#include "engine/input/Screen.h"

WebViewObject::WebViewObject() : page(engine::Desktop().OpenPage()) {
    const auto logAs = [](const char* name) {
        return [name](const std::string& text) { Log("{}[{}]", name, engine::Replace(text, "\n", " ")); };
    };
    page->message.Add(logAs("CallFromJS"));
    page->failed.Add(logAs("CallOnError"));
    page->refused.Add(logAs("CallOnHttpError"));
    page->started.Add(logAs("CallOnStarted"));
    page->hooked.Add(logAs("CallOnHooked"));
    page->loaded.Add(logAs("CallOnLoaded"));
    page->loaded.Add(
        [this](auto) { page->Run("webkit.messageHandlers.app.postMessage('ua=' + navigator.userAgent)"); });
}

void WebViewObject::OnLateUpdate() {
    if (isHidden) return page->Place({{-1, -1}, {}});
    const Vector2 corner{float(margins.left), float(margins.bottom)};
    page->Place({corner, engine::screen.Size() - corner - Vector2{float(margins.right), float(margins.top)}});
}
