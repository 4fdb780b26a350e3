#pragma once
#include "engine/Engine.h"

namespace engine {

/// What one screen event does, in this order. Views and drawers go by their names; one that is not loaded is passed
/// over.
struct Route {
    List<std::string> close;  ///< drawers
    List<std::string> hide;   ///< views
    List<std::string> go;     ///< pages to show; all other pages are hidden
    bool back = false;        ///< goes to the pages that were shown before the last `go`
    List<std::string> show;   ///< views, over those that are there
    List<std::string> open;   ///< drawers
    Action start;
    FIELDS(close, hide, go, back, show, open, start)
};

/// Answers screen events as content/navigation.yaml says. An event without a route does nothing.
class Navigation : public Component {
public:
    static inline Ref<Navigation> instance;
    Dictionary<std::string, Route> routes;

    void Answer(const std::string& event);
    /// Shows these pages and hides all others.
    void GoTo(const List<std::string>& pages);

    void OnCreate() override;
    MORE_FIELDS(Component, routes)

private:
    void ShowPages(const List<std::string>& pages);
    List<List<std::string>> trail;  ///< the pages of each `go`, the latest last
};

}  // namespace engine
