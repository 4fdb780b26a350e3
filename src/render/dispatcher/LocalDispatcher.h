#pragma once
#include "core/Common.h"
#include "engine/device/Process.h"

/// With its own local services the application is its own render machine too: this keeps an unseen dispatcher running
/// beside it, in the folder "render" of its data. That begins with the first order that is ever placed there.
class LocalDispatcher : public Component {
public:
    static inline Ref<LocalDispatcher> instance;

    /// An order waits. Its station will need much of the machine's memory.
    void Wake();

    void OnStart() override;
    void OnUpdate() override;
    void OnQuit() override;

private:
    std::optional<engine::Process> process;
    bool isWanted = false;
    double nextLook = 0;
};
