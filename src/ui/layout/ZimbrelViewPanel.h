#pragma once
#include "ui/layout/JsonUI.h"

/// The base of the screens that lay themselves out for the device and its orientation.
class ZimbrelViewPanel : public Component {
public:
    /// A view that has recycling lists captures and puts back their parameters.
    virtual JsonOSAParams GetJsonOSAParams(Ref<GameObject> /*gob*/) { return {}; }
    virtual void SetJsonOSAParams(Ref<GameObject> /*gob*/, const JsonOSAParams& /*json*/) {}

    /// A registry for that object. Its lists are empty: which elements belong in them is for a screen's author to say.
    JsonViewVariable GetJsonViewVariable(Ref<GameObject> root, bool isPrefabRule) const;
};
