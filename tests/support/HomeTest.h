#pragma once
#include "engine/ui/Hand.h"
#include "tests/support/CoreTest.h"

namespace test {

/// The real application with the sample houses and nobody signed in. Products and inspirations are each test's own, and
/// no picture can be loaded.
class HomeTest : public CoreTest {
public:
    using Names = std::vector<std::string>;

    HomeTest();

    /// Up to Home, with its lists filled.
    void SignIn(const MemoryServices::User& who);
    void SignIn() { SignIn(nok); }
    void SignOut();
    /// Taps, and waits for what follows.
    void Tap(const std::string& path);
    void Settle() { Pass(0.7); }
    /// A tab of the bottom menu, which may have to be built first.
    void OpenTab(const std::string& name);

    /// With its entries in the indexes that the catalogue tab reads.
    void Offer(const std::string& sku, const std::string& view, const std::string& category, const std::string& brand,
               const std::string& type);
    /// Of a house's living room. `isReady` is the catalogue's word for it.
    JsonInspiration& Inspire(const std::string& sku, int id, const std::string& house, const std::string& style,
                             const std::string& isReady = "Yes");

    /// A node below the user's.
    static std::string NodeOf(const MemoryServices::User& who, const std::string& path);
    static bool IsShown(const std::string& path) { return engine::hand::Find(path); }
    static std::string Read(const std::string& path) { return engine::Trim(engine::hand::Read(path)); }
    /// Of the cells in sight, in the list's order: what their elements of that name say.
    static Names Cells(const std::string& list, const std::string& part = "Name");
    static std::string PictureOf(const std::string& path);  ///< the key that it is bound to
    template <class T> static Ref<T> The() { return engine::world.Root().FindInChildren<T>(engine::Hidden::Include); }
    /// As TakeErrors, without those about pictures.
    Names Errors();

    const MemoryServices::User nok = services.AddUser("nok@example.com"), dao = services.AddUser("dao@example.com");

protected:
    void TearDown() override;
};

}  // namespace test
