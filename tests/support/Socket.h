#pragma once
#include <string>
#include <string_view>

namespace test {

/// A bare TCP connection on loopback, for saying what no client would. A read gives up after half a minute.
class Socket {
public:
    explicit Socket(std::string_view address);  ///< connects to the port of "http://127.0.0.1:port/..."
    static Socket Listen();
    Socket(Socket&& other) noexcept;
    ~Socket();

    std::string Address() const;  ///< of one that listens
    Socket Accept() const;
    void Send(std::string_view bytes) const;  ///< a closed connection is no error
    void EndSending() const;
    /// Up to the end of that text, or of the connection.
    std::string ReadUntil(std::string_view end = {}) const;

private:
    explicit Socket(int descriptor);
    int descriptor;
};

}  // namespace test
