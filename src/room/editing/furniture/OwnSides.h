#pragma once
#include "core/Common.h"

/// On a thing with letters, hands or keys. In a mirrored room it keeps its own left and right, at the place and with
/// the turn that it has there.
class OwnSides : public engine::Component {
public:
    void OnCreate() override { Settle(); }
    /// For whoever mirrors what it stands in.
    void Settle();
};
