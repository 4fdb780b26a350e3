#pragma once
#include "engine/ui/Phrase.h"
#include "render/results/RenderPictures.h"

/// The page after an order has been placed: it waits for that one order, and then shows its result.
class RenderingController : public RenderPictures {
public:
    static inline Ref<RenderingController> instance;

    Ref<GameObject> animation_panel, content_panel, failure_panel;  ///< one of them is shown
    Ref<engine::Text> title_text;
    Ref<engine::Text> waitingTitle_text, waitingDetail_text;  ///< promise pictures only once the order is placed

    std::string task_key;  ///< of the order that it waits for
    bool isRendering = false;
    Shared<JsonTaskRender> jsonTaskRender;  ///< the one that is shown

    void SetTitlename(const engine::Phrase& title);
    /// Back to waiting: the order is on its way.
    void CloseContentPanel();
    /// Any order may be passed: only the end of the awaited one counts.
    void UpdateTaskRendering(Shared<JsonTaskRender> json);
    Task<> ShareLink360();
    void BackToHome();

    void OnCreate() override;
    MORE_FIELDS(RenderPictures, animation_panel, content_panel, failure_panel, title_text, waitingTitle_text,
                waitingDetail_text)
    OPERATIONS(RenderPictures, CloseContentPanel, ShareLink360, BackToHome)

private:
    void Await(const std::string& key);
    void ShowPanel(Ref<GameObject> panel);
};
