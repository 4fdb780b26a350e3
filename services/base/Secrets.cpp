#include "services/base/Secrets.h"

#include "engine/base/Files.h"

#include <fcntl.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <sodium.h>
#include <unistd.h>
#include <fstream>
#include <memory>
#include <system_error>

namespace services {

namespace {

void NeedSodium() {
    if (sodium_init() < 0) throw std::runtime_error("no source of random numbers");
}

const unsigned char* Unsigned(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }

class Digest {
public:
    explicit Digest(const EVP_MD* method) { EVP_DigestInit(state.get(), method); }
    void Add(std::string_view piece) { EVP_DigestUpdate(state.get(), piece.data(), piece.size()); }
    std::string Finish() {
        unsigned char bytes[EVP_MAX_MD_SIZE];
        unsigned size = 0;
        EVP_DigestFinal(state.get(), bytes, &size);
        return Hex(std::string(bytes, bytes + size));
    }

private:
    std::unique_ptr<EVP_MD_CTX, void (*)(EVP_MD_CTX*)> state{EVP_MD_CTX_new(), EVP_MD_CTX_free};
};

[[noreturn]] void ThrowOver(const std::filesystem::path& path) {
    throw std::system_error(errno, std::generic_category(), path.string());
}

}  // namespace

std::string Hex(std::string_view bytes) {
    std::string text;
    for (const unsigned char byte : bytes) text += {"0123456789abcdef"[byte / 16], "0123456789abcdef"[byte % 16]};
    return text;
}

std::string RandomHex(std::size_t bytes) {
    NeedSodium();
    std::string random(bytes, '\0');
    randombytes_buf(random.data(), bytes);
    return Hex(random);
}

std::string Sha256Hex(std::string_view text) {
    Digest digest(EVP_sha256());
    digest.Add(text);
    return digest.Finish();
}

std::string Hmac(std::string_view key, std::string_view text) {
    unsigned char bytes[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    HMAC(EVP_sha256(), key.data(), int(key.size()), Unsigned(text), text.size(), bytes, &size);
    return {bytes, bytes + size};
}

bool IsSameSecret(std::string_view given, std::string_view known) {
    return !known.empty() && given.size() == known.size() && !sodium_memcmp(given.data(), known.data(), known.size());
}

FileDigests DigestsOf(const std::filesystem::path& file) {
    std::ifstream stream(file, std::ios::binary);
    Digest md5(EVP_md5()), sha256(EVP_sha256());
    std::string piece(256 << 10, '\0');
    while (stream.read(piece.data(), std::streamsize(piece.size())) || stream.gcount())
        for (Digest* digest : {&md5, &sha256}) digest->Add({piece.data(), std::size_t(stream.gcount())});
    if (!stream.eof()) ThrowOver(file);
    return {md5.Finish(), sha256.Finish()};
}

std::string HashPassword(std::string_view password, bool isQuick) {
    NeedSodium();
    char hash[crypto_pwhash_STRBYTES];
    if (crypto_pwhash_str(hash, password.data(), password.size(),
                          isQuick ? crypto_pwhash_OPSLIMIT_MIN : crypto_pwhash_OPSLIMIT_INTERACTIVE,
                          isQuick ? crypto_pwhash_MEMLIMIT_MIN : crypto_pwhash_MEMLIMIT_INTERACTIVE))
        throw std::runtime_error("no memory to hash a password");
    return hash;
}

bool IsPasswordOf(const std::string& hash, std::string_view password) {
    NeedSodium();
    return crypto_pwhash_str_verify(hash.c_str(), password.data(), password.size()) == 0;
}

void WritePrivately(const std::filesystem::path& file, std::string_view text) {
    engine::files::Write(file, text, {.ownerOnly = true, .durable = true});
}

void SettleAll(const std::filesystem::path& path) {
    const int descriptor = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (descriptor < 0) ThrowOver(path);
    const bool isSettled = !syncfs(descriptor);
    close(descriptor);
    if (!isSettled) ThrowOver(path);
}

}  // namespace services
