#include "screens/account/Login.h"

using engine::Provider, engine::SignInProvider;

static const engine::Known<ProviderWait> known;

static void ShowWait(std::optional<Provider> provider) {
    if (!ProviderWait::instance) return;
    ProviderWait::instance->awaited = provider;
    ProviderWait::instance->panel->SetActive(provider.has_value());
}

Task<engine::ProviderAccount> PV9::WQA::Login::SignIn(Provider provider) {
    ShowWait(provider);
    const Finally end{[] { ShowWait({}); }};
    co_return co_await SignInProvider::Of(provider).SignIn();
}

void ProviderWait::Cancel() {
    if (awaited) SignInProvider::Of(*awaited).Leave();
}
