#pragma once
#include <string>

/// A cell that shows how the saving of its picture to the device's gallery goes.
class ILoadable {
public:
    virtual ~ILoadable() = default;

    virtual void Loading() = 0;
    virtual void Cancle() = 0;                                       ///< back to the idle look
    virtual void Done(bool isSuccess, const std::string& path) = 0;  ///< `path` is where the picture now is
};
