#include "core/state/TokenManagement.h"
#include "engine/device/Preferences.h"

namespace Zimbrel_Zaduv {

static const engine::Known<TokenManagement> known;

void TokenManagement::OnCreate() {
    if (clearLoginToken) ClearLoginToken();
    if (clearSuggestToken) ClearSuggestToken();
}

void TokenManagement::ClearLoginToken() {
    engine::preferences::Delete("access_token");
    engine::preferences::Delete("token_type");
}

void TokenManagement::ClearSuggestToken() { engine::preferences::Delete("pass_suggest"); }

}  // namespace Zimbrel_Zaduv
