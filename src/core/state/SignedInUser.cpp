#include "core/state/SignedInUser.h"
#include "core/records/JsonEvent.h"
#include "core/records/WebApi.h"
#include "engine/net/Http.h"

void SignedInUser::SetUser(std::string key, const TokenJson& token, std::string api, std::string version) {
    userKey = std::move(key);
    access_token = token.access_token;
    token_type = token.token_type;
    urlApi = std::move(api);
    verApi = std::move(version);
    isGuestUser = false;
}

void SignedInUser::ForgetUser() {
    userKey = access_token = token_type = "";
    isGuestUser = true;
}

void SignedInUser::ShowResponse(const std::optional<std::string>& error, bool& isError, const std::string& text) {
    isError = error.has_value();
    ShowResponse(error.value_or(text));
}

void SignedInUser::ShowResponse(const std::string& text) { Log("{}", text); }

Task<> SignedInUser::PostEvent(std::string page_key, std::string event_key, std::string type_key, AppDataKey app_keys,
                               std::string product_key, std::string texture_key, std::optional<JsonRender> jsonRender) {
    if (!ArePostsWanted()) co_return;
    if (co_await Post({page_key, event_key, type_key, app_keys, product_key, texture_key, std::move(jsonRender)}))
        Log("Success PostEvent!!");
}

Task<bool> SignedInUser::Post(Happening happening) {
    JsonEvent event;
    event.pageName = std::move(happening.page_key);
    event.eventName = std::move(happening.event_key);
    event.type = std::move(happening.type_key);
    event.brandId = event.projectId = event.houseId = event.roomId = event.productId = -1;
    event.app_keys = std::move(happening.app_keys);
    event.product_key = std::move(happening.product_key);
    event.texture_key = std::move(happening.texture_key);
    event.jsonRender = std::move(happening.jsonRender);
    if (event.jsonRender) event.jsonRender->user_data = event.jsonRender->user_data.WithoutPassword();

    engine::HttpRequest request{.method = "POST",
                                .url = fmt::format("{}/{}/events", urlApi, verApi),
                                .headers = {{"Content-Type", "application/json"},
                                            {"X-Requested-With", "XMLHttpRequest"},
                                            {"Authorization", token_type + " " + access_token}},
                                .body = event.ToString(),
                                .user = access_token,
                                .longestSilence = engine::silence::ofWebApi};  // deleting an account waits for it
    std::optional<std::string> error;
    std::size_t answered = 0;
    try {
        answered = (co_await engine::http::Send(std::move(request))).body.size();
    } catch (const engine::HttpError& failure) {
        error = failure.what();
    }
    // The answer may repeat the event, and an order names its user: the log gets its length only.
    bool isError = false;
    ShowResponse(error, isError, fmt::format("Success get UserInfo ({} bytes)", answered));
    co_return !isError;
}
