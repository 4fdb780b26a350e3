/*
 * Serves a page that is built into the program, and a font from the share folder. Answer tells the
 * two apart by the path alone, so requests must have passed IsAskedFor before.
 */
#include "services/web/ViewerService.h"

#include "engine/device/Device.h"
#include "services/storage/StorageService.h"

namespace services {

constexpr unsigned char page[]{
#include "viewer.html.inc"
};

static constexpr std::string_view thaiFont = "/fonts/thai.ttf";

bool ViewerService::IsAskedFor(const Request& request) {
    if (request.method == "GET" && request.path == thaiFont) return true;
    const std::string bucket = '/' + std::string(StorageService::buckets[1]);
    return request.method == "GET" && (request.path == bucket || request.path == bucket + '/') &&
           Find(request.query, "url");
}

Response ViewerService::Answer(const Request& request) {
    if (request.path == thaiFont)
        return {.contentType = "font/ttf",
                .file = std::make_shared<FilePart>(engine::device::ShareFolder() / "fonts/NotoSansThai-Regular.ttf")};
    // The policy takes images from blobs alone and connections to this server alone, so the page
    // has to fetch a picture before it can show it.
    return {200,
            "text/html; charset=utf-8",
            {std::begin(page), std::end(page)},
            {{"Content-Security-Policy",
              "default-src 'none'; img-src blob:; connect-src 'self'; font-src 'self'; "
              "style-src 'unsafe-inline'; script-src 'unsafe-inline'"}}};
}

}  // namespace services
