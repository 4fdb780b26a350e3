#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "tests/support/Damage.h"
#include "tests/support/DiskSpace.h"
#include "tests/support/HungDisk.h"
#include "tests/support/LoopTest.h"

#include <sys/wait.h>

#include <csignal>
#include <thread>

namespace {

using namespace engine;
using testing::ElementsAre, testing::IsEmpty;

struct Files : test::LoopTest {};

TEST_F(Files, AFileCanStandBesideAFolderOfItsNameWhicheverCameFirst) {
    for (const char* key : {"bg/environment", "bg/environment/floor1", "house/room/a", "house/room"})
        files::Write(folder / key, key);
    const auto keys = files::ListBelow(folder);
    EXPECT_THAT(keys, ElementsAre("bg/environment", "bg/environment/floor1", "house/room", "house/room/a"));
    for (const std::string& key : keys) {
        EXPECT_EQ(files::ReadText(folder / key), key);
        EXPECT_EQ(files::Length(folder / key), std::ssize(key));
    }
    EXPECT_TRUE(files::Remove(folder / "bg/environment"));
    EXPECT_FALSE(files::Remove(folder / "bg/environment"));
    files::RemoveFolder(folder / "house/room");
    EXPECT_THAT(files::ListBelow(folder), ElementsAre("bg/environment/floor1", "house/room"));
}

TEST_F(Files, KeysFromOutsideStayBelowTheirFolder) {
    for (const char* key : {"", "/etc/passwd", "..", "a/../../b", "a//b", "a/", ".", "a\\..\\b", "a\nb", "a/.@file"})
        EXPECT_THROW(files::Below(folder, key), std::invalid_argument) << key;
    EXPECT_FALSE(files::IsSafeKey(std::string_view("a\0b", 3)));
    for (const char* key : {"a", "house/h1/room/living room", "a..b/.c", "บ้าน/ห้อง.jpg"})
        EXPECT_EQ(files::Below(folder, key), folder / key);
}

TEST_F(Files, AWriterThatIsNotCommittedLeavesTheOldFile) {
    files::Write(folder / "design", "old");
    files::Writer(folder / "design").Append(AsBytes("half of the n"));
    EXPECT_EQ(files::ReadText(folder / "design"), "old");
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder), {}), 1);
}

TEST_F(Files, WritersThatAreKilledAtAnyMomentLeaveOnlyWholeFiles) {
    constexpr std::size_t length = 300'000;
    const auto startWriter = [&](char first) {
        const pid_t child = fork();
        if (child != 0) return child;
        for (char letter = first;; ++letter) files::Write(folder / "file", std::string(length, letter));
    };
    files::Write(folder / "file", std::string(length, 'a'));
    for (int round = 0; round < 60; ++round) {
        const std::array writers{startWriter('b'), startWriter('n')};
        std::this_thread::sleep_for(std::chrono::microseconds(500 + 137 * round));
        for (const pid_t writer : writers) kill(writer, SIGKILL), waitpid(writer, nullptr, 0);
        ASSERT_THAT(files::ListBelow(folder), ElementsAre("file"));
        for (const auto& entry : std::filesystem::directory_iterator(folder)) {
            const std::string text = files::ReadText(entry.path());
            ASSERT_TRUE(text == std::string(length, text[0])) << entry.path();
        }
    }
}

TEST_F(Files, PreferencesLastFromRunToRunInAFileOfTheirOwnersAlone) {
    preferences::SetString("access_token", "secret");
    preferences::SetString("token_type", "");
    preferences::SetString("pass_suggest", "a text at first");
    preferences::SetInt("pass_suggest", 1);
    preferences::Delete("never set");
    preferences::Reload();
    EXPECT_EQ(preferences::GetString("access_token"), "secret");
    EXPECT_TRUE(preferences::Has("token_type"));
    EXPECT_EQ(preferences::GetInt("pass_suggest"), 1);
    preferences::Delete("pass_suggest");
    preferences::Reload();
    EXPECT_FALSE(preferences::Has("pass_suggest"));
    EXPECT_EQ(std::filesystem::status(device::DataFolder() / "preferences.json").permissions(),
              std::filesystem::perms(0600));
}

TEST_F(Files, WhoSetsAPreferenceWaitsForNoDiskUnlessItMustBeThere) {
    const Path file = device::DataFolder() / "preferences.json";
    std::optional<Task<>> kept;
    {
        const test::HungDisk disk;
        preferences::SetString("access_token", "secret");
        kept = AllOnDisk();
        disk.Pass(1);
        EXPECT_EQ(preferences::GetString("access_token"), "secret");
        EXPECT_FALSE(kept->IsDone() || files::Exists(file));
    }
    Finish(std::move(*kept));
    EXPECT_THAT(files::ReadText(file), testing::HasSubstr("secret"));

    std::filesystem::create_hard_link(file, folder / "same");
    preferences::SetString("access_token", "secret");
    Finish(AllOnDisk());
    EXPECT_TRUE(std::filesystem::equivalent(file, folder / "same")) << "it is written again, and nothing has changed";
}

TEST_F(Files, ProgramsThatRunSideBySideKeepEachOthersPreferences) {
    preferences::SetString("access_token", "secret");
    FinishBackgroundWork();
    const Path file = device::DataFolder() / "preferences.json";
    const std::string before = files::ReadText(file);
    preferences::Delete("access_token");
    preferences::SetString("push_token", "ours");
    FinishBackgroundWork();
    files::Write(file, before);  // the other one has signed in again
    preferences::SetString("language", "TH");
    preferences::Reload();
    EXPECT_EQ(preferences::GetString("access_token"), "secret");
    EXPECT_EQ(preferences::GetString("language"), "TH");
}

TEST_F(Files, APreferenceThatIsDeletedIsGoneThoughTheDiskIsFull) {
    preferences::SetString("access_token", "secret");
    preferences::SetString("language", "TH");
    FinishBackgroundWork();
    {
        const test::DiskSpace none(0);
        preferences::Delete("access_token");
        FinishBackgroundWork();
    }
    EXPECT_THAT(TakeErrors(), ElementsAre(testing::HasSubstr("not kept")));
    preferences::SetInt("pass_suggest", 1);
    preferences::Reload();
    EXPECT_EQ(preferences::GetString("language"), "TH") << "kept until there was room again";
    {
        const test::DiskSpace none(0);
        preferences::Delete("language");
        FinishBackgroundWork();
    }
    TakeErrors();
    preferences::Reload();
    EXPECT_FALSE(preferences::Has("access_token") || preferences::Has("language"));
}

TEST_F(Files, PreferencesThatTheirUserMayNotReadAreReplacedAndThoseThatOnlyFailAreNot) {
    const Path file = device::DataFolder() / "preferences.json";
    files::MakeFolder(file.parent_path());
    for (const auto& [unreadable, isKept] :
         {std::pair("/proc/self/mem", true), {"/proc/sys/vm/compact_memory", false}}) {
        std::filesystem::create_symlink(unreadable, file);  // for root, too
        preferences::SetString("language", "TH");
        preferences::Reload();
        EXPECT_EQ(std::filesystem::is_symlink(file), isKept);
        EXPECT_EQ(preferences::Has("language"), !isKept);
        files::Remove(file);
        preferences::Reload();
        TakeErrors();
    }
}

TEST_F(Files, DamagedPreferencesBeginAnewAndTheLogKeepsTheirSecret) {
    const Path file = device::DataFolder() / "preferences.json";
    preferences::SetString("access_token", "secret");
    preferences::SetInt("pass_suggest", 1);
    FinishBackgroundWork();
    const std::string whole = files::ReadText(file);
    std::mt19937 random(8);
    int refused = 0;
    for (int round = 0; round < 500; ++round) {
        files::Write(file, test::Damaged(whole, random));
        preferences::Reload();
        const bool hasToken = preferences::Has("access_token");
        for (const std::string& error : TakeErrors()) {
            ++refused;
            EXPECT_FALSE(hasToken || Contains(error, "secret")) << error;
        }
    }
    EXPECT_GT(refused, 100);

    files::Write(file, whole);
    preferences::Reload();
    ASSERT_TRUE(preferences::Has("access_token"));
    files::Write(file, whole.substr(1));
    preferences::Delete("access_token");
    Finish(AllOnDisk());
    EXPECT_FALSE(Contains(files::ReadText(file), "secret")) << "she has signed out";
    TakeErrors();
}

}  // namespace
