#pragma once
#include "core/records/Orders.h"

#include <stop_token>

namespace engine {
class HighlightProfile;
}
struct TokenJson;

/// What the user managers of both generations know. Each generation's sign-in fills its own.
class SignedInUser : public Component {
public:
    bool isGuestUser = true;     ///< nobody has signed in
    std::string urlApi, verApi;  ///< the web API's address, and the version in its paths
    std::string userKey;
    std::string token_type, access_token;

    /// Whom the web API has signed in, and where that is.
    void SetUser(std::string key, const TokenJson& token, std::string api, std::string version);
    /// Back to a guest: no key, no token.
    void ForgetUser();
    /// What is awaited for a user ends with them: `co_await Within(UserManagement::signIn.get_token(), ...)`.
    static inline std::stop_source signIn;
    static void EndSignIn() { std::exchange(signIn, {}).request_stop(); }

    /// Whether the open room is not as it was when it was entered or saved last.
    static bool roomChanged() { return askRoom && askRoom(); }
    static inline std::function<bool()> askRoom;  ///< the RoomController answers
    bool backHome = false;  ///< leaving the room leads to the home screen, not to the choice of rooms
    bool exitRoom = false;  ///< leaving has been asked for
    bool isDemo = false;    ///< a room is loaded afresh even where its scene is still there

    int cardInfo_limit = 20;                      ///< favourite and saved cards that a user may have
    int lastvisited_limit = 10;                   ///< last-visited cards
    Shared<engine::HighlightProfile> hl_profile;  ///< the outline of chosen furniture and curtains
    Shared<engine::HighlightProfile> hl_ceil;     ///< the outline of chosen ceiling products

    /// Posts an analytics event, unless they are switched off or this is a render station. A failure is only logged.
    Task<> PostEvent(std::string page_key, std::string event_key, std::string type_key, AppDataKey app_keys,
                     std::string product_key = "-1", std::string texture_key = "-1",
                     std::optional<JsonRender> jsonRender = std::nullopt);

    /// Logs the failure of a request where it has one, and otherwise the text.
    static void ShowResponse(const std::optional<std::string>& error, bool& isError, const std::string& text);
    static void ShowResponse(const std::string& text);

    MORE_FIELDS(Component, isDemo, cardInfo_limit, lastvisited_limit, hl_profile, hl_ceil)

protected:
    struct Happening {
        std::string page_key, event_key, type_key;
        AppDataKey app_keys;
        std::string product_key, texture_key;
        std::optional<JsonRender> jsonRender;
    };
    virtual bool ArePostsWanted() const = 0;
    /// Posts it to the web API. False where that was not reached or said no, which is logged.
    virtual Task<bool> Post(Happening happening);
};
