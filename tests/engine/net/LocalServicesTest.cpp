#include "engine/device/Device.h"
#include "engine/net/Database.h"
#include "engine/net/Services.h"
#include "tests/support/LoopTest.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

using namespace engine;

namespace {

class LocalServicesTest : public test::LoopTest {
protected:
    ~LocalServicesTest() override { DisconnectServices(); }

    /// What a server of another version would have said.
    void Relabel(const std::string& version) const {
        const Path line = folder / "services/address";
        files::Write(line, Replace(files::ReadText(line), device::Version(), version));
    }
};

TEST_F(LocalServicesTest, AnOlderServerStaysForTheOlderProgramAndThenGivesWay) {
    const ServiceStart start{folder};
    ConnectServices(start);
    WaitFor(DatabaseRoot().Child("a").SetValue(1));
    const int olderProgram = open((folder / "services/users").c_str(), O_RDWR | O_CLOEXEC);
    flock(olderProgram, LOCK_SH);
    Relabel("0.9.12");
    ConnectServices(start);
    const Listening listening = DatabaseRoot().Child("b").Listen({});  // as programs have many
    EXPECT_FALSE(WaitUntil([] { return Services().version != "0.9.12"; }, 5));
    EXPECT_EQ(WaitFor(DatabaseRoot().Child("a").Get()).Text(), "1");

    close(olderProgram);
    EXPECT_TRUE(WaitUntil([] { return Services().version == device::Version(); }, 20));
    EXPECT_EQ(WaitFor(DatabaseRoot().Child("a").Get()).Text(), "1");
}

}  // namespace
