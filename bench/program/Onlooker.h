/// The real program in a real window on a screen of its own, used by a mouse and watched from outside.
#pragma once
#include "engine/Engine.h"

#include <glm/glm.hpp>

#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/shm.h>
#include <sys/wait.h>
#include <chrono>
#include <csignal>
#include <cstring>

// Last: their macros take everyday words.
#include <X11/Xutil.h>
#include <X11/extensions/XShm.h>
#include <X11/extensions/XTest.h>
#include <X11/extensions/Xdamage.h>

namespace bench {

using Clock = std::chrono::steady_clock;

inline double SecondsSince(Clock::time_point then) {
    return std::chrono::duration<double>(Clock::now() - then).count();
}

/// A process that is talked to in lines, and ends with this object.
class Child {
public:
    // Child reads its commands from one pipe and writes its answers to another; this side keeps
    // the opposite ends.
    explicit Child(const std::vector<std::string>& words) {
        int in[2], out[2];
        // Close-on-exec keeps these ends out of other children, where they would hold the pipes
        // open. The copies that adddup2 makes do not carry the flag and so reach the new program.
        if (pipe2(in, O_CLOEXEC) != 0 || pipe2(out, O_CLOEXEC) != 0) throw std::runtime_error("no pipe can be had");
        posix_spawn_file_actions_t actions;
        posix_spawn_file_actions_init(&actions);
        posix_spawn_file_actions_adddup2(&actions, in[0], STDIN_FILENO);
        posix_spawn_file_actions_adddup2(&actions, out[1], STDOUT_FILENO);
        std::vector<char*> arguments;
        for (const std::string& word : words) arguments.push_back(const_cast<char*>(word.c_str()));
        arguments.push_back(nullptr);
        // The failure is the returned number, not errno. The current environment is passed on,
        // including a DISPLAY set shortly before.
        const int failure = posix_spawnp(&id, arguments[0], &actions, nullptr, arguments.data(), environ);
        posix_spawn_file_actions_destroy(&actions);
        // The child's ends must be closed here: with out[1] still open, Hear would wait forever
        // after the child has ended.
        close(in[0]), close(out[1]);
        input = in[1], output = out[0];
        if (failure) throw std::runtime_error(words[0] + " cannot be started");
    }
    Child(const Child&) = delete;
    ~Child() {
        // The child is asked to end and then waited for, so none is left as a zombie; the wait
        // lasts as long as the child takes.
        kill(id, SIGTERM);
        waitpid(id, nullptr, 0);
        close(input), close(output);
    }

    void Say(const std::string& line) const { dprintf(input, "%s\n", line.c_str()); }
    std::string Hear() const {
        std::string line;
        // Reading letter by letter takes nothing beyond the line, so no rest has to be kept for
        // the next call. It blocks until a line is complete.
        for (char letter = 0; read(output, &letter, 1) == 1; line += letter)
            if (letter == '\n') return line;
        throw std::runtime_error("the program has ended");
    }
    // Covers all threads of the child since its start, so callers take the difference of two
    // calls. It is 0 if the clock cannot be had.
    double ProcessorSeconds() const {
        clockid_t clock = 0;
        timespec time{};
        if (clock_getcpuclockid(id, &clock) == 0) clock_gettime(clock, &time);
        return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
    }

private:
    pid_t id = 0;
    int input = -1, output = -1;
};

/// A hidden screen that programs started after it open their windows on. Places are pixels from its upper left corner.
class Onlooker {
public:
    explicit Onlooker(glm::ivec2 size)
        : server({"Xvfb", "-displayfd", "1", "-screen", "0", fmt::format("{}x{}x24", size.x, size.y), "-nolisten",
                  "tcp"}) {
        // The server picks a free display and writes its number once it is ready, so this also
        // waits for it. Programs started later inherit the variable.
        setenv("DISPLAY", (":" + server.Hear()).c_str(), true);
        connection = XOpenDisplay(nullptr);
        if (!connection) throw std::runtime_error("the hidden screen does not answer");
        // The image has no pixels yet: it is made first because its line length decides how large
        // the shared memory must be.
        image = XShmCreateImage(connection, DefaultVisual(connection, 0), 24, ZPixmap, nullptr, &memory,
                                unsigned(size.x), unsigned(size.y));
        seen.resize(std::size_t(image->bytes_per_line * image->height));
        memory.shmid = shmget(IPC_PRIVATE, seen.size(), IPC_CREAT | 0600);
        memory.shmaddr = image->data = static_cast<char*>(shmat(memory.shmid, nullptr, 0));
        XShmAttach(connection, &memory);
        // The server must have attached the memory before it is marked for removal. After that the
        // memory goes with its last user, even if this process is killed.
        XSync(connection, False);
        shmctl(memory.shmid, IPC_RMID, nullptr);
        int unused = 0;
        XDamageQueryExtension(connection, &unused, &unused);
        // This kind reports when the damage turns from none to some, and then keeps silent until
        // the damage is subtracted.
        damage = XDamageCreate(connection, DefaultRootWindow(connection), XDamageReportNonEmpty);
    }
    Onlooker(const Onlooker&) = delete;
    ~Onlooker() {
        XDestroyImage(image);
        shmdt(memory.shmaddr);
        XCloseDisplay(connection);
    }

    void MoveMouse(glm::vec2 to) const {
        XTestFakeMotionEvent(connection, 0, int(to.x), int(to.y), 0);
        // Without the flush the event would wait in the connection's buffer and the mouse would
        // move late.
        XFlush(connection);
    }
    void SetButton(bool isDown) const {
        XTestFakeButtonEvent(connection, Button1, isDown, 0);
        XFlush(connection);
    }

    /// True as soon as the screen shows other pixels than at the last call; false where it does not until then.
    bool SeesNewPicture(Clock::time_point until) {
        // Something may be drawn without changing a pixel; then the wait goes on. The limit is a
        // point in time, so such rounds do not prolong it.
        while (IsDrawnOn(until)) {
            // Subtracting comes before fetching: what is drawn in between is then reported anew,
            // and at worst the same picture is compared twice.
            XDamageSubtract(connection, damage, None, None);
            XShmGetImage(connection, DefaultRootWindow(connection), image, 0, 0, AllPlanes);
            if (std::memcmp(seen.data(), image->data, seen.size()) == 0) continue;
            std::memcpy(seen.data(), image->data, seen.size());
            return true;
        }
        return false;
    }
    /// 0xRRGGBB, in that picture.
    unsigned long ColorAt(glm::ivec2 at) const { return XGetPixel(image, at.x, at.y); }

private:
    bool IsDrawnOn(Clock::time_point until) const {
        while (XPending(connection) == 0) {
            // Rounded up, since 0.4 ms cut down to 0 would end the wait too early.
            const auto left = std::chrono::ceil<std::chrono::milliseconds>(until - Clock::now());
            pollfd socket{ConnectionNumber(connection), POLLIN, 0};
            if (left.count() <= 0 || poll(&socket, 1, int(left.count())) == 0) return false;
        }
        // The events merely say that something was drawn, so all that wait are dropped together
        // and one look at the screen answers them.
        for (XEvent event; XPending(connection) > 0;) XNextEvent(connection, &event);
        return true;
    }

    // As the first member the server is destroyed last, after the connection to it has been
    // closed.
    Child server;
    ::Display* connection = nullptr;
    XShmSegmentInfo memory{};
    XImage* image = nullptr;
    Damage damage = 0;
    std::vector<char> seen;
};

}  // namespace bench
