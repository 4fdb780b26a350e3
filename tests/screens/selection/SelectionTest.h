#pragma once
#include "engine/ui/Hand.h"
#include "screens/selection/SelectViewController.h"
#include "tests/support/CoreTest.h"

namespace test {

/// A test on the real screens, with the sample catalogue. Its packs wait on the server.
class SelectionTest : public CoreTest {
public:
    SelectionTest();
    ~SelectionTest() override;

    JsonControlProject& Projects() { return Catalogue().jsonControlProject; }
    static Zimbrel_Zaduv::SelectViewController& Hub() { return *Zimbrel_Zaduv::SelectViewController::instance; }
    static bool IsShown(std::string_view view);
    /// Taps, and lets lists fill and pictures come.
    void Tap(std::string_view path);
    /// The card of the feed that leads to this house.
    JsonCardInfo CardOf(const std::string& house_sku);
    /// As a card of the feed does.
    void OpenHouse(const std::string& house_sku);

    /// The manifests no longer list it.
    void Withdraw(const std::string& key) { data->jsonControlAsset->dicAssetDownload.Remove(key); }
    /// Until `held` is emptied, that pack stays on its way.
    std::string held;
    /// Asked before the server is.
    std::function<std::optional<engine::TransferEnd>(const engine::HttpRequest&)> answer;
    std::vector<std::string> opened;  ///< the addresses that went to the browser
};

}  // namespace test
