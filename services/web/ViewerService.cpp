#include "services/web/ViewerService.h"

#include "services/storage/StorageService.h"

namespace services {

constexpr unsigned char page[]{
#include "viewer.html.inc"
};

bool ViewerService::IsAskedFor(const Request& request) {
    const std::string bucket = '/' + std::string(StorageService::buckets[1]);
    return request.method == "GET" && (request.path == bucket || request.path == bucket + '/') &&
           Find(request.query, "url");
}

Response ViewerService::Answer(const Request&) {
    return {200,
            "text/html; charset=utf-8",
            {std::begin(page), std::end(page)},
            {{"Content-Security-Policy",
              "default-src 'none'; img-src 'self'; style-src 'unsafe-inline'; script-src 'unsafe-inline'"}}};
}

}  // namespace services
