#pragma once
#include "core/Common.h"
#include "engine/desktop/WebPage.h"

/// A web page that lives as long as its object, and fills the screen up to its margins. It logs what the page does.
class WebViewObject : public Component {
public:
    const std::unique_ptr<engine::WebPage> page;
    engine::Padding margins;
    bool isHidden = false;

    WebViewObject();
    void OnLateUpdate() override;
};
