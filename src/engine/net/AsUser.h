#pragma once
#include "engine/net/Services.h"

namespace engine {

/// The requests that `begin` makes before its first wait carry this token, whoever is signed in. For the last steps of
/// a work whose user may have signed out meanwhile.
///
///     const std::string user = UserToken();
///     co_await Upload();
///     co_await AsUser(user, [&] { return node.Remove(); });
auto AsUser(const std::string& token, const auto& begin) {
    const Finally back{[present = UserToken()] { SetUserToken(present); }};
    SetUserToken(token);
    return begin();
}

}  // namespace engine
