/// How the real program follows a real mouse, and how soon it shows a room. Run it on a machine at rest.
#include "bench/Ratio.h"
#include "core/records/Designs.h"

#include <numbers>

#include "bench/program/Onlooker.h"

namespace {

using bench::Clock;
using std::filesystem::path;
using namespace std::chrono_literals;

// One move each 8 ms for 4 s makes 499 moves, as the first comes after 8 ms and none at the end
// itself.
constexpr auto gestureTime = 4s;
constexpr auto mousePeriod = 8ms;
constexpr double samePicture = 0.004;  ///< seconds: a large one arrives in several parts
constexpr double longestGap = 0.05, longestEntry = 1.5;
constexpr unsigned long roomGround = 0xE4E9F1;
constexpr const char* sofa = "product:SF001";

/// One run of the program, in a window that fills the screen.
class Visit {
public:
    // The program is looked for beside this executable. Its script is its standard input, so it
    // takes steps from Say for as long as the visit lasts.
    Visit(glm::ivec2 size, const path& folder)
        : size(size),
          folder(folder),
          onlooker(size),
          program({std::filesystem::canonical("/proc/self/exe").replace_filename("zimbrel"), "--data", folder / "data",
                   "--size", fmt::format("{}x{}", size.x, size.y), "--script", "-"}) {}

    /// Returns when the steps are done.
    void Play(const std::string& steps) {
        program.Say(steps);
        // The steps are carried out in order, so the answer to a question asked after them means
        // that they are done. The answer must be read even though it is not used, or the next
        // Where would get it.
        Where("0,0");
    }

    void MeasureEntry() {
        Play("wait 3");
        const Clock::time_point asked = Clock::now();
        const double worked = program.ProcessorSeconds();
        // Say instead of Play: the clock has to stop when the screen shows the room, not when the
        // program answers.
        program.Say("room H1 livingroom");
        // The room counts as shown once its ground colour stands at the middle of the upper edge.
        // No new picture by a minute after asking is an error.
        while (onlooker.ColorAt({size.x / 2, 2}) != roomGround)
            if (!onlooker.SeesNewPicture(asked + 60s)) throw std::runtime_error("the room was not shown");
        const double seconds = bench::SecondsSince(asked);
        bench::Report(fmt::format("{}x{} into the room: {:.2f} s / {} s (CPU {:.1f} s)", size.x, size.y, seconds,
                                  longestEntry, program.ProcessorSeconds() - worked),
                      seconds / longestEntry, 1);
    }

    // A gesture that misses its target could still show a fine rate, so the drag must change the
    // design, and the turn must move the sofa on the screen.
    void MeasureGestures(const std::string& room, double wantedRate) {
        Play(fmt::format("hide ViewLesson; tap {}; hide ProductLesson", sofa));
        ComeToRest();
        const std::string design = Design();
        // The circle starts on the sofa itself and has its middle a tenth of the shorter side
        // below: 54 pixels in a window 540 wide.
        Measure(room + "drag", wantedRate, Where(sofa), {0, 0.1f});
        if (Design() == design) throw std::runtime_error("the sofa was not moved");

        // At once, while the light of the drop is still being worked out.
        const glm::vec2 before = Where(sofa);
        Measure(room + "turn", wantedRate, Where("50%,25%"), {0.1f, 0});
        if (Where(sofa) == before) throw std::runtime_error("the view was not turned");

        Play("tap Views/Walk");
        ComeToRest();
        Measure(room + "walk", wantedRate, Where("25%,40%"), {0.1f, 0}, true);
        Play("tap Walk/Leave; tap History/Undo");
    }

    /// Adds copies of the room's small pieces, in rows along its front.
    void FillRoom(std::size_t count) {
        engine::List<std::string> lines = engine::Split(engine::Trim(Design()), "\n");
        std::erase_if(lines, [](const std::string& line) { return !engine::Contains(line, "original_sku"); });
        // The last two are tall: near the sofa they would take its taps.
        constexpr std::array small{"TN049", "TN053", "TN050", "TN249", "FL224", "TN029", "LS161", "FL201"};
        // Pieces already in the design count as well: a design of 60 asked for 200 gets 140 more,
        // and one that has enough gets none.
        for (int i = 0; lines.size() < count; ++i) {
            JsonProductValue piece;
            // The first twenty pieces go through all eight kinds, later ones through the first
            // six: i = 19 takes TN249, i = 22 takes FL224.
            piece.original_sku = small[std::size_t(i) % (small.size() - (i < 20 ? 0 : 2))];
            const int inRow = count > 100 ? 15 : 10;  // these rows reach through the whole room
            const float apart = 5.4f / float(inRow);
            // With ten in a row they stand 0.54 apart, from x -2.45 to 2.41; with fifteen it is
            // 0.36, up to 2.59. Rows lie slightly further apart than the pieces within them.
            piece.position = {-2.45f + apart * float(i % inRow), 0, -2.4f + 1.02f * apart * float(i / inRow)};
            piece.defaultLayer = "Floor";
            lines.push_back(engine::Write(piece));
        }
        engine::files::Write(folder / "full", engine::Join(lines, "\n"));
        Play(fmt::format("furnish {}", (folder / "full").string()));
    }

    void MeasureTurn(const std::string& room, double wantedRate) {
        ComeToRest();
        Measure(room + "turn", wantedRate, Where("50%,25%"), {0.1f, 0});
    }

private:
    glm::vec2 Where(const std::string& target) {
        program.Say("where " + target);
        // The answer is two numbers with a space between, in the pixels that MoveMouse takes.
        const auto numbers = engine::Split(program.Hear(), " ");
        return {std::stof(numbers[0]), std::stof(numbers[1])};
    }

    std::string Design() {
        // Play returns after the design is written, so the file can be read at once.
        Play(fmt::format("design {}", (folder / "design").string()));
        return std::string(engine::AsText(engine::files::Read(folder / "design")));
    }

    void ComeToRest() { Play(fmt::format("picture {}; wait 0.5", (folder / "rest.jpg").string())); }

    /// The mouse goes round and round, from `start` on. `toMiddle` is in parts of the window's shorter side.
    void Measure(const std::string& what, double wantedRate, glm::vec2 start, glm::vec2 toMiddle,
                 bool isStick = false) {
        constexpr float turnsPerSecond = 0.6f;
        toMiddle *= float(std::min(size.x, size.y));
        // A drag circles round a point beside the start, so it sets off without a jump. A stick is
        // pushed away from where it was pressed, so there the start is the middle.
        const glm::vec2 middle = isStick ? start : start + toMiddle;
        onlooker.MoveMouse(start);
        onlooker.SetButton(true);
        // Pictures that come from the press itself are used up here for 100 ms, before counting
        // begins.
        for (const auto pressed = Clock::now(); onlooker.SeesNewPicture(pressed + 100ms);) {
        }

        std::vector<double> times{0};
        const double worked = program.ProcessorSeconds();
        const Clock::time_point began = Clock::now();
        // Moves follow a fixed timetable: after a delay the next one is not put off, and its angle
        // belongs to the planned time, not to the real one.
        for (Clock::time_point next = began + mousePeriod; next < began + gestureTime; next += mousePeriod) {
            const float angle =
                std::chrono::duration<float>(next - began).count() * turnsPerSecond * 2 * std::numbers::pi_v<float>;
            // At angle 0 this is middle - toMiddle. With toMiddle (0, 54) a quarter turn later the
            // mouse is 54 pixels to the right of the middle.
            onlooker.MoveMouse(middle - toMiddle * std::cos(angle) +
                               glm::vec2(toMiddle.y, -toMiddle.x) * std::sin(angle));
            // The time until the next move is spent watching. Changes at 16, 18 and 33 ms count as
            // two pictures, since the second comes within 4 ms of the first.
            while (onlooker.SeesNewPicture(next))
                if (const double now = bench::SecondsSince(began); now > times.back() + samePicture)
                    times.push_back(now);
        }
        onlooker.SetButton(false);
        // The end is noted too, so that a standstill in the last part of the gesture shows up as a
        // gap.
        times.push_back(bench::SecondsSince(began));
        Report(what, wantedRate, times, program.ProcessorSeconds() - worked);
    }

    /// `times` are the gesture's beginning, its pictures and its end.
    void Report(const std::string& what, double wantedRate, const std::vector<double>& times, double worked) const {
        std::vector<double> gaps;
        for (std::size_t i = 1; i < times.size(); ++i) gaps.push_back(times[i] - times[i - 1]);
        std::ranges::sort(gaps);
        // Two of the times are the beginning and the end, not pictures. 240 pictures in 4 s are 60
        // a second, which against a wanted 55 gives 0.92.
        const double pictures = double(times.size() - 2), rate = pictures / times.back();
        const std::string name = fmt::format("{}x{} {}", size.x, size.y, what);
        bench::Report(fmt::format("{}: {} / {:.1f} pictures/s (CPU {:.0f} ms each)", name, wantedRate, rate,
                                  worked / pictures * 1000),
                      wantedRate / rate, 1);
        // Slow rates are allowed longer gaps: 55 a second keeps the 50 ms, 30 gets 83 ms and 10
        // gets 250 ms.
        const double allowed = std::max(longestGap, 2.5 / wantedRate);
        bench::Report(fmt::format("{}: longest gap {:.0f} / {:.0f} ms (95%: {:.0f})", name, gaps.back() * 1000,
                                  allowed * 1000, gaps[gaps.size() * 95 / 100] * 1000),
                      gaps.back() / allowed, 1);
    }

    glm::ivec2 size;
    path folder;
    // The onlooker must stay declared before the program: it sets DISPLAY, which the program
    // inherits at its start, and its screen must last until the program has ended.
    bench::Onlooker onlooker;
    bench::Child program;
};

void MeasureIn(glm::ivec2 size) {
    const path folder = std::filesystem::temp_directory_path() / fmt::format("zimbrel-motion-{}", getpid());
    // Declared before the visits, this runs after they have ended. The error code keeps remove_all
    // from throwing while an exception may already be on its way.
    const engine::Finally clean{[&] {
        std::error_code stillUsed;  // the program's services end a moment after it
        std::filesystem::remove_all(folder, stillUsed);
    }};
    const std::string signIn(engine::AsText(engine::files::Read(SIGN_IN_STEPS)));
    // This visit ends with the statement. The next one starts the program afresh on the same data
    // folder, so the entry is timed without the first fetch.
    Visit(size, folder).Play(signIn + "\nroom H1 livingroom");  // its packs come onto the device

    Visit visit(size, folder);
    visit.MeasureEntry();
    visit.MeasureGestures("", 55);
    visit.Play("room H1 bedroom1; room H1 livingroom");  // the first view again
    visit.FillRoom(60);
    visit.MeasureGestures("60 products, ", 30);
    visit.FillRoom(200);
    visit.MeasureTurn("200 products, ", 10);
}

}  // namespace

int main() try {
    // Writing to a program that has ended would otherwise kill this process. Now the write fails,
    // Hear throws, and the reason is printed.
    std::signal(SIGPIPE, SIG_IGN);
    MeasureIn({540, 1080});
    MeasureIn({1024, 768});
} catch (const std::exception& error) {
    fmt::print(stderr, "Motion could not be measured: {}\n", error.what());
    return EXIT_FAILURE;
}
