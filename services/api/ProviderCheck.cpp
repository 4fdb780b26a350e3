#include "services/api/ProviderCheck.h"

#include "engine/desktop/Providers.h"
#include "engine/net/CurlRequest.h"
#include "engine/net/Node.h"

namespace services {

constexpr long longestWait = 10;                 ///< seconds
constexpr std::size_t longestAnswer = 64 << 10;  ///< bytes

bool ProviderCheck::Vouches(const std::string& provider, const std::string& id, const std::string& token) const {
    const auto found = providers.find(provider);
    if (found == providers.end() || token.empty()) return false;
    const engine::ProviderSettings& settings = found->second;
    if (settings.client_id.empty() || settings.audience.empty()) return false;
    try {
        const engine::Node client = engine::Node::Parse(Ask(settings.audience, token).value_or("null"));
        const auto isOurs = [&](const char* name) { return client.At(name).Text() == settings.client_id; };
        if (std::ranges::none_of(std::array{"aud", "client_id", "id"}, isOurs)) return false;
        return engine::ProviderAccount::Parse(Ask(settings.user, token).value_or("null")).id == id;
    } catch (const std::invalid_argument&) {
        return false;
    } catch (const engine::SignInError&) {
        return false;
    }
}

std::optional<std::string> ProviderCheck::Ask(const std::string& address, const std::string& token) const {
    const engine::HttpReply reply = send({.url = address, .headers = {{"Authorization", "Bearer " + token}}});
    if (reply.status == 0 || reply.status >= 500) throw Refusal(503, "The provider cannot be reached.");
    return reply.status == 200 ? std::optional(reply.Text()) : std::nullopt;
}

engine::HttpReply ProviderCheck::SendAndWait(engine::HttpRequest request) {
    engine::CurlRequest call(std::move(request));
    engine::HttpReply reply;
    call.Set(CURLOPT_TIMEOUT, longestWait);
    call.Set(CURLOPT_WRITEDATA, &reply.body);
    call.Set(
        CURLOPT_WRITEFUNCTION, +[](char* piece, std::size_t, std::size_t size, engine::Bytes* body) {
            body->insert(body->end(), piece, piece + size);
            return body->size() > longestAnswer ? 0 : size;
        });
    if (curl_easy_perform(call.handle) == CURLE_OK) reply.status = int(call.Info<long>(CURLINFO_RESPONSE_CODE));
    return reply;
}

}  // namespace services
