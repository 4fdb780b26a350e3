#pragma once
#include "render/RenderSettings.h"

namespace engine {
struct HttpRequest;
}

/// Answers the stations' two requests (Requests.h). It shares their data folder: there it finds the catalogue and the
/// products' pictures, and only below "Task" there it reads and writes what the requests name.
///
/// Any thread may call. A request that is wrong throws std::invalid_argument, before anything is written.
class DocumentService {
public:
    DocumentService(engine::Path dataFolder, GuideContacts contacts);

    void AddWatermark(const engine::HttpRequest& request) const;
    void ToPDF(const engine::HttpRequest& request) const;

private:
    engine::Path Allowed(const std::string& asked, std::string_view ending) const;

    engine::Path dataFolder;
    GuideContacts contacts;
};
