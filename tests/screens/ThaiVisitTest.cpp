// A Thai customer's first visit, in which every text that comes into view is looked at.
#include "core/state/DataManagement.h"
#include "engine/scenes/Scenes.h"
#include "engine/ui/InputField.h"
#include "engine/ui/RichText.h"
#include "engine/ui/Text.h"
#include "tests/support/AppTest.h"

#include <regex>

namespace {

using namespace engine;

class ThaiVisit : public test::AppTest {
public:
    static constexpr const char* address = "nok@example.com";

    ThaiVisit() : AppTest(std::vector<std::string>()) {
        setenv("LC_ALL", "th_TH.UTF-8", true);
        scenes::Load("Main");
    }
    ~ThaiVisit() override { SetLanguage(Language::English); }

    /// After each tap, and once more when what it has opened is there.
    void Visit(const std::vector<std::string>& paths) {
        for (const std::string& path : paths) {
            at = path;
            Tap(path);
            Look();
            Pass(1);
            Look();
        }
    }
    void Look() {
        for (const Ref<Text>& text : world.FindAll<Text>()) {
            if (!text->Icon().empty() || text->On().FindInParents<InputField>()) continue;
            const std::string says = WithoutTags(text->GetText());
            if (text->Owner().Parent()->name == "Credit") continue;  // of whoever has made the map
            const std::regex word("[A-Za-z]([A-Za-z0-9.@'-]*[A-Za-z0-9])?|฿");
            for (std::sregex_iterator found(says.begin(), says.end(), word), end; found != end; ++found)
                if (!IsAllowed(found->str())) english.insert(fmt::format("{}: {}", at, says));
        }
    }
    bool IsAllowed(const std::string& word) {
        static const std::set<std::string> always{
            "Zimbrel",                         // the application
            "Apple",   "Google",  "Facebook",  // whose accounts sign in
            "TH",      "English",              // on the choice of the language
            "VR",      "MB",                   // as Thai writes them
        };
        return always.contains(word) || word == address || Brands().contains(word) || IsSku(word);
    }
    /// Furniture makers write their names in Latin letters.
    static std::set<std::string> Brands() {
        std::set<std::string> words;
        if (const auto patch = Zimbrel_Zaduv::DataManagement::instance->patch)
            for (const auto [sku, product] : patch->jsonZimbrel.jsonControlProduct.dicProduct)
                for (const std::string& word : Split(product.vendor.vendorNameEN, " ")) words.insert(word);
        return words;
    }
    /// Houses, projects and products are also known by their numbers.
    static bool IsSku(const std::string& word) {
        const auto patch = Zimbrel_Zaduv::DataManagement::instance->patch;
        return patch && (patch->jsonZimbrel.jsonControlProject.dicJsonHouse.ContainsKey(word) ||
                         patch->jsonZimbrel.jsonControlProject.dicJsonProject.ContainsKey(word) ||
                         patch->jsonZimbrel.jsonControlProduct.dicProduct.ContainsKey(word));
    }

    std::string at;                 ///< the latest tap
    std::set<std::string> english;  ///< what she should not have met, with the tap that led to it
};

TEST_F(ThaiVisit, FromTheSlidesToTheOrderSheMeetsNoEnglish) {
    ASSERT_TRUE(StepUntil([] { return IsShown("Slides/choose"); }));
    Visit({"Slides/Next", "Slides/Next", "GetStarted"});

    // What the forms find fault with, and then an account.
    Visit({"Create", "ResultPopup/OK", "SignInTab", "SignInForm/Enter", "ResultPopup/OK", "Forgot", "ResetForm/Send",
           "ResultPopup/OK", "ResetForm/Back", "SignUpTab"});
    Type("SignUpForm/Email/Field", "nok");
    Type("SignUpForm/Password/Field", "short");
    Type("SignUpForm/Confirmation/Field", "other");
    Visit({"Create", "ResultPopup/OK"});
    Type("SignUpForm/Email/Field", address);
    Type("SignUpForm/Password/Field", secret);
    Type("SignUpForm/Confirmation/Field", secret);
    Visit({"Create", "ToSignIn", "SignInForm/Enter", "Resident", "Questionnaire/Project", "ProjectList/DropDownItem",
           "Questionnaire/Done"});

    Visit({"MenuBar/Inspiration", "MenuBar/Catalogue", "MenuBar/Feed", "Recommended/Cell", "HouseStyle/Start",
           "HousePlan/Enter"});
    ASSERT_TRUE(StepUntil([] { return IsShown("Room") && !IsShown("HouseLoading"); }));
    Visit({"ViewLesson/Exit", "FeatureBar/Furniture", "Products/SF007", "ProductInfo/Use"});
    Visit({"ToPreview", "Preview/Order"});
    ASSERT_TRUE(StepUntil([] { return IsShown("Rendering/Waiting"); }));
    Look();
    EXPECT_THAT(english, testing::IsEmpty());
}

/// Whoever changes the language later finds the pages that are open already in it.
TEST_F(ThaiVisit, TheOtherPagesFollowTheSettings) {
    SignInNew(address);
    ASSERT_EQ(CurrentLanguage(), Language::English) << "the account's, not the device's";
    for (const char* path : {"MenuBar/Account", "Head/Menu", "ToSettings", "LanguageChoice", "DropdownMenu/TH"})
        Tap(path);
    Visit({"SettingsForm/Save", "LanguageChoice", "DropdownMenu/TH", "DeleteAccount", "DeleteForm/Back",
           "Settings/Back"});
    Visit({"ToAbout", "About/Back", "ToHelp", "Questions/Question", "Help/Back", "ToPrivacy", "Privacy/Back"});
    Visit({"ToContact", "Topic", "topic-0"});
    Type("Contact/Name/Field", "นก");
    Type("Message/Field", "สวัสดี");
    Visit({"Contact/Send", "MailSent/OK", "Contact/Back", "SideMenu/Close"});

    Visit({"EditProfile", "Birthday/Field", "DatePicker/OK", "Resident/Yes", "House/Years/Field", "YearList/\"3\"",
           "ProfileForm/Save", "ChangePassword", "PasswordForm/Back", "ProfileForm/Back"});
    Visit({"ToRenders", "MyRenders/Back", "ToCollections", "MyCollections/Back"});

    Visit({"MenuBar/Inspiration", "InspirationTab/Cell", "InspirationDetail/Close", "MenuBar/Catalogue",
           "CatalogueTab/Cell", "ProductInfo/Close", "MenuBar/Feed"});
    Visit({"FeedTab/Start", "ByType", "ByBrand", "Brands/b-1", "Projects/Cell", "Houses/Info", "ProjectDetail/Close",
           "Houses/Back", "Projects/Back", "OnMap"});
    EXPECT_THAT(english, testing::IsEmpty());
}

}  // namespace
