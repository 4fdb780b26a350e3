#pragma once
#include "services/base/Message.h"

namespace services {

/// Serves viewer.html as the front page of the panoramas' bucket: "/zimbrel-360/?url=PICTURE". Also the Thai letters of
/// all pages, which a device may lack.
class ViewerService : public Service {
public:
    static bool IsAskedFor(const Request& request);

    Intake Admit(const Request&) override { return {}; }
    Response Answer(const Request& request) override;
};

}  // namespace services
