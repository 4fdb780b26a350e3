/*
 * Checks that the log file holds its last line whether the program ends by exit, by FinishLog or
 * by a signal, and that a stuck disk delays only the end. Each ending runs in the child process of
 * a death test, and the parent then reads the files left in the folder.
 */
#include "tests/support/LoopTest.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <csignal>

namespace {

using namespace engine;
using testing::ExitedWithCode;

struct LogFile : test::LoopTest {
    /// Megabytes of lines take any disk a moment.
    void Fill(int megabytes) const {
        const LogDiversion toTheFile({});
        OpenLogFile(file);
        for (int i = 0; i < megabytes * 1000; ++i) Log(std::string(1000, 'x'));
        Log("the last line");
    }

    const Path file = folder / "data/a.log", former = folder / "data/a.1.log";
};

TEST_F(LogFile, HasTheLastLineHoweverTheProgramEnds) {
    const std::string old(1'500'000, 'o');
    const auto end = [&](auto how) {
        // The old file has 1.5 MB and Fill adds about one more, so the old text is expected to
        // have moved to a.1.log.
        files::Write(file, old);
        Fill(1);
        how();
    };
    const auto check = [&] {
        EXPECT_TRUE(files::ReadText(file).ends_with("I the last line\n"));
        EXPECT_TRUE(files::ReadText(former).starts_with(old)) << "no file grows for ever";
    };
    EXPECT_EXIT(end([] { std::exit(3); }), ExitedWithCode(3), "");
    check();
    EXPECT_EXIT(end([] { FinishLog(), std::_Exit(3); }), ExitedWithCode(3), "");
    check();
    for (const int signal : {SIGABRT, SIGSEGV}) {
        EXPECT_DEATH(end([=] { raise(signal); }), "");
        check();
    }
}

TEST_F(LogFile, HoldsUpNobodyButTheEndWhileTheDiskHangs) {
    files::MakeFolder(file.parent_path());
    ASSERT_EQ(mkfifo(file.c_str(), 0600), 0);
    // With a reader already there a writer can open the pipe, but as nothing is read, writing
    // stalls once the pipe is full.
    const int neverRead = open(file.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
    const auto begun = std::chrono::steady_clock::now();
    // If the child hangs, the alarm kills it after 20 seconds and the exit code is not 3.
    EXPECT_EXIT((alarm(20), Fill(4), std::exit(3)), ExitedWithCode(3), "");
    EXPECT_GT(std::chrono::steady_clock::now() - begun, std::chrono::milliseconds(900)) << "the end gives it a moment";
    close(neverRead);
}

}  // namespace
