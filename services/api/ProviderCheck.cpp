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
    const auto refuse = [&](const std::exception& why) {  // the operator's settings may be wrong
        engine::Log("A sign-in by {} is refused: {}", provider, why.what());
        return false;
    };
    try {
        if (settings.client_id.empty() || settings.audience.empty())
            throw std::invalid_argument("settings.json has no client_id or no audience for it");
        const engine::Node client = engine::Node::Parse(Ask(settings.audience, token));
        const auto isOurs = [&](const char* name) { return client.At(name).Text() == settings.client_id; };
        if (std::ranges::none_of(std::array{"aud", "client_id", "id"}, isOurs))
            throw std::invalid_argument("the token is for another client_id than that of settings.json");
        return engine::ProviderAccount::Parse(Ask(settings.user, token)).id == id;
    } catch (const std::invalid_argument& error) {
        return refuse(error);
    } catch (const engine::SignInError& error) {
        return refuse(error);
    }
}

std::string ProviderCheck::Ask(const std::string& address, const std::string& token) const {
    const std::string page = address.substr(0, address.find('?'));  // what follows may be the operator's secret
    const engine::HttpReply reply = send({.url = address, .headers = {{"Authorization", "Bearer " + token}}});
    if (reply.status == 0 || reply.status >= 500) {
        engine::Log("Nobody can sign in by a provider whose {} does not answer", page);
        throw Refusal(503, "The provider cannot be reached.");
    }
    if (reply.status != 200) throw std::invalid_argument(fmt::format("{} answers {}", page, reply.status));
    return reply.Text();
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
