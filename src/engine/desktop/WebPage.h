#pragma once
#include "engine/Engine.h"
#include "engine/ui/Shapes.h"

namespace engine {

/// A web page over a part of the window. It covers all that the application draws there, until it is dropped.
class WebPage {
public:
    virtual ~WebPage() = default;

    Event<std::string> started, loaded;  ///< with the address
    Event<std::string> failed;           ///< with the reason; `loaded` does not follow
    Event<std::string> refused;          ///< with the server's status, 400 or above
    Event<std::string> hooked;           ///< with an address that is no page, and that was not followed
    Event<std::string> message;          ///< from the page's script: `webkit.messageHandlers.app.postMessage(text)`
    Event<> escaped;                     ///< Escape was typed over it, which the application does not see itself
    Event<> lost;                        ///< nothing can be shown here, or no longer

    virtual void Load(const std::string& address) = 0;
    virtual void Place(const Rectangle& onScreen) = 0;
    virtual void Run(const std::string& script) = 0;
};

}  // namespace engine
