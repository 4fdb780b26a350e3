#pragma once
#include "tests/support/MemoryServices.h"

#include <map>

namespace test {

/// An OAuth 2 provider for the services in memory, set up as both Google and Facebook. It is as strict as a real one:
/// a code counts once, for one address and one verifier. It also plays the user's browser.
class TestProvider {
public:
    explicit TestProvider(MemoryServices& services);
    ~TestProvider();

    std::string user = R"({"id":"7001","email":"dao@example.com","first_name":"Dao","last_name":"Suk"})";
    std::string tokensAreFor = "zimbrel-client";

    /// What the application has had the browser open last; empty before.
    std::map<std::string, std::string> asked;
    /// The browser comes back with that query, in which STATE and CODE stand for the right ones.
    void ComeBack(const std::string& query = "state=STATE&code=CODE");
    std::string IssueToken();

    /// Its servers' answer; none for an address that is not theirs.
    std::optional<engine::HttpReply> Answer(const engine::HttpRequest& request);

private:
    std::string code;
    std::map<std::string, std::pair<std::string, std::string>> tokens;  ///< each one's user and client
};

}  // namespace test
