/*
 * Builds the packs of the application's pages from pages.yaml and tours.yaml: slides, side menu,
 * tour texts and pictures, waiting animations and credits. AddPagePacks loads the pages once and
 * passes their entries to small functions that each return one asset, which is then written to a
 * pack at once. The credits are gathered from the models in use and go both into a text file and
 * into the side menu. The slides' pictures are only expected here; AddSlidePack adds them one at a
 * time, with a maker that draws when called.
 */
#include "content/tool/catalogue/Packs.h"
#include "content/tool/catalogue/Workshop.h"
#include "core/records/PageAssets.h"
#include "engine/assets/PackWriter.h"
#include "engine/pictures/Texture.h"
#include "engine/scenes/Prefab.h"
#include "engine/ui/Animator.h"
#include "engine/ui/Image.h"

#include <set>

namespace content {

namespace {

/// Who made which model, and under what licence.
std::string CreditsOf(const Workshop& workshop) {
    // Maps and sets keep licences, creators and names sorted and free of duplicates, so the text
    // does not depend on the order of the articles.
    std::map<std::string, std::map<std::string, std::set<std::string>>> works;  // by licence and creator
    // `use` is the sku of the article. It is part of the line, so a model that serves two articles
    // is listed once for each: "Chair (A-1), Chair (A-2)".
    const auto add = [&](const std::string& model, const std::string& use) {
        const ModelFiles::Listing& listing = workshop.models.Find(model);
        if (!listing.licence.empty())  // else it is the builder's own
            works[listing.licence][listing.creator].insert(fmt::format("{} ({})", listing.name, use));
    };
    for (const Article& article : workshop.range.articles)
        if (article.entry.Has("model")) article.entry.Telling([&] { add(article.entry["model"].Text(), article.sku); });

    std::string text =
        "The models come from the furniture libraries of Sweet Home 3D (www.sweethome3d.com), prepared by "
        "Emmanuel Puybaret / eTeks. Their sizes, materials and detail were changed.\n";
    for (const auto& [licence, creators] : works) {
        text += "\n" + licence + "\n";
        // A model without a known creator falls under the empty name, and its line then starts
        // with the models, without a colon.
        for (const auto& [creator, names] : creators)
            text += creator + (creator.empty() ? "" : ": ") + engine::Join({names.begin(), names.end()}, ", ") + "\n";
    }
    return text;
}

// The text begins with a line break. As the model credits end with one, a blank line separates the
// two in credits.txt.
constexpr std::string_view fontCredits = R"(
The fonts

Apache 2.0, https://www.apache.org/licenses/LICENSE-2.0
Google: Droid Sans Fallback, Material Icons

SIL Open Font License 1.1, https://openfontlicense.org
Google: Noto Sans, Noto Sans Arabic, Noto Sans Devanagari, Noto Sans Khmer, Noto Sans Lao, Noto Sans Myanmar, Noto Sans Thai

Free for any use
George Douros: Symbola
)";

// Serves the privacy page and the terms alike: any page with a list `items` whose entries have a
// title and a text in both languages.
List<JsonPrivacyInfo> ItemsOf(const Entry& page) {
    List<JsonPrivacyInfo> items;
    for (const Entry& item : page["items"].Items()) {
        const Words title = item["title"].InWords(), text = item["text"].InWords();
        items.push_back({title.en, title.th, TextAssetOf(text.en), TextAssetOf(text.th)});
    }
    return items;
}

List<Shared<engine::Sprite>> PicturesOf(const Build& build, const Entry& files) {
    List<Shared<engine::Sprite>> pictures;
    for (const Entry& file : files.Items()) {
        pictures.push_back(engine::Sprite::FromFile(engine::files::Read(build.Source("pictures/" + file.Text()))));
        // FromFile gives null for bytes that it cannot read as a picture. Failing on the entry
        // itself ties the message to the file's name in the list.
        if (!pictures.back()) file.Fail("this is no picture");
    }
    return pictures;
}

JsonTutorialInfio TutorialOf(const Build& build, const Entry& entry) {
    const Words title = entry["title"].InWords();
    JsonTutorialInfio tutorial{.tutorial_title = title.en, .tutorial_title_th = title.th};
    tutorial.tutorials_image = PicturesOf(build, entry["pictures"]["en"]);
    tutorial.tutorials_image_th = PicturesOf(build, entry["pictures"]["th"]);
    // The first English picture doubles as the icon, and both fields share one sprite. The English
    // list must therefore hold at least one picture.
    tutorial.tutorial_icon = tutorial.tutorials_image[0];
    return tutorial;
}

Shared<HamburgerMenuSO> SideMenuOf(const Build& build, const Entry& pages, const std::string& credits) {
    const auto asset = std::make_shared<HamburgerMenuSO>();
    // A reference into the asset, so everything set through it is part of what is returned.
    JsonHamburgerMenu& menu = asset->jsonHamburgerMenu;

    const Entry about = pages["about"];
    const Words text = about["text"].InWords(), address = about["address"].InWords();
    const std::vector<float> at = about["at"].Numbers(2);
    // The values are matched to the fields by position: English text and address, Thai text and
    // address, then the two numbers of `at`. A change to the order of the record's fields has to
    // be followed here.
    menu.jsonAboutUs = {text.en, address.en, text.th, address.th, at[0], at[1], "", about["email"].Text()};

    for (const Entry& item : pages["help"].Items()) {
        const Words question = item["title"].InWords(), answer = item["text"].InWords();
        menu.jsonHelp.jsonHelpInfos.push_back(
            {question.en, question.th, TextAssetOf(answer.en), TextAssetOf(answer.th)});
    }

    for (const Entry& entry : pages["tutorials"].Items())
        menu.jsonTutorial.jsonTutorialInfios.push_back(TutorialOf(build, entry));

    const Words privacy = pages["privacy"]["text"].InWords(), terms = pages["terms"]["text"].InWords();
    const Words updated = pages["updated"].InWords();
    // This replaces the whole record, its lists included, so the credits can only be added to the
    // terms afterwards.
    menu.jsonPrivacy = {TextAssetOf(privacy.en),
                        TextAssetOf(privacy.th),
                        ItemsOf(pages["privacy"]),
                        TextAssetOf(terms.en),
                        TextAssetOf(terms.th),
                        ItemsOf(pages["terms"]),
                        updated.en,
                        updated.th};
    const Words title = pages["terms"]["credits"].InWords();
    // The credits exist in one language, so the English and the Thai field share one asset.
    const Shared<engine::TextAsset> creators = TextAssetOf(credits);
    menu.jsonPrivacy.jsonTermInfos.push_back({title.en, title.th, creators, creators});
    return asset;
}

// The key serves as name and key both, and the two languages get the same font weight.
JsonTextAsset InBothLanguages(const std::string& key, const Words& words, const std::string& weight) {
    JsonTextAsset text;
    text.text_name = text.text_key = key;
    text.text_type = "text";
    text.dicTextValue = {{"EN", words.en}, {"TH", words.th}};
    text.dicFontWeight = {{"EN", weight}, {"TH", weight}};
    return text;
}

Shared<SuggestSO> SlidesOf(const Entry& pages) {
    const auto slides = std::make_shared<SuggestSO>();
    // Each slide yields two texts whose keys come from its own: "plan" gives "plan_title" in
    // weight 600 and "plan_detail" in weight 400.
    for (const auto& [key, slide] : pages["slides"].Pairs())
        slides->suggests.push_back({key, InBothLanguages(key + "_title", slide["title"].InWords(), "600"),
                                    InBothLanguages(key + "_detail", slide["text"].InWords(), "400")});
    return slides;
}

void AddTourPacks(Build& build) {
    const Entry tours = Entry::Load(build.Source("catalogue/tours.yaml"));
    const auto dictionary = std::make_shared<TutorialDicSO>();
    for (const auto& [panel, steps] : tours["texts"].Pairs()) {
        JsonTutorialDic texts;
        // Both languages share one dictionary per panel. The English text has the step's own key
        // and the Thai one the key that InThai makes of it, so a reader must use the same function
        // to find it.
        for (const auto& [step, entry] : steps.Pairs()) {
            const Words words = entry.InWords();
            texts.dicString.Add(step, words.en);
            texts.dicString.Add(TutorialDicSO::InThai(step), words.th);
        }
        dictionary->dicJsonTutorialDic.Add(panel, texts);
    }
    build.AddPack("tutorial/dictionary", engine::WritePack({dictionary}));

    const auto pager = std::make_shared<TutorialSO>();
    // One list of pictures serves both languages, unlike the tutorials of the side menu.
    pager->tutorial_images = PicturesOf(build, tours["pictures"]);
    build.AddPack("tutorial/function", engine::WritePack({pager}));
}

/// The animator's own element breathes, whatever it shows.
Shared<engine::AnimatorController> Breathing(float seconds) {
    const auto animation = std::make_shared<engine::AnimatorController>();
    engine::AnimationState& state = animation->states.emplace_back();
    state.name = "waiting";
    state.seconds = seconds;
    state.loops = true;
    // Both tracks start and end at 1, so the loop closes without a jump. Halfway, the element has
    // faded to 0.45 and shrunk to 0.94.
    state.tracks = {{.element = "", .value = "alpha", .keys = {1, 0.45f, 1}},
                    {.element = "", .value = "scale", .keys = {1, 0.94f, 1}}};
    return animation;
}

// `sprite` may be null: AddSlidePack builds such a slide to learn the bytes of the layout alone.
engine::Bytes SlideShowing(const Shared<engine::Sprite>& sprite) {
    engine::Element slide("picture");
    slide.SetPlace(engine::Placement::Filling());
    const auto image = slide.Add<engine::Image>();
    image->SetSprite(sprite);
    image->SetRadius(24);
    return engine::WritePack({engine::Prefab::Of(slide)});
}

}  // namespace

void AddSlidePack(Build& build, const std::string& slide, const KeptPicture& picture) {
    // The recipe joins that of the picture with the bytes of a slide without one. So a change to
    // the layout or to the way slides are stored changes it too, and finding this out takes no
    // drawing of the slow picture.
    build.AddPack("onboarding/" + slide, picture.recipe.With(engine::AsText(SlideShowing(nullptr))),
                  [&build, picture] { return SlideShowing(engine::Sprite::FromFile(picture.File(build))); });
}

void AddPagePacks(Build& build, const Workshop& workshop) {
    const Entry pages = Entry::Load(build.Source("catalogue/pages.yaml"));
    build.AddPack("animation/houseloading", engine::WritePack({Breathing(1.4f)}));
    build.AddPack("animation/rendering", engine::WritePack({Breathing(2)}));
    build.AddPack("suggest/slide", engine::WritePack({SlidesOf(pages)}));
    // The expectation carries the slide's place in pages.yaml, so that a slide without a pack can
    // be traced to its entry.
    for (const auto& [key, slide] : pages["slides"].Pairs()) build.ExpectPack("onboarding/" + key, slide.Where());

    const std::string credits = CreditsOf(workshop);
    // The font credits go into the file only; the side menu gets the part about the models.
    build.AddFile("credits.txt", engine::ToBytes(credits + std::string(fontCredits)));
    build.AddPack("text/hamburgermenu", engine::WritePack({SideMenuOf(build, pages, credits)}));
    AddTourPacks(build);
}

}  // namespace content
