#pragma once
#include "core/records/WebApi.h"
#include "engine/base/Event.h"
#include "engine/net/Http.h"
#include "engine/ui/Phrase.h"

/// The requests of the builder's web API. A wait throws engine::HttpError; nothing is tried again.
struct AccountApi {
    std::string base;  ///< with the version: "https://host/api/v1.0"

    /// GetUserInfo has heard that the stored token's account was deleted, maybe on another device. Names the user's id.
    static inline engine::Event<int> accountDeleted;

    /// These yield the answer's text. A sign-in provider's proof travels in a header. What a user has just typed can
    /// sign nobody out, so there the status alone decides.
    Task<std::string> PostOpen(const std::string& path, const UserJson& user, const std::string& proof = "",
                               engine::Refusals refusals = engine::Refusals::All) const;
    Task<std::string> GetUserInfo(const TokenJson& token) const;
    /// With the stored token.
    Task<std::string> PostAuthorised(const std::string& path, std::string body,
                                     engine::Refusals refusals = engine::Refusals::All) const;
    /// With the stored token. The dates count only where both are given.
    Task<std::string> GetTrend(const std::string& event, const std::string& start, const std::string& end) const;

    /// The token that the device keeps between runs; none where a part of it is missing or empty.
    static std::optional<TokenJson> StoredToken();
    /// These two also say for whom the database, the storage and the mail are asked from then on.
    static void StoreToken(const TokenJson& token);
    static void DeleteStoredToken();
    /// For a sign-out: goes on once the token is gone from the disk, so that nobody else meets it there.
    static Task<> ForgetOnDisk();

    /// Out of an answer's text. Each throws where that has none.
    static TokenJson TokenIn(const std::string& answer);
    static UserJson UserIn(const std::string& answer);
    /// While a user's last link for a new password is young, our services send no other. Says so; none where one went
    /// out.
    static std::optional<engine::Phrase> LastLinkIn(const std::string& answer);

    /// An answer as it may stand in the log: its tokens and passwords are blank, and a user is only an id.
    static std::string ForLog(std::string_view answer);
    static void LogFailure(const std::exception& error, std::string_view heading = "TryCatch Exception : ");
    /// The server understood the request and said no. Any other failure says nothing about what the user typed.
    static bool IsRefusal(const std::exception& error);
    /// Whose account was deleted, as GetUserInfo has heard; 0 for any other failure.
    static int DeletedUserIn(const std::exception& error);
    /// With a provider's account: signs up once where the sign-in fails, and in again. Yields the answer's text.
    static Task<std::string> SignInOrUp(AccountApi api, std::string channel, UserJson user, std::string proof);
    /// Awaits the answer. False also where none comes.
    static Task<bool> IsRefused(Task<std::string> answer);
};
