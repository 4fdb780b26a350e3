#pragma once
#include "core/hub/ManagementInfo.h"

/// Hands out the holder of the current singletons.
class ZimbrelInfo : public Component {
public:
    static inline Ref<ZimbrelInfo> instance;
    Ref<Zimbrel_Zaduv::ManagementInfo> zaduv_Info;

    /// Has the holder fill itself. The start-up update begins with this.
    void SetZaduvManagement();
    /// The holder, freshly filled.
    Ref<Zimbrel_Zaduv::ManagementInfo> GetZaduvManagement();

    void OnCreate() override;

    MORE_FIELDS(Component, zaduv_Info)
};
