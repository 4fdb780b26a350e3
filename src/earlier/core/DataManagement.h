#pragma once
#include "core/state/AppState.h"

/// The app state of the earlier screens and the guided tours.
class DataManagement : public AppState {
public:
    static inline Ref<DataManagement> instance;

    /// Also starts the tour of a room's panel.
    void SetState(int index) override;

    void OnCreate() override;
};
