#pragma once
#include "core/Common.h"
#include "engine/ui/UserInterface.h"

namespace CLI {
class App;
}

/// A program from its start to its end: services, window, scenes, loop. All else is started by those scenes.
class Application {
public:
    struct Options {
        engine::Path dataFolder;    ///< empty: the user's
        engine::Path servicesFile;  ///< names hosted services; empty: as engine/net/Services.h says
        engine::WindowSettings window{.title = "Zimbrel"};
        List<std::string> scenes{"Main"};  ///< loaded in this order, side by side
        std::string script;                ///< is played, and ends the program; empty: the user has it
        std::string log = "zimbrel.log";   ///< in the data folder
        bool draws = true;                 ///< false: it needs no display
        bool isCustomer = false;           ///< it takes none of the local services' secrets

        /// Has the command line set them.
        void Describe(CLI::App& line);
    };

    /// Reads the command line and runs. Whatever goes wrong is said in a sentence, and in the exit code.
    static int Main(int count, char** arguments);

    explicit Application(Options options) : options(std::move(options)) {}
    /// Returns when the window is closed, the program is told to end, or the script is over: false where that failed.
    /// Throws where the program cannot start. `prepare` comes between the loading of the scenes and their first frame.
    bool Run(const std::function<void()>& prepare);

private:
    void Connect() const;
    void LoadScenes() const;
    Task<> Play();

    Options options;
    bool isScriptDone = false;
};
