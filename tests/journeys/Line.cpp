// A customer's line for journeys: a program that names these settings reaches the services only as well as the line
// lets it. It prints them once it is ready, and runs until it is ended.
#include "engine/base/Files.h"
#include "engine/records/Json.h"
#include "tests/support/Relay.h"

#include <unistd.h>
#include <CLI/CLI.hpp>

int main(int count, char** words) {
    test::Line line;
    std::string settings;
    CLI::App program("A line between an application and its services, as customers have one");
    program.add_option("settings", settings, "The services' settings")->required()->check(CLI::ExistingFile);
    program.add_option("--answers-after", line.answerDelay, "Seconds");
    program.add_option("--down", line.down, "Bytes a second");
    program.add_option("--up", line.up, "Bytes a second");
    program.add_option("--streams-speak-for", line.streamsSpeakFor, "Seconds, and then they are silent for good");
    program.add_option("--gap", line.gap, "Seconds in which nothing passes, and on open streams for as long again");
    program.add_option("--gap-every", line.gapEvery, "Seconds from the end of a gap to the next one");
    CLI11_PARSE(program, count, words);

    const auto services = engine::Read<engine::ServiceSettings>(engine::files::ReadText(settings));
    const test::Relay relay(line, services.database);
    std::puts(engine::Write(relay.Through(services)).c_str());
    std::fflush(stdout);
    pause();
}
