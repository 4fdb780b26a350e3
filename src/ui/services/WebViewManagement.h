#pragma once
#include "core/Common.h"
#include "engine/device/Device.h"

namespace engine {
class Text;
}

class WebViewObject;

/// Shows a web page over the whole screen: the 360-degree views of houses and renders.
class WebViewManagement : public Component {
public:
    static inline Ref<WebViewManagement> instance;

    Ref<GameObject> panel;
    Ref<GameObject> content_panel;     ///< holds the page's object
    std::string Url;                   ///< the address that is shown, or was last
    Ref<WebViewObject> webViewObject;  ///< none while it is closed
    engine::Path packedPages = engine::device::ShareFolder() / "pages";

    /// A web address, or the name of a page that comes with the program ("help/tour.html").
    /// It takes the place of one that is open.
    void EnterWebView(std::string url);
    void ExitWebView();
    void SetPortraitMargin();
    void SetLandscapeMargin();

    // The ways on where the page cannot be shown here.
    void OpenInBrowser();
    void CopyAddress();

    void OnCreate() override;
    void OnLateUpdate() override;

    MORE_FIELDS(Component, panel, content_panel, waiting, notice, failure, noView, oddAddress, address_text, ways,
                copied, noBrowser)
    OPERATIONS(Component, EnterWebView, ExitWebView, OpenInBrowser, CopyAddress)

private:
    void CreateWebView();
    void RemoveWebView();
    void ShowTrouble(Ref<GameObject> sentence);
    bool IsWebAddress() const;
    /// Copies a page that comes with the program into the data folder, and gives its address. None where a file lacks.
    std::optional<std::string> Unpack() const;

    Ref<GameObject> waiting, notice;
    Ref<GameObject> failure, noView, oddAddress;  ///< the notice's sentences
    Ref<engine::Text> address_text;
    Ref<GameObject> ways, copied, noBrowser;
};
