// All transfers of the program share one thread and its open connections. What arrives there waits in a queue until the
// main loop takes it, so a slow frame never slows a transfer.
#include "engine/net/CurlRequest.h"
#include "engine/net/Network.h"

#include <linux/tcp.h>
#include <netinet/in.h>
#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <unordered_map>

namespace engine {

namespace {

using Clock = std::chrono::steady_clock;

constexpr long mostKeptConnections = 64;
constexpr double lookPause = 1;                     ///< seconds between two looks for silent servers
constexpr std::size_t longestErrorBody = 64 << 10;  ///< bytes kept of an answer with an error status
constexpr curl_off_t mostReserved = 2L << 30;       ///< bytes: a server's word on the length is believed so far

/// Seconds, those in which the device slept among them: the other side has not waited for it.
double TimeWithSleep() {
    timespec time{};
    clock_gettime(CLOCK_BOOTTIME, &time);
    return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

struct Job {
    template <class... Parts> explicit Job(Parts&&... parts) : request(std::forward<Parts>(parts)...) {}

    // The network's thread alone, once the job has begun.
    CurlRequest request;
    TransferEnd end;
    std::string pieces;  ///< of a stream: not yet in the queue
    std::size_t received = 0;
    Refusals refusals = Refusals::All;  ///< as of an HttpRequest
    bool isStream = false;
    bool isPage = false;
    bool isMail = false;
    bool isOver = false;       ///< has ended; of a mail: is to end at the next turn
    std::uint64_t passed = 0;  ///< bytes on its connection when it was looked at last
    double passedAt = TimeWithSleep();

    // The main loop alone.
    Network::Ended ended;
    Network::Arrived arrived;

    std::atomic<float> progress = 0;
    std::atomic<bool> isAbandoned = false;
    std::mutex sinkLock;
    std::function<void(std::string_view)> sink;

    /// A network that wants its user to sign in answers everything with its page. None of our servers sends one.
    bool IsPage(std::string_view start) const {
        const char* type = request.Info<const char*>(CURLINFO_CONTENT_TYPE);
        return type && std::string_view(type).starts_with("text/html") && Trim(start).starts_with('<');
    }

    void Take(std::string_view piece) {
        const auto length = request.Info<curl_off_t>(CURLINFO_CONTENT_LENGTH_DOWNLOAD_T);
        const bool isGood = request.Info<long>(CURLINFO_RESPONSE_CODE) < 400;
        if (!received && isGood && IsPage(piece)) isPage = true;
        if (isPage) return;
        Bytes& body = end.reply.body;
        const std::lock_guard guard(sinkLock);
        if (isAbandoned) return;
        if (isGood && sink) {
            sink(piece);
        } else if (isGood && isStream) {
            pieces += piece;
        } else if (isGood || body.size() < longestErrorBody) {
            if (isGood && body.empty() && length > 0) body.reserve(std::size_t(std::min(length, mostReserved)));
            const auto* first = reinterpret_cast<const Bytes::value_type*>(piece.data());
            body.insert(body.end(), first, first + piece.size());
        }
        received += piece.size();
        if (isGood && length > 0) progress = float(double(received) / double(length));
    }

    /// libcurl asks whether a mail is to go on, also while it waits inside for the server's word on a whole one.
    static int OnProgress(void* self, curl_off_t, curl_off_t, curl_off_t, curl_off_t) {
        const Job& job = *static_cast<Job*>(self);
        return job.isOver || job.isAbandoned || job.request.HasLeft();
    }

    static std::size_t OnData(char* data, std::size_t, std::size_t size, void* self) {
        Job& job = *static_cast<Job*>(self);
        try {
            job.Take({data, size});
            return size;
        } catch (...) {
            job.end.error = std::current_exception();
            return CURL_WRITEFUNC_ERROR;
        }
    }
};

/// The thread, and the two queues between it and the main loop.
class Carrier : public std::enable_shared_from_this<Carrier> {
public:
    Carrier() {
        curl_global_init(CURL_GLOBAL_DEFAULT);
        multi = curl_multi_init();
        curl_multi_setopt(multi, CURLMOPT_MAXCONNECTS, mostKeptConnections);
        thread = std::jthread([this](const std::stop_token& stop) { Run(stop); });
    }
    ~Carrier() {
        thread.request_stop();
        curl_multi_wakeup(multi);
        thread.join();
        for (const auto& [handle, job] : running)
            if (job->isMail) job->isOver = true;
            else curl_multi_remove_handle(multi, handle);
        int count = 0;
        curl_multi_perform(multi, &count);  // the mails fail
        for (const auto& [handle, job] : running) curl_multi_remove_handle(multi, handle);
        running.clear();
        curl_multi_cleanup(multi);
    }

    /// Those that were opened before then are not used again.
    void Distrust(Clock::time_point before) { distrusted = std::max(distrusted.load(), before); }

    /// The thread is to look at a job that is new or was abandoned.
    void Notify(std::shared_ptr<Job> job) {
        const std::lock_guard guard(lock);
        changed.push_back(std::move(job));
        curl_multi_wakeup(multi);
    }

    /// On the main loop: calls back for all that has arrived.
    void HandOver(double longestWait) {
        std::unique_lock guard(lock);
        if (longestWait > 0)
            hasArrivals.wait_for(guard, std::chrono::duration<double>(longestWait),
                                 [this] { return !arrivals.empty(); });
        for (std::size_t count = arrivals.size(); count && !arrivals.empty(); --count) {
            const Arrival arrival = std::move(arrivals.front());
            arrivals.pop_front();
            guard.unlock();
            Deliver(arrival);
            guard.lock();
        }
    }

private:
    struct Arrival {
        std::shared_ptr<Job> job;
        std::string piece;  ///< none: the job has ended
    };

    static void Deliver(const Arrival& arrival) {
        Job& job = *arrival.job;
        if (job.isAbandoned) return;
        // Called on a copy: a callback may let its own transfer go.
        if (arrival.piece.empty()) Guarded([&] { std::exchange(job.ended, nullptr)(std::move(job.end)); });
        else Guarded([&, arrived = job.arrived] { arrived(arrival.piece); });
    }

    void Run(const std::stop_token& stop) {
        constexpr int longestSleep = 10'000;  // milliseconds; libcurl wakes earlier for its own timers
        constexpr int look = int(lookPause * 1000);
        while (!stop.stop_requested()) {
            TakeChanges();
            int count = 0;
            curl_multi_perform(multi, &count);
            QueueArrivals();
            curl_multi_poll(multi, nullptr, 0, running.empty() ? longestSleep : look, nullptr);
        }
    }

    void TakeChanges() {
        std::unique_lock guard(lock);
        const auto jobs = std::exchange(changed, {});
        guard.unlock();
        for (const auto& job : jobs) {
            // Whoever gives a silent request up asks again, and not over the next dead connection.
            const bool isSilent = !job->isStream && TimeWithSleep() > job->passedAt + silence::ofPacks;
            if (job->isAbandoned && isSilent && running.contains(job->request.handle)) Distrust(Clock::now());
            CURL* handle = job->request.handle;
            if (job->isAbandoned && !job->isMail) {
                if (running.erase(handle)) curl_multi_remove_handle(multi, handle);
            } else if (!job->isOver && running.emplace(handle, job).second) {
                job->request.Set(CURLOPT_MAXLIFETIME_CONN, LongestLife());
                job->request.Set(CURLOPT_SOCKOPTFUNCTION, job->isMail ? &OnMailSocket : &OnSocket);
                job->request.Set(CURLOPT_SOCKOPTDATA, this);
                curl_multi_add_handle(multi, handle);
            } else {
                job->isOver = true;  // libcurl would end a half mail that is removed as if it were whole: so it fails
            }
        }
    }

    /// Of a connection, in the whole seconds that libcurl counts.
    long LongestLife() const {
        const auto passed = std::chrono::duration_cast<std::chrono::seconds>(Clock::now() - distrusted.load());
        return std::max(long(passed.count()) - 1, 1L);
    }

    static int OnSocket(void* self, curl_socket_t socket, curlsocktype) {
        static_cast<Carrier*>(self)->sockets.insert(socket);
        return CURL_SOCKOPT_OK;
    }

    /// What has not left the device goes with the connection, or the program: it would arrive beside the next attempt.
    static int OnMailSocket(void* self, curl_socket_t socket, curlsocktype type) {
        const linger none{1, 0};
        setsockopt(socket, SOL_SOCKET, SO_LINGER, &none, sizeof none);
        return OnSocket(self, socket, type);
    }

    /// The bytes that the other side has sent or confirmed, by the local port of each connection. What waits in the
    /// system's buffers is in neither, so a slow upload counts as long as it lasts.
    std::unordered_map<long, std::uint64_t> CountPassed() const {
        std::unordered_map<long, std::uint64_t> passed;
        for (const int socket : sockets) {
            sockaddr_in own{};  // the port has the same place in the longer addresses
            socklen_t size = sizeof own;
            tcp_info facts{};
            socklen_t length = sizeof facts;
            if (!getsockname(socket, reinterpret_cast<sockaddr*>(&own), &size) &&
                !getsockopt(socket, IPPROTO_TCP, TCP_INFO, &facts, &length))
                passed[ntohs(own.sin_port)] = facts.tcpi_bytes_acked + facts.tcpi_bytes_received;
        }
        return passed;
    }

    std::vector<std::shared_ptr<Job>> FindSilent() {
        std::vector<std::shared_ptr<Job>> silent;
        const double now = TimeWithSleep();
        if (now < lookedAt + lookPause) return silent;
        lookedAt = now;
        const auto passed = CountPassed();
        for (const auto& [handle, job] : running) {
            const double longest = job->received ? job->request.longestPause : job->request.longestSilence;
            const auto connection = passed.find(job->request.Info<long>(CURLINFO_LOCAL_PORT));
            const std::uint64_t count = connection == passed.end() ? 0 : connection->second;
            if (std::exchange(job->passed, count) != count) job->passedAt = now;
            else if (longest > 0 && now > job->passedAt + longest) silent.push_back(job);
        }
        return silent;
    }

    Arrival EndOf(CURL* handle, const std::string& failure, std::optional<Trouble> trouble = {}) {
        const auto job = std::move(running.extract(handle).mapped());
        job->isOver = true;
        job->end.reply.status = int(job->request.Info<long>(CURLINFO_RESPONSE_CODE));
        job->end.reply.headers = job->request.ReplyHeaders();
        if (failure.empty()) job->end.refused = job->request.Refused();
        job->end.failure = job->end.refused.empty() ? failure : "refused for " + Join(job->end.refused, ", ");
        job->end.isFinal = job->request.IsFinal();
        job->end.trouble = trouble;
        const int status = job->end.reply.status;
        if (failure.empty() && status >= 400 && !IsOwnRefusal(job->end.reply, job->refusals)) {
            constexpr int tooLong = 413, noSuchRange = 416;  // concern this one request, whoever says so
            if (status == tooLong) LogError("A front server has a limit for the length of requests, and refused one");
            job->isPage = status != tooLong && status != noSuchRange && !MayPass(TroubleOf(status));
        }
        if (job->isPage)
            job->end.failure = "a page answers in the server's place", job->end.trouble = Trouble::Impostor;
        curl_multi_remove_handle(multi, handle);
        return {job, {}};
    }

    void QueueArrivals() {
        std::vector<Arrival> fresh;
        for (const auto& [handle, job] : running)
            if (!job->pieces.empty()) fresh.push_back({job, std::exchange(job->pieces, {})});
        for (int left = 0; const CURLMsg* message = curl_multi_info_read(multi, &left);) {
            const CURLcode result = message->data.result;
            const CurlRequest& request = running.at(message->easy_handle)->request;
            if (result == CURLE_OPERATION_TIMEDOUT) Distrust(Clock::now());
            fresh.push_back(
                EndOf(request.handle, result == CURLE_OK ? "" : request.Explain(result), request.TroubleOf(result)));
        }
        for (const auto& job : FindSilent()) {
            Distrust(Clock::now());
            if (job->isMail) job->isOver = true;
            else fresh.push_back(EndOf(job->request.handle, "the server is silent"));
        }
        if (fresh.empty()) return;
        {
            const std::lock_guard guard(lock);
            std::ranges::move(fresh, std::back_inserter(arrivals));
        }
        hasArrivals.notify_one();
        Post([weak = weak_from_this()] {
            if (const auto self = weak.lock()) self->HandOver(0);
        });
    }

    std::atomic<Clock::time_point> distrusted{};  ///< nothing yet
    CURLM* multi = nullptr;
    std::unordered_map<CURL*, std::shared_ptr<Job>> running;
    std::set<int> sockets;  ///< all that libcurl has opened; some are closed, or others by now
    double lookedAt = 0;
    std::mutex lock;  ///< guards the two queues
    std::vector<std::shared_ptr<Job>> changed;
    std::deque<Arrival> arrivals;
    std::condition_variable hasArrivals;
    std::jthread thread;
};

class CurlTransfer : public Transfer {
public:
    CurlTransfer(std::weak_ptr<Carrier> carrier, std::shared_ptr<Job> job)
        : carrier(std::move(carrier)), job(std::move(job)) {}
    ~CurlTransfer() override {
        const bool isRunning = bool(job->ended);
        {
            const std::lock_guard guard(job->sinkLock);
            job->isAbandoned = true;
        }
        // What the callbacks hold is let go here, on the main loop, whichever thread sees the job last.
        job->sink = nullptr;
        job->ended = nullptr;
        job->arrived = nullptr;
        if (const auto alive = carrier.lock(); alive && isRunning) alive->Notify(job);
    }
    float Progress() const override { return job->progress; }
    void GiveUp() override {
        if (const auto alive = carrier.lock(); alive && job->isMail) alive->Notify(job);
    }

private:
    std::weak_ptr<Carrier> carrier;
    std::shared_ptr<Job> job;
};

class CurlNetwork : public Network {
public:
    std::unique_ptr<Transfer> Begin(HttpRequest request, Ended ended, Arrived arrived) override {
        auto sink = std::move(request.sink);
        const Refusals refusals = request.refusals;
        const auto job = std::make_shared<Job>(std::move(request));
        job->sink = std::move(sink);
        job->refusals = refusals;
        job->isStream = bool(arrived);
        job->arrived = std::move(arrived);
        return Launch(job, std::move(ended));
    }
    std::unique_ptr<Transfer> Begin(Mail mail, MailAccount account, Ended ended) override {
        const auto job = std::make_shared<Job>(mail, account);
        job->isMail = true;
        job->request.Set(CURLOPT_XFERINFOFUNCTION, &Job::OnProgress);
        job->request.Set(CURLOPT_XFERINFODATA, job.get());
        job->request.Set(CURLOPT_NOPROGRESS, 0L);
        return Launch(job, std::move(ended));
    }
    double Serve(double seconds) override {
        const auto before = Clock::now();
        carrier->HandOver(seconds);
        return std::chrono::duration<double>(Clock::now() - before).count();
    }
    void DistrustConnections() override { carrier->Distrust(Clock::now()); }

private:
    std::unique_ptr<Transfer> Launch(const std::shared_ptr<Job>& job, Ended ended) {
        job->ended = std::move(ended);
        job->request.Set(CURLOPT_WRITEFUNCTION, &Job::OnData);
        job->request.Set(CURLOPT_WRITEDATA, job.get());
        carrier->Notify(job);
        return std::make_unique<CurlTransfer>(carrier, job);
    }

    const std::shared_ptr<Carrier> carrier = std::make_shared<Carrier>();
};

}  // namespace

std::optional<std::chrono::seconds> ClockErrorBy(const HttpHeaders& headers) {
    const std::time_t date = curl_getdate(HeaderOf(headers, "Date").c_str(), nullptr);
    if (date <= 0) return {};
    return std::chrono::seconds(date - std::time(nullptr));
}

/// A proxy or a front server that wants a password of its own.
static bool AsksForPassword(const HttpHeaders& headers) {
    return std::ranges::any_of(headers, [](const HttpHeader& header) {
        const std::string ways = Lower(header.name) == "www-authenticate" ? Lower(header.value) : "";
        return Contains(ways, "basic") || Contains(ways, "digest") || Contains(ways, "ntlm") ||
               Contains(ways, "negotiate");
    });
}

bool IsOwnRefusal(const HttpReply& reply, Refusals own) {
    const std::string type = HeaderOf(reply.headers, "Content-Type"), words = Trim(AsText(reply.body));
    const bool hasReason = !reply.body.empty() && !type.starts_with("text/html") && !type.starts_with("text/plain");
    if (own == Refusals::All || hasReason) return true;
    if (own == Refusals::WithReason) return false;
    const bool isWord = words.find_first_of(" \t\r\n<") == words.npos;  // or nothing
    return words.starts_with('{') || (reply.status == 401 && isWord && !AsksForPassword(reply.headers));
}

std::unique_ptr<Network> MakeCurlNetwork() { return std::make_unique<CurlNetwork>(); }

}  // namespace engine
