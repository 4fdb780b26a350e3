#include "ui/services/WebViewManagement.h"

#include "core/hub/ScreenController.h"
#include "core/state/UserManagement.h"
#include "engine/input/Desktop.h"
#include "engine/net/Http.h"
#include "engine/ui/Pointer.h"
#include "engine/ui/Text.h"
#include "ui/services/WebView.h"
#include "ui/services/WebViewObject.h"

namespace files = engine::files;

static const engine::Known<WebViewManagement> known;

constexpr int margin = 100;  ///< leaves room for the cross

void WebViewManagement::OnCreate() {
    Zimbrel_Zaduv::UserManagement::userChanged.Add(this, [this] {
        if (panel->IsActive()) ExitWebView();
    });
}

/// The page lies over all that the application draws. It makes way for what covers its cross, such as a message.
void WebViewManagement::OnLateUpdate() {
    if (webViewObject) webViewObject->isHidden = !engine::IsReached(engine::ElementOf(*panel->FindChild("Close")));
}

void WebViewManagement::EnterWebView(std::string url) {
    Zimbrel_Zaduv::ScreenController::instance->SetScreenOrientationRoom();
    panel->SetActive(true);
    Url = std::move(url);
    RemoveWebView();
    CreateWebView();
}

void WebViewManagement::ExitWebView() {
    Zimbrel_Zaduv::ScreenController::instance->SetScreenOrientationUI();
    panel->SetActive(false);
    RemoveWebView();
}

void WebViewManagement::RemoveWebView() {
    if (webViewObject) webViewObject->Owner().DestroyNow();
}

void WebViewManagement::CreateWebView() {
    const bool isPacked = files::IsSafeKey(Url) && Url.ends_with(".html") && !engine::Contains(Url, ":");
    if (!IsWebAddress() && !isPacked) {
        Log("The web view does not open this kind of address.");
        return ShowTrouble(oddAddress);
    }
    const std::optional<std::string> address = isPacked ? Unpack() : engine::Replace(Url, " ", "%20");
    if (!address) return ShowTrouble(failure);

    ShowTrouble(nullptr);
    webViewObject = content_panel->AddChild("WebViewObject")->Add<WebViewObject>();
    engine::WebPage& page = *webViewObject->page;
    page.loaded.Add(this, [this](auto) { waiting->SetActive(false); });
    page.failed.Add(this, [this](auto) { ShowTrouble(failure); });
    page.refused.Add(this, [this](auto) { ShowTrouble(failure); });
    page.escaped.Add(this, [this] { ExitWebView(); });
    page.lost.Add(this, [this] {
        Log("CallOnError[no web view here, or it has ended]");
        ShowTrouble(noView);
    });
    WebView::FitMargins();
    page.Load(*address);
}

bool WebViewManagement::IsWebAddress() const {
    return (Url.starts_with("http://") || Url.starts_with("https://")) &&
           std::ranges::none_of(Url, [](unsigned char letter) { return letter < ' '; });
}

std::optional<std::string> WebViewManagement::Unpack() const {
    const engine::Path data = engine::device::DataFolder();
    try {
        for (const char* extension : {".jpg", ".js", ".html"}) {
            const std::string name = engine::Path(Url).replace_extension(extension);
            files::Write(files::Below(data, name), files::Read(files::Below(packedPages, name)));
        }
    } catch (const std::system_error& error) {
        Log("CallOnError[{}]", error.what());
        return {};
    }
    return "file://" + engine::http::EscapePath(files::Below(data, Url).string());
}

void WebViewManagement::ShowTrouble(Ref<GameObject> sentence) {
    waiting->SetActive(!sentence);
    notice->SetActive(bool(sentence));
    for (const Ref<GameObject>& each : {failure, noView, oddAddress}) each->SetActive(each == sentence);
    address_text->SetText(engine::Literal(Url));
    ways->SetActive(IsWebAddress());
    copied->SetActive(false);
    noBrowser->SetActive(false);
}

void WebViewManagement::SetPortraitMargin() {
    if (webViewObject) webViewObject->margins = {.top = margin, .bottom = margin};
}

void WebViewManagement::SetLandscapeMargin() {
    if (webViewObject) webViewObject->margins = {.left = margin, .right = margin};
}

void WebViewManagement::OpenInBrowser() {
    noBrowser->SetActive(!engine::OpenAddress(engine::Replace(Url, " ", "%20")));
}

void WebViewManagement::CopyAddress() {
    engine::SetClipboard(engine::Replace(Url, " ", "%20"));
    copied->SetActive(true);
}
