#pragma once
#include "core/Common.h"
#include "engine/desktop/Providers.h"

namespace PV9::WQA {

/// Facebook's and Google's own sign-in, for the account clients of both generations. While the user is in the browser,
/// ProviderWait covers the application. A wait throws engine::SignInError or engine::NotAvailable.
class Login {
public:
    static Task<engine::ProviderAccount> FBLogin() { return SignIn(engine::Provider::Facebook); }
    static Task<engine::ProviderAccount> GGLogin() { return SignIn(engine::Provider::Google); }
    static void FBLogout() { engine::SignInProvider::Of(engine::Provider::Facebook).SignOut(); }
    static void GGLogout() { engine::SignInProvider::Of(engine::Provider::Google).SignOut(); }

private:
    static Task<engine::ProviderAccount> SignIn(engine::Provider provider);
};

}  // namespace PV9::WQA

/// Says that the sign-in goes on in the browser, and lets the user give it up: nobody can tell that they have closed
/// it.
class ProviderWait : public Component {
public:
    static inline Ref<ProviderWait> instance;

    Ref<GameObject> panel;
    std::optional<engine::Provider> awaited;

    void Cancel();

    MORE_FIELDS(Component, panel)
    OPERATIONS(Component, Cancel)
};
