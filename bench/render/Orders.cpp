/// What a real station takes for an order beyond drawing and encoding its pictures, and how much memory.
/// It takes minutes. ZIMBREL_RENDER may name settings with smaller pictures, and ZIMBREL_ORDERS ask for more orders.
#include "bench/Ratio.h"
#include "engine/pictures/Picture.h"
#include "tests/render/RenderMachine.h"

namespace {

class Machine : public test::RenderMachine {
public:
    void TestBody() override {
        // The memory figures come in KiB, so 2^20 of them make one GiB.
        constexpr double patience = 3 * 3600, gibibyte = 1 << 20;  // seconds; KiB
        const char* wanted = std::getenv("ZIMBREL_ORDERS");
        const int orders = wanted ? std::stoi(wanted) : 1;
        settings = RenderSettings::Load();
        StartDispatcher();

        double taken = 0, firstMemory = 0;
        for (int number = 1; number <= orders; ++number) {
            std::string status;
            const std::string key = fmt::format("order{}", number);
            // The watch writes into status, which is declared before it and so outlives it. It is
            // set up before the order is placed, so the first change is not missed.
            const auto watching = Node("task/" + key).OnChildChanged([&](const engine::Snapshot& child) {
                if (child.Key() == "status") status = child.Text();
            });
            Place(key, test::SampleOrder("livingroom"));
            const auto waitWhile = [&](std::string_view now) {
                if (!WaitUntil([&] { return status != now; }, patience)) throw std::runtime_error("no station answers");
            };
            // The time until a station takes up the order is waited out here and not counted.
            waitWhile("");
            // Timed from the first status until it is no longer "Doing". The pause from the
            // settings is taken off eight times for each order.
            taken += bench::SecondsOf([&] { waitWhile("Doing"); }) - 8 * settings.pictures.pause;
            if (status != "Done") throw std::runtime_error("the order has failed: " + status);
            // Memory after the first order is the measure for later ones, as by then the station
            // has loaded what an order needs.
            if (number == 1) firstMemory = Memory("VmRSS:");
        }
        // Both sides are sums over all orders, so they can be divided as they are; the next line
        // needs the share of one order.
        bench::Report("an order without its pauses / drawing and encoding", taken / Drawing(), 1.3);
        bench::Report("drawing and encoding an order / 90 s", Drawing() / orders / 90, 1);
        // VmHWM is the highest the process has had, VmRSS what it holds now.
        bench::Report("a station's highest memory / 2 GiB", Memory("VmHWM:") / (2 * gibibyte), 1);
        if (orders > 1) {
            bench::Report("its memory after the last order / after the first", Memory("VmRSS:") / firstMemory, 1.1);
            bench::Report("the last picture against the first, largest difference / 8", Difference(1, orders) / 8.0, 1);
        }
        // Nothing but main calls this body, so it has to clean up by itself. The memory is read
        // before, while the station still runs.
        TearDown();
    }

private:
    /// The sum of the numbers that follow this in a file.
    static double SumAfter(std::string_view mark, const engine::Path& file) {
        double sum = 0;
        std::ifstream lines(file);
        // stod skips blanks and stops at the unit, so "VmRSS:   2048 kB" adds 2048. Lines without
        // the mark add nothing, and a file that cannot be opened gives 0.
        for (std::string line; std::getline(lines, line);)
            if (const auto at = line.find(mark); at != line.npos) sum += std::stod(line.substr(at + mark.size()));
        return sum;
    }
    double Drawing() const { return SumAfter("Seconds of drawing and encoding : ", machine / "station-1.log"); }
    double Memory(std::string_view kind) const {
        // The figures are those of the first station, whose process must still be there.
        return SumAfter(kind, fmt::format("/proc/{}/status", Stations().at(0).Id()));
    }
    int Difference(int first, int last) const {
        const auto read = [this](int number) {
            const auto file = machine / fmt::format("Task/7/order{}/Zimbrel-Perspective-1-HQ.jpg", number);
            return engine::Picture::Decode(engine::files::Read(file)).value();
        };
        const engine::Picture a = read(first), b = read(last);
        int largest = 0;
        // Each colour value is compared with the one at the same place, so both pictures must have
        // the same size. A largest difference of 4 is reported as 0.5.
        for (std::size_t at = 0; at < a.Rgba().size(); ++at)
            largest = std::max(largest, std::abs(a.Rgba()[at] - b.Rgba()[at]));
        return largest;
    }
};

}  // namespace

int main() { Machine().TestBody(); }
