#pragma once
#include "core/Common.h"
#include "ui/widgets/IScrollable.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace Zimbrel_Zaduv {

class SelectViewController;

/// A cell that opens the pack of its picture only when it comes into view. In a recycling grid the adapter takes the
/// picture from the pool instead.
class SelectionCell : public Component, public IScrollable {
public:
    bool isSeen = false;  ///< its picture has been asked for

    void SeeContent() final;
    /// Starts loading the picture. Where it cannot be had, the default one stands in.
    void LoadAsset();

protected:
    struct Picture {
        Ref<engine::Image> image;
        std::string name;  ///< for the log
        std::string key;   ///< of its pack; empty where there is none
        bool hasSpinner = true;
    };

private:
    virtual Picture OwnPicture() const = 0;
};

/// On an image: while the default picture stands in for its own, a sentence covers it.
class MissingPicture : public Component {
public:
    Ref<GameObject> notice;

    bool IsMissing() const;
    void OnLateUpdate() override { notice->SetActive(IsMissing()); }

    MORE_FIELDS(Component, notice)
};

}  // namespace Zimbrel_Zaduv
