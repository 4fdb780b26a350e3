#include "render/documents/Requests.h"

#include "engine/device/Device.h"
#include "engine/net/Services.h"

namespace documents {

std::string Address() {
    const char* named = std::getenv("ZIMBREL_DOCUMENTS");
    return named && *named ? named : fmt::format("http://127.0.0.1:{}", usualPort);
}

engine::Path KeyFile() { return engine::device::DataFolder() / "documents.key"; }

Task<> Post(std::string url, std::string json, engine::HttpHeaders headers) {
    headers.push_back({"Content-Type", "application/json"});
    if (const std::string key = engine::SecretIn(KeyFile()); !key.empty())
        headers.push_back({"Authorization", "Bearer " + key});
    co_await engine::http::Post(std::move(url), std::move(json), std::move(headers));
    Log("Finished Uploading Screenshot");
}

}  // namespace documents
