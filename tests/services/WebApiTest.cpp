/*
 * Puts the web service to the test over HTTP, as an application does or a browser that opens a
 * mailed link. Ask sends a request and keeps the body of the answer, At reads a field of it, and a
 * token found there goes into the headers of the next request through As. Mails arrive as files in
 * the outbox folder, where LastLink finds the link to open. For what a request cannot bring about,
 * such as a time far ahead or an exception on a full disk, the tests call the backend or its
 * accounts directly.
 */
#include "services/Backend.h"
#include "tests/support/DiskSpace.h"
#include "tests/support/LoopTest.h"
#include "tests/support/MemoryServices.h"
#include "tests/support/TestProvider.h"

using namespace engine;

namespace {

class WebApi : public test::LoopTest {
protected:
    /// A POST where there is a body. Returns the status, and keeps the answer.
    int Ask(const std::string& path, const std::string& body = "", HttpHeaders headers = {}) {
        // A link from a mail is a whole address and is taken as it stands; anything else is a path
        // below the interface's version.
        const std::string url = path.starts_with("http") ? path : Services().api + "/v1.0" + path;
        try {
            // A refusal comes as an HttpError, whose body is kept like that of a success. Other
            // exceptions pass through and fail the test.
            answer = Finish(http::Send({body.empty() ? "GET" : "POST", url, std::move(headers), body})).Text();
            return 200;
        } catch (const HttpError& error) {
            answer = error.body;
            return error.status;
        }
    }
    // Reads the last answer only, so fields have to be fetched before the next Ask replaces it.
    std::string At(std::string_view path) const { return Node::Parse(answer).At(PathOf(path)).Text(); }
    static HttpHeaders As(const std::string& token) { return {{"Authorization", "Bearer " + token}}; }
    // Sends a type and a userId along each time. The service must not obey them: after a sign-up
    // with this form the account is a "user" with number 1, not "sale" with 99.
    static std::string Form(const std::string& email, const std::string& password) {
        return fmt::format(
            R"({{"email":"{0}","password":"{1}","password_confirmation":"{1}","type":"sale","userId":99}})", email,
            password);
    }
    // Needs at least one mail in the outbox, since back() of an empty list is undefined. The file
    // listed last is taken for the newest.
    std::string LastMail() const {
        const Path outbox = services.Folder() / "outbox";
        return files::ReadText(outbox / files::ListBelow(outbox).back());
    }
    std::string LastLink() const {
        const std::string mail = LastMail();
        // Takes everything from the first "http" to the end of the mail, so the link has to be the
        // last thing in it.
        return Trim(mail.substr(mail.find("http")));
    }

    test::MemoryServices services;
    std::string answer;
};

TEST_F(WebApi, SignUpThenSignIn) {
    EXPECT_EQ(Ask("/check-email", Form("nok@example.com", "")), 200);
    ASSERT_EQ(Ask("/signup-email", Form("nok@example.com", "password1")), 200);
    ASSERT_EQ(Ask("/login-email", Form("Nok@Example.com", "password1")), 200);
    // Issued before the address is confirmed. The same token shows verify as true afterwards, so
    // the state is read from the account at each request and not from the sign-in.
    const std::string token = At("token_data/access_token");
    EXPECT_EQ(Ask(LastLink()), 200);

    ASSERT_EQ(Ask("/userInfo", "", As(token)), 200);
    EXPECT_EQ(At("user_data/email"), "nok@example.com");
    EXPECT_EQ(At("user_data/verify"), "true");
    EXPECT_EQ(At("user_data/userId"), "1");
    EXPECT_EQ(At("user_data/type"), "user") << "nobody makes themselves staff";
    EXPECT_FALSE(Contains(answer, "password1"));
}

TEST_F(WebApi, RefusesWhatIsWrong) {
    services.AddUser("nok@example.com", "password1");
    const std::tuple<const char*, std::string, int> cases[] = {
        {"/check-email", Form("NOK@example.com", ""), 422},
        {"/signup-email", Form("nok@example.com", "password2"), 422},
        {"/signup-email", Form("no address", "password2"), 422},
        {"/signup-email", Form("new@example.com", "1234567"), 422},
        {"/signup-email", R"({"email":"new@example.com","password":"password1","password_confirmation":"other"})", 422},
        {"/login-email", Form("nok@example.com", "password2"), 401},
        {"/login-email", Form("' OR 1=1 --", "password1"), 401},
        {"/forgot-password", Form("new@example.com", ""), 404},
        {"/login-gmail", R"({"email":"nok@example.com","gmail":"7"})", 401},
    };
    for (const auto& [path, body, status] : cases) EXPECT_EQ(Ask(path, body), status) << path << body;
    // Six paths with three kinds of headers each: none, an empty token and an invented one. The
    // empty bodies make the first two requests a GET, the others are a POST.
    for (const auto& [path, body] : std::map<std::string, std::string>{{"/userInfo", ""},
                                                                       {"/events/login", ""},
                                                                       {"/events", "{}"},
                                                                       {"/editInfo", "{}"},
                                                                       {"/changePassword", "{}"},
                                                                       {"/deleteUser", "{}"}})
        for (const HttpHeaders& headers : {HttpHeaders{}, As(""), As("guess")})
            EXPECT_EQ(Ask(path, body, headers), 401) << path;
}

TEST_F(WebApi, TokenAloneSaysWhoseAccountChanges) {
    const auto nok = services.AddUser("nok@example.com"), dao = services.AddUser("dao@example.com");
    // Names the account of nok, but is sent with the token of dao. Only the first name may be
    // taken from it, and only for dao.
    const std::string claim =
        fmt::format(R"({{"userId":{},"email":"x@y.z","type":"sale","firstnameEN":"Dao"}})", nok.id);
    Ask("/editInfo", claim, As(dao.token));
    Ask("/userInfo", "", As(dao.token));
    EXPECT_EQ(At("user_data/firstnameEN") + ' ' + At("user_data/email") + ' ' + At("user_data/type"),
              "Dao dao@example.com user");

    EXPECT_EQ(Ask("/deleteUser", claim, As(dao.token)), 200);
    EXPECT_EQ(Ask("/editInfo", claim, As(dao.token)), 401);
    EXPECT_EQ(Ask("/userInfo", "", As(nok.token)), 200);
    // Signs the deleted address up again. Its number has to be higher than the old one, since
    // whatever is still filed under a number would pass to the next holder.
    EXPECT_GT(services.AddUser("dao@example.com").id, dao.id) << "the next user would inherit the designs";
}

TEST_F(WebApi, EachDeviceLearnsThatItsAccountWasDeletedAndMayDoNothingMore) {
    services::Accounts& accounts = services.Backend().accounts;
    const auto nok = services.AddUser("nok@example.com", "password1");
    const auto signIn = [&] {
        Ask("/login-email", Form("nok@example.com", "password1"));
        return At("token_data/access_token");
    };
    // Three sign-ins with different ends: this one is cut off by the change of password, nok.token
    // survives it because it is handed over as the one to keep, and the tablet signs in
    // afterwards. Only the last two are alive when the account goes, so only they are told 410;
    // this one gets a plain 401.
    const std::string ended = signIn();
    accounts.SetPassword(nok.id, "password1", nok.token);
    const std::string tablets = signIn();
    Ask("/deleteUser", "{}", As(nok.token));
    for (const std::string& token : {nok.token, tablets}) {
        EXPECT_EQ(Ask("/userInfo", "", As(token)), 410);
        EXPECT_EQ(At("deleted_user_id"), std::to_string(nok.id));
        EXPECT_EQ(At("message"), "The account was deleted.");
        EXPECT_EQ(Ask("/events/login", "", As(token)), 401);
        // After 366 days the deletion is no longer reported for the token.
        EXPECT_FALSE(accounts.DeletedWith(token, std::time(nullptr) + 366 * 24 * 3600));
    }
    EXPECT_EQ(accounts.HolderOf(tablets, std::time(nullptr)).id, "");
    EXPECT_EQ(Ask("/userInfo", "", As(ended)), 401);
}

TEST_F(WebApi, AnApplicationLeavesTheFieldsThatItDoesNotKnow) {
    const auto nok = services.AddUser("nok@example.com");
    Ask("/editInfo", R"({"firstnameEN":"Nok","houseNumber":"7/1"})", As(nok.token));
    // Sends no houseNumber, as an application would that does not know the field. What is missing
    // from the body must stay as it was.
    Ask("/editInfo", R"({"firstnameEN":"Noky"})", As(nok.token));
    Ask("/userInfo", "", As(nok.token));
    EXPECT_EQ(At("user_data/firstnameEN") + ' ' + At("user_data/houseNumber"), "Noky 7/1");
}

TEST_F(WebApi, NewPasswordEndsTheOtherSignIns) {
    const auto nok = services.AddUser("nok@example.com", "password1");
    Ask("/login-email", Form("nok@example.com", "password1"));
    const std::string other = At("token_data/access_token");
    EXPECT_EQ(Ask("/changePassword", R"({"currentPassword":"guess","newPassword":"password2"})", As(nok.token)), 422);
    // The token that asks for the change stays valid, while the other sign-in of the same account
    // ends.
    EXPECT_EQ(Ask("/changePassword", R"({"currentPassword":"password1","newPassword":"password2"})", As(nok.token)),
              200);
    EXPECT_EQ(Ask("/userInfo", "", As(other)), 401);
    EXPECT_EQ(Ask("/userInfo", "", As(nok.token)), 200);

    Ask("/forgot-password", Form("nok@example.com", ""));
    const std::string link = LastLink(), linkToken = link.substr(link.rfind('=') + 1);
    EXPECT_EQ(Ask("/userInfo", "", As(linkToken)), 401) << "a link is no sign-in";
    // Two hours on, the link of the mail has run out.
    EXPECT_FALSE(services.Backend().accounts.WithToken(linkToken, services::Accounts::Use::Reset,
                                                       std::time(nullptr) + 2 * 3600));
    // The body is a form, in which '+' is a space and %26 is '&', so the password becomes "pass
    // word&3", as the sign-in below spells it.
    EXPECT_EQ(Ask(link, "password=pass+word%263"), 200);
    EXPECT_EQ(Ask(link, "password=password4"), 404) << "it serves once";
    // A reset comes by a link and not from a signed-in device, so there is no token to spare and
    // even this one ends.
    EXPECT_EQ(Ask("/userInfo", "", As(nok.token)), 401);
    EXPECT_EQ(Ask("/login-email", Form("nok@example.com", "pass word&3")), 200);
    Ask("/userInfo", "", As(At("token_data/access_token")));
    EXPECT_EQ(At("user_data/verify"), "true");
}

TEST_F(WebApi, WhoComesBackWithinAYearStaysSignedIn) {
    constexpr std::time_t month = 30 * 24 * 3600;
    using Use = services::Accounts::Use;
    services::Accounts& accounts = services.Backend().accounts;
    const int nok = services.AddUser("nok@example.com").id;
    const std::time_t now = std::time(nullptr);
    // Issued 330 days ago, so the request that follows still finds it valid and renews it. Without
    // that renewal, 11 months from now would be 22 after the issue and too late. With it, 330 days
    // from now are within the year and 390 are not.
    const std::string token = accounts.IssueToken(nok, Use::SignIn, now - 11 * month);
    EXPECT_EQ(Ask("/userInfo", "", As(token)), 200);
    // This look at the token must not renew it, or the next one, two months later, would find it
    // valid too.
    EXPECT_TRUE(accounts.WithToken(token, Use::SignIn, now + 11 * month));
    EXPECT_FALSE(accounts.WithToken(token, Use::SignIn, now + 13 * month));
}

TEST_F(WebApi, MailsAndTheirPagesSpeakTheLanguageOfWhoeverAsksForThem) {
    const char *english = "Choose a new password", *thai = "ตั้งรหัสผ่านใหม่";
    int number = 0;
    // The first language that the service has wins: English before Thai in the second case, Thai
    // in the third, where French is passed over and the tag is in capitals with a region. No
    // header at all means English.
    for (const auto& [languages, heading] :
         {std::pair{"th", thai}, {"en-GB,en;q=0.9,th;q=0.8", english}, {"fr, TH-th;q=0.5", thai}, {"", english}}) {
        SCOPED_TRACE(languages);
        // A new address each time, as a second request for the same one within five minutes sends
        // no mail.
        const std::string email = fmt::format("nok{}@example.com", ++number);
        services.AddUser(email);
        Ask("/forgot-password", Form(email, ""), {{"Accept-Language", languages}});
        EXPECT_THAT(LastMail(), testing::HasSubstr(fmt::format("subject: {}\n\n", heading)));
        // The browser asks for English here, yet the page has to keep the language of the mail
        // that led to it.
        EXPECT_EQ(Ask(LastLink(), "", {{"Accept-Language", "en"}}), 200);
        EXPECT_THAT(answer, testing::HasSubstr(fmt::format("<h1>{}</h1>", heading))) << "as the mail";
    }
    // No mail stands behind this token, so the language of the request decides.
    EXPECT_EQ(Ask("/confirm-email?token=old", "", {{"Accept-Language", "th"}}), 404);
    EXPECT_THAT(answer, testing::HasSubstr("ลิงก์นี้ใช้ไม่ได้แล้ว"));

    // Cuts the path of the first font out of the page's style, from /fonts/ up to the closing
    // bracket, and asks the storage for it: the page must not name a font that is not served.
    const std::size_t font = answer.find("/fonts/");
    ASSERT_NE(font, std::string::npos);
    EXPECT_EQ(Ask(Services().storage + answer.substr(font, answer.find(')', font) - font)), 200);
}

TEST_F(WebApi, NobodyIsFloodedWithLinks) {
    services.AddUser("nok@example.com");
    const Path outbox = services.Folder() / "outbox";
    for (int i = 0; i < 3; ++i) EXPECT_EQ(Ask("/forgot-password", Form("Nok@example.com", "")), 200);
    EXPECT_EQ(files::ListBelow(outbox).size(), 1u);
    // Both are seconds of a wait of 300: a mail sent 10 seconds ago allows the next in 290.
    // Rounding may shift the sum by one.
    EXPECT_NEAR(std::stoi(At("sent_before")) + std::stoi(At("next_after")), 300, 1);
    // Using the link ends the wait, so the next request sends a second mail at once.
    EXPECT_EQ(Ask(LastLink(), "password=password2"), 200);
    EXPECT_EQ(Ask("/forgot-password", Form("nok@example.com", "")), 200);
    EXPECT_EQ(files::ListBelow(outbox).size(), 2u) << "the last one has served";
}

TEST_F(WebApi, AFullDiskLeavesNoAccountAndNoLinkWithoutAMail) {
    services.AddUser("nok@example.com");
    // Calls the backend directly and not over HTTP, so that its exception reaches the test.
    const auto ask = [&](const std::string& path, const std::string& email) {
        services::Request request("POST", "/api/v1.0" + path);
        request.body = Form(email, "password1");
        return services.Backend().Answer(request).status;
    };
    {
        const test::DiskSpace none(10);
        EXPECT_THROW(ask("/signup-email", "dao@example.com"), std::exception);
        EXPECT_THROW(ask("/forgot-password", "nok@example.com"), std::exception);
    }
    // Would be 422 if the failed attempt had left an account with this address.
    EXPECT_EQ(ask("/signup-email", "dao@example.com"), 200);
    EXPECT_EQ(Ask(LastLink()), 200);
    EXPECT_EQ(ask("/forgot-password", "nok@example.com"), 200);
    // The status alone proves little, since a request that is held back gets 200 as well. Had the
    // failed attempt left its link behind, the last mail would still be the one to dao.
    EXPECT_THAT(LastMail(), testing::HasSubstr("to: nok@example.com"));
}

TEST_F(WebApi, ADiskThatFillsUpDuringASignUpLeavesTheAddressFree) {
    services::Backend backend(folder / "services", "http://services.test");
    services::Request request("POST", "/api/v1.0/signup-email");
    request.body = Form("nok@example.com", "password1");
    const auto used = std::filesystem::file_size(folder / "services/accounts.sqlite-wal");
    int status = 0;
    // Gives the log of the database one more page of 4096 bytes in each round, so the sign-up runs
    // out of room a little later each time. If a failed round left the address taken, the next
    // would answer 422, which ends the loop and fails the check below.
    for (rlim_t pages = 0; !status; ++pages) {
        const test::DiskSpace little(used + pages * 4096);
        try {
            status = backend.Answer(request).status;
        } catch (const std::exception&) {  // no room yet
        }
    }
    EXPECT_EQ(status, 200);
}

TEST_F(WebApi, TheFormForANewPasswordComesBackWhereItIsRefusedAndMayBeSentTwice) {
    services.AddUser("nok@example.com");
    Ask("/forgot-password", Form("nok@example.com", ""));
    const std::string link = LastLink();
    // These are 21 characters, more than the 16 allowed. The refusal must not use up the link,
    // which serves again just below.
    EXPECT_EQ(Ask(link, "password=twenty-letters-are-20"), 422);
    EXPECT_THAT(answer, testing::AllOf(testing::HasSubstr("<form"), testing::HasSubstr("8 to 16 characters")));
    // A double click sends the same form twice, and the second answer has to report success too.
    // Only another password shows that the link is spent.
    for (int click = 0; click < 2; ++click) {
        EXPECT_EQ(Ask(link, "password=password2"), 200);
        EXPECT_THAT(answer, testing::HasSubstr("Your password is changed"));
    }
    EXPECT_EQ(Ask(link, "password=password3"), 404) << "it has served";
    EXPECT_EQ(Ask("/login-email", Form("nok@example.com", "password2")), 200);
}

TEST_F(WebApi, ADeadLinkSaysWhatStillWorks) {
    EXPECT_EQ(Ask("/confirm-email?token=old"), 404);
    EXPECT_THAT(answer, testing::HasSubstr("You can sign in without it"));
    EXPECT_EQ(Ask("/reset-password?token=old"), 404);
    EXPECT_THAT(answer, testing::HasSubstr("Ask for a new one"));
}

TEST_F(WebApi, ProviderSignInNeedsItsProofAndTakesOverNoAccount) {
    services.AddUser("nok@example.com");
    test::TestProvider provider(services);
    provider.user = R"({"sub":"7"})";
    // Speaks for user 7. In this test it is accepted for gmail and facebook but not for apple, and
    // not for any other number, such as the 8 below.
    const HttpHeaders proof = {{"X-Provider-Proof", provider.IssueToken()}};
    const std::string dao = R"({"gmail":"7","email":"dao@example.com"})";
    EXPECT_EQ(Ask("/login-gmail", dao, proof), 404);
    // The proof is good, but the address belongs to an account that signed up without it, so no
    // second one is made and the first is not handed over.
    EXPECT_EQ(Ask("/signup-gmail", R"({"gmail":"7","email":"nok@example.com"})", proof), 422);
    EXPECT_EQ(Ask("/signup-apple", R"({"apple":"7","email":"dao@example.com"})", proof), 401);
    EXPECT_EQ(Ask("/pass-facebook", R"({"facebook":"7"})", proof), 200);
    EXPECT_EQ(Ask("/userInfo", "", As(At("token_data/access_token"))), 401) << "a pass is no sign-in";
    EXPECT_EQ(Ask("/pass-facebook", R"({"facebook":"8"})", proof), 401);
    EXPECT_EQ(Ask("/signup-gmail", dao, proof), 200);
    EXPECT_EQ(Ask("/login-gmail", dao, proof), 200);
    EXPECT_EQ(Ask("/login-email", Form("dao@example.com", "")), 401) << "it has no password, not an empty one";

    provider.user = R"({"sub":"8"})";
    const std::string anotherUsers = provider.IssueToken();
    provider.user = R"({"sub":"7"})";
    provider.tokensAreFor = "another-application";
    // Four proofs that must fail: one of user 8, one made for another application, the key of the
    // backend itself and an empty one. The second is issued only here, after user and tokensAreFor
    // are set.
    for (const std::string& token : {anotherUsers, provider.IssueToken(), services.Backend().key, std::string()})
        EXPECT_EQ(Ask("/login-gmail", dao, {{"X-Provider-Proof", token}}), 401);
}

TEST_F(WebApi, TheLogSaysWhatAProvidersSettingsLack) {
    test::TestProvider provider(services);
    // A reference into the running backend, so each change below counts from the next request on.
    engine::ProviderSettings& settings = services.Backend().providers.providers.at("gmail");
    const auto signIn = [&] {
        // The client sees the same 401 in both cases; only the log tells the reason.
        EXPECT_EQ(Ask("/login-gmail", R"({"gmail":"7001"})", {{"X-Provider-Proof", provider.IssueToken()}}), 401);
        return Lines();
    };
    settings.client_id = "another";
    EXPECT_THAT(signIn(), testing::Contains(testing::HasSubstr("another client_id than that of settings.json")));
    settings.audience = "";
    EXPECT_THAT(signIn(), testing::Contains(testing::HasSubstr("no client_id or no audience")));
}

TEST_F(WebApi, CountsEventsByHouseAndDay) {
    const auto nok = services.AddUser("nok@example.com");
    services.Backend().accounts.AddEvent(nok.id, "SelectRoom", "H3", "{}", 1'600'000'000);  // in September 2020
    // The event without a house is kept out of the counts, as is the login below, which has
    // another name. That leaves H2 with 2 and H1 with 1, next to the H3 of 2020.
    for (const char* house : {"H1", "H2", "H2", ""})
        Ask("/events", fmt::format(R"({{"eventName":"SelectRoom","app_keys":{{"house_key":"{}"}}}})", house),
            As(nok.token));
    Ask("/events", R"({"eventName":"login","app_keys":{"house_key":"H1"}})", As(nok.token));
    Ask("/events/SelectRoom", "", As(nok.token));
    EXPECT_EQ(At("events"), R"([{"_id":"H2","count":2},{"_id":"H1","count":1},{"_id":"H3","count":1}])");
    // The doubled '&' leaves an empty parameter between the dates, which must not disturb the
    // reading of enddate.
    Ask("/events/SelectRoom?startdate=2020-09-01&&enddate=2020-09-30", "", As(nok.token));
    EXPECT_EQ(At("events"), R"([{"_id":"H3","count":1}])");
}

TEST_F(WebApi, EventsOfOneUserHaveAnEndAndSoHasTheirCount) {
    constexpr int mostEvents = 5000, mostHouses = 100;
    const auto nok = services.AddUser("nok@example.com"), dao = services.AddUser("dao@example.com");
    const auto event = [](const std::string& house, const std::string& more = "") {
        return fmt::format(R"({{"eventName":"SelectRoom","app_keys":{{"house_key":"{}"}},"type":"{}"}})", house, more);
    };
    EXPECT_EQ(Ask("/events", event(std::string(101, 'h')), As(nok.token)), 413);
    EXPECT_EQ(Ask("/events", event("H1", std::string(9000, 't')), As(nok.token)), 413);
    const std::string order = fmt::format(R"({{"eventName":"render","jsonRender":"{}"}})", std::string(900'000, 'o'));
    EXPECT_EQ(Ask("/events", order, As(nok.token)), 200) << "an order is not kept";

    services::Accounts& accounts = services.Backend().accounts;
    const std::time_t now = std::time(nullptr);
    accounts.AddEvent(dao.id, "SelectRoom", "H2", "{}", now);
    // With the 5,000 that follow, nok has one event too many, and this oldest one has to give way.
    // The limit is for each user, so the event of dao stays.
    accounts.AddEvent(nok.id, "SelectRoom", "oldest", "{}", now);
    for (int i = 0; i < mostEvents; ++i) accounts.AddEvent(nok.id, "SelectRoom", "H1", "{}", now);
    Ask("/events/SelectRoom", "", As(nok.token));
    EXPECT_EQ(At("events"), R"([{"_id":"H1","count":5000},{"_id":"H2","count":1}])");

    // With H1 and H2 there are now 102 houses, of which the answer names 100.
    for (int i = 0; i < mostHouses; ++i) accounts.AddEvent(dao.id, "SelectRoom", fmt::format("D{}", i), "{}", now);
    Ask("/events/SelectRoom", "", As(nok.token));
    EXPECT_EQ(Node::Parse(answer).At("events").All().size(), std::size_t(mostHouses));
}

TEST_F(WebApi, EveryHomeAsksForTheCountsSoTheyAreKept) {
    const Path file = services.Folder() / "accounts.sqlite";
    const int nok = services::Accounts(file).Add({.email = "nok@example.com"}, "gmail:7");
    {
        // Takes away the kept counts and the triggers that maintain them, so the events inserted
        // next go uncounted, as in a file from before there were any.
        services::Sqlite earlier(file, "DROP TABLE visits; DROP TRIGGER event_came; DROP TRIGGER event_went");
        // The remainder of n by 3 spreads 300,000 events evenly: 100,000 each for H0, H1 and H2.
        earlier.Run(
            "WITH RECURSIVE each(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM each WHERE n < 300000)"
            " INSERT INTO events SELECT ?, 'SelectRoom', 'H' || (n % 3), '2026-01-01', '{}' FROM each",
            nok);
    }
    // Opening the file has to count the events that are already there, or the counts below would
    // be wrong.
    services::Accounts accounts(file);
    std::chrono::duration<double> shortest{1};
    for (int i = 0; i < 10; ++i) {
        const auto start = std::chrono::steady_clock::now();
        // Dates are compared as text, so the bounds "" and "9999" take in every day up to the year
        // 9999.
        const auto counts = accounts.CountEvents("SelectRoom", "", "9999");
        shortest = std::min<decltype(shortest)>(shortest, std::chrono::steady_clock::now() - start);
        ASSERT_EQ(counts.size(), 3u);
        EXPECT_EQ(counts[0].count, 100'000);
    }
    EXPECT_LT(shortest.count(), 0.01) << "everybody's requests wait meanwhile";
    // The events go with their user, and the kept counts have to follow them down to nothing.
    accounts.Remove(nok);
    EXPECT_TRUE(accounts.CountEvents("SelectRoom", "", "9999").empty());
}

}  // namespace
