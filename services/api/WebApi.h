/// The builder's web API, below "/api/v1.0": accounts, sign-in and analytics events. Safe on any thread.
///
/// Its mails may go no further than the outbox, where a customer would not look. So an account can sign in before its
/// address is confirmed.
#pragma once
#include "engine/ui/Phrase.h"
#include "services/Leavings.h"
#include "services/api/Accounts.h"
#include "services/api/ProviderCheck.h"
#include "services/base/Message.h"
#include "services/mail/Outbox.h"

#include <mutex>

namespace services {

class WebApi : public Service {
public:
    static constexpr std::string_view prefix = "/api/v1.0";

    /// `address` is the server's own, for the links in its mails.
    WebApi(Accounts& accounts, Leavings& leavings, const Outbox& outbox, const ProviderCheck& providers,
           std::string address)
        : accounts(accounts), leavings(leavings), outbox(outbox), providers(providers), address(std::move(address)) {
        engine::AllPhrases();  // read before the requests' threads share them
    }

    Intake Admit(const Request& request) override;
    Response Answer(const Request& request) override;
    Response Word(const Refusal& refusal) const override;
    static Queue QueueOf(const Request& request);

private:
    struct Route {
        Response (WebApi::*answer)(const Request&);
        Queue queue = Queue::Files;
    };
    static const Route* RouteOf(const Request& request);  ///< none: there is no such request

    Response CheckEmail(const Request& request);
    Response SignUp(const Request& request);
    Response SignIn(const Request& request);
    Response SignUpByProvider(const Request& request);
    Response SignInByProvider(const Request& request);
    Response PassByProvider(const Request& request);
    Response ForgotPassword(const Request& request);
    Response UserInfo(const Request& request);
    Response EditInfo(const Request& request);
    Response ChangePassword(const Request& request);
    Response DeleteUser(const Request& request);
    Response AddEvent(const Request& request);
    Response CountEvents(const Request& request);
    // The pages behind the links in the mails.
    Response ConfirmEmail(const Request& request);
    Response AskForPassword(const Request& request);
    Response ResetPassword(const Request& request);

    User SignedIn(const Request& request);
    void CheckProof(const Request& request) const;
    void CheckFree(const std::string& email);
    Response TokenFor(const User& user);
    void MailLink(const std::string& email, const std::string& text, const std::string& page, engine::Language language,
                  const std::function<void(const std::string& token)>& issue);

    Accounts& accounts;
    Leavings& leavings;
    const Outbox& outbox;
    const ProviderCheck& providers;
    const std::string address;
    std::mutex lock;  ///< of whoever may change an account, but never during a password's hash
};

}  // namespace services
