#pragma once
#include "core/records/LayoutRecords.h"

class ZimbrelViewPanel;

/// On a recycling list or grid: its parameters are captured and put back by the view that it belongs to.
class ZimbrelViewOSA : public Component {
public:
    Ref<ZimbrelViewPanel> zimbrelViewPanel;

    JsonOSAParams GetJsonOSAParams() const;
    void SetJsonOSAParams(const JsonOSAParams& json) const;

    MORE_FIELDS(Component, zimbrelViewPanel)
};
