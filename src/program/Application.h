#pragma once
#include "core/Common.h"
#include "engine/ui/UserInterface.h"

/// The program from its start to its end: services, window, scenes, loop. All else is started by those scenes.
class Application {
public:
    struct Options {
        engine::Path dataFolder;    ///< empty: the user's
        engine::Path servicesFile;  ///< names hosted services; empty: as engine/net/Services.h says
        engine::WindowSettings window{.title = "Zimbrel"};
        List<std::string> scenes{"Main"};  ///< loaded in this order, side by side
        std::string script;                ///< is played, and ends the program; empty: the user has it
    };

    /// Reads the command line and runs. Whatever goes wrong is said in a sentence, and in the exit code.
    static int Main(int count, char** arguments);

    explicit Application(Options options) : options(std::move(options)) {}
    /// Returns when the window is closed, the program is told to end, or the script is over: false where that failed.
    /// Throws where the program cannot start.
    bool Run();

private:
    void Connect() const;
    void LoadScenes() const;
    Task<> Play();

    Options options;
    bool isScriptDone = false;
};
