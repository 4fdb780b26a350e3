#pragma once
#include "core/records/System.h"

/// The switches by which the operators open and close the application, as the database holds them.
class SystemApp : public Component {
public:
    static inline Ref<SystemApp> instance;
    JsonSystemApp jsonSystemApp;  ///< has no status before the database has answered
};
