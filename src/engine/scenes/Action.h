/// What controls start, and the named events that move between screens.
#pragma once
#include "engine/base/Event.h"
#include "engine/objects/ComponentClass.h"

namespace engine {

/// Every screen event passes here. The navigation data answers most of them.
extern constinit Event<const std::string&> screenEvents;

/// A name that nobody answers does nothing.
void SendEvent(const std::string& name);

/// As scene files say it: "SignIn.Enter", "Catalogue.Choose(sofa)" or "event GoHome"; several with ";" between them.
///
/// The operation is that of the nearest component of the class: on the object, on its parents, else the first in any
/// loaded scene, shown ones before hidden ones. Without an argument in brackets it gets the control's own value, or,
/// where it takes an object, the control's object.
struct Action {
    std::string what;
    FIELDS(what)

    explicit operator bool() const { return !what.empty(); }
    bool operator==(const Action&) const = default;

    /// An error is logged, and ends only that operation.
    void Start(GameObject& from, const Argument& own = {}) const;
    /// Throws std::invalid_argument where the program has no such class or operation, or the argument does not fit.
    void Check() const;
    /// The screen events that it sends.
    List<std::string> Events() const;
};

}  // namespace engine
