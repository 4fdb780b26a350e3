#include "services/api/AccountPages.h"

namespace services {

using engine::Language, engine::PhraseOf;

// Where referrers are forbidden, a form would come from nowhere, and be refused as another site's.
static constexpr const char* style = R"(
<meta name=viewport content="width=device-width">
<meta name=referrer content=same-origin>
<title>Zimbrel</title>
<style>
  @font-face { font-family: Thai; src: url(/fonts/thai.ttf); unicode-range: U+0E00-0E7F }
  body { margin: 12vh 1em; font: 17px/1.6 "Noto Sans", Thai, sans-serif; color: #1D2733; background: #F5F7FA }
  main { max-width: 24em; margin: auto; padding: 2em; background: white; border-radius: 16px }
  h1 { margin: 0; font-size: 1.4em; line-height: 1.4; color: #003768 }
  p { margin: .6em 0 0 }
  input, button { width: 100%; box-sizing: border-box; margin-top: .6em; padding: .6em .8em; font: inherit; border-radius: 10px }
  input { border: 1px solid #AAB3CC }
  button { border: 0; font-weight: 600; color: white; background: #003768 }
</style>
)";

Language LanguageOf(const Request& request) {
    const std::string wishes = request.Option("language") + ',' + request.Header("Accept-Language");
    for (const std::string& wish : engine::Split(engine::Lower(wishes), ",")) {
        const std::string code = engine::Trim(wish).substr(0, 2);
        if (code == "th") return Language::Thai;
        if (code == "en") return Language::English;
    }
    return Language::English;
}

std::string LinkMail(const std::string& to, const std::string& text, const std::string& link, Language language) {
    return fmt::format("to: {}\nsubject: {}\n\n{}\n\n{}\n", to, PhraseOf("mail." + text).In(language),
                       PhraseOf("mail." + text + "-detail").In(language), link);
}

Response Page(const std::string& text, const std::string& content, Language language, int status) {
    return {status, "text/html; charset=utf-8",
            fmt::format("<!doctype html>\n<html lang={}>{}<main><h1>{}</h1>{}</main>\n", CodeOf(language), style,
                        PhraseOf("mail." + text).In(language), content)};
}

Response Notice(const std::string& text, Language language, int status) {
    return Page(text, "<p>" + PhraseOf("mail." + text + "-detail").In(language), language, status);
}

Response NewPasswordPage(Language language, int status) {
    return Page("reset",
                // Not "maxlength", by which a browser cuts what is pasted, and says nothing.
                fmt::format("<form method=post><p><label>{0}<input type=password name=password pattern='.{{8,16}}' "
                            "title='{0}' required autofocus></label><button>{1}</button></form>",
                            PhraseOf("mail.length").In(language), PhraseOf("common.save").In(language)),
                language, status);
}

}  // namespace services
