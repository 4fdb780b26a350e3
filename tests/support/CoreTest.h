#pragma once
#include "core/hub/ScreenController.h"
#include "core/state/DataManagement.h"
#include "core/state/SettingApp.h"
#include "core/state/UserManagement.h"
#include "tests/support/LoopTest.h"
#include "tests/support/MemoryServices.h"
#include "tests/support/ScriptedDesktop.h"

namespace test {

/// A test of product code, as things stand after the start-up update: the core's singletons of the current generation
/// are there with the asset store and its queue, the services run in memory, the catalogue is empty, and user 7 is
/// signed in with the living room of house h1 selected.
class CoreTest : public LoopTest {
public:
    enum class Screens {
        None,  ///< events and popups are only noted
        Real   ///< the application's main scene, with all its views and singletons; its own update never begins
    };
    explicit CoreTest(Screens screens = Screens::None);

    JsonZimbrel& Catalogue() { return data->patch->jsonZimbrel; }
    /// Enters a piece of furniture with one variant, and its sub-category "Sofa". The reference holds until the next
    /// one.
    JsonProduct& AddProduct(const std::string& sku, float price);
    /// Puts a pack on the device and into its manifest.
    void InstallPack(const std::string& key, const Bytes& pack);
    /// Puts a pack on the server and on the download list.
    void PublishPack(const std::string& key, const Bytes& pack);

    /// The result popups so far, each as "title -> description".
    std::vector<std::string> ResultPopups();

    MemoryServices services;
    ScriptedDesktop desktop;
    std::vector<std::string> events;  ///< the screen events so far

    Ref<Zimbrel_Zaduv::SettingApp> settings;
    Ref<Zimbrel_Zaduv::DataManagement> data;
    Ref<Zimbrel_Zaduv::UserManagement> user;
    Ref<Zimbrel_Zaduv::ScreenController> hub;  ///< without screens it has a main camera, an overlay and a spinner

private:
    void AddSingletons();
    void LoadMainScene();

    engine::Subscription listening;
};

}  // namespace test
