#pragma once
#include "core/records/Designs.h"
#include "delivery/Stored.h"

/// What the stores of orders and of named designs ask of the open room's design, which the ProductController knows.
class OpenDesign : public Component {
public:
    virtual void Setup() = 0;
    virtual std::string GetJsonRender() const = 0;
    virtual Task<Stored> SaveUserValue() = 0;
    virtual void SaveLatestUserValue() = 0;
    virtual void LastVisitedValue() = 0;
    virtual Task<bool> SaveAsValue(JsonDicTaskSaveAs jsonDicTaskSaveAs, std::optional<AppDataKey> room,
                                   std::string tag) = 0;
};
