#pragma once

/// A cell that loads its content only when it comes into view: see ScrollViewController.
class IScrollable {
public:
    virtual void SeeContent() = 0;

protected:
    ~IScrollable() = default;
};
