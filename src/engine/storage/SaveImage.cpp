/*
 * Turns a set of named texts into the bytes of one save file and back. Seal joins the texts into a
 * single string of pieces with their lengths, then stores it either readable behind a SHA-256
 * checksum or encrypted with AES-256-GCM. Open tells the two kinds apart by the first line,
 * verifies the checksum or the seal, and only then divides the string again. KeyOf makes the key
 * for both from a password; failures leave as std::runtime_error.
 */
#include "engine/storage/SaveImage.h"

#include <charconv>
#include <climits>
#include <memory>
#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>
#include <stdexcept>

namespace
{
// Encrypted: the first line, a number used once, the seal, the texts. Plain: the first line, a
// checksum, the texts.
constexpr std::string_view Encrypted = "Sealed texts 1\n", Plain = "Plain texts 1\n";
// The encrypted texts begin at byte 15 + 12 + 16 = 43, the plain ones at 14 + 32 = 46. 12 bytes is
// GCM's default length, so no call has to set it.
constexpr std::size_t NonceSize = 12, SealSize = 16, ChecksumSize = 32; // bytes

// All players share one password, so a salt of its own would guard no file better.
constexpr std::string_view Salt = "Sealed texts";
// Part of the format, as the salt is: another number gives another key, and files written before
// no longer open.
constexpr int KeyRounds = 10000;

unsigned char* Bytes(std::string& text, std::size_t place = 0)
{
    return reinterpret_cast<unsigned char*>(text.data()) + place;
}
const unsigned char* Bytes(std::string_view text)
{
    return reinterpret_cast<const unsigned char*>(text.data());
}

// OpenSSL reports success as 1 and failure as 0 or a negative number, so a test for zero would
// miss some failures.
void Check(int result)
{
    if (result != 1)
        throw std::runtime_error("the encryption failed");
}

struct Cipher
{
    Cipher() : Context(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free) {}
    operator EVP_CIPHER_CTX*() const { return Context.get(); }
    std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> Context;
};

std::string Checksum(std::string_view text)
{
    std::string sum(ChecksumSize, '\0');
    Check(EVP_Digest(text.data(), text.size(), Bytes(sum), nullptr, EVP_sha256(), nullptr));
    return sum;
}

// "11:gameProfile" and so on: each text behind its length, names and texts in turn.
std::string Join(const SaveFile::Texts& texts)
{
    std::string joined;
    for (const auto& [name, text] : texts)
        for (const std::string* piece : {&name, &text})
            ((joined += std::to_string(piece->size())) += ':') += *piece;
    return joined;
}

// Cuts the first piece off `rest`: "3:abc2:de" gives "abc" and leaves "2:de". The piece is a view
// into the caller's string and lasts no longer than that.
std::string_view TakePiece(std::string_view& rest)
{
    std::size_t size = 0;
    const auto read = std::from_chars(rest.data(), rest.data() + rest.size(), size);
    rest.remove_prefix(read.ptr - rest.data());
    // The colon is still in `rest` here, so ":abc" has size 4 and allows a length of 3, not 4. An
    // empty rest has no number and fails too.
    if (read.ec != std::errc{} || !rest.starts_with(':') || size >= rest.size())
        throw std::runtime_error("is damaged");
    const auto piece = rest.substr(1, size);
    rest.remove_prefix(1 + size);
    return piece;
}

SaveFile::Texts Divide(std::string_view joined)
{
    SaveFile::Texts texts;
    while (!joined.empty())
    {
        // Needs its own statement: an assignment evaluates its right side first, so taking both in
        // one line would swap names and texts.
        const auto name = TakePiece(joined);
        texts[name] = TakePiece(joined);
    }
    return texts;
}

// Before anybody else begins with the library: then it would end with the program, while a key may
// still be in the making.
[[maybe_unused]] const int LastsToTheEnd = OPENSSL_init_crypto(OPENSSL_INIT_NO_ATEXIT, nullptr);
} // namespace

SaveImage::Key SaveImage::KeyOf(const std::string& password)
{
    Key key;
    Check(PKCS5_PBKDF2_HMAC(password.data(), static_cast<int>(password.size()), Bytes(Salt),
                            static_cast<int>(Salt.size()), KeyRounds, EVP_sha256(),
                            static_cast<int>(key.size()), key.data()));
    return key;
}

std::string SaveImage::Seal(const SaveFile::Texts& texts, const Key* key)
{
    const std::string joined = Join(texts);
    if (!key)
        return std::string(Plain) + Checksum(joined) + joined;
    // OpenSSL takes lengths as int.
    if (joined.size() > INT_MAX)
        throw std::runtime_error("there is too much to save");

    constexpr std::size_t Begin = Encrypted.size() + NonceSize + SealSize;
    // Made at full length at once, as GCM adds no padding; `nonce` points into it, so it must not
    // grow later.
    std::string image(Begin + joined.size(), '\0');
    Encrypted.copy(image.data(), Encrypted.size());
    unsigned char* nonce = Bytes(image, Encrypted.size());
    // GCM must not meet the same number twice under one key, so each image draws a new one.
    Check(RAND_bytes(nonce, NonceSize));

    const Cipher cipher;
    int size = 0;
    Check(EVP_EncryptInit_ex(cipher, EVP_aes_256_gcm(), nullptr, key->data(), nonce));
    Check(EVP_EncryptUpdate(cipher, Bytes(image, Begin), &size, Bytes(joined),
                            static_cast<int>(joined.size())));
    // Writes no more bytes in GCM, but completes the seal, which can be fetched only afterwards.
    // It goes right behind the nonce.
    Check(EVP_EncryptFinal_ex(cipher, Bytes(image, Begin) + size, &size));
    Check(EVP_CIPHER_CTX_ctrl(cipher, EVP_CTRL_AEAD_GET_TAG, SealSize, nonce + NonceSize));
    return image;
}

SaveFile::Texts SaveImage::Open(std::string_view image, const Key& key)
{
    if (image.starts_with(Plain))
    {
        image.remove_prefix(Plain.size());
        // A file cut within the checksum yields an empty text here, and the comparison below then
        // fails by length.
        const auto joined = image.substr(std::min(ChecksumSize, image.size()));
        if (Checksum(joined) != image.substr(0, ChecksumSize))
            throw std::runtime_error("is damaged");
        return Divide(joined);
    }

    constexpr std::size_t Begin = Encrypted.size() + NonceSize + SealSize;
    // The length is compared before the subtraction, which would wrap around for a shorter file.
    if (!image.starts_with(Encrypted) || image.size() < Begin || image.size() - Begin > INT_MAX)
        throw std::runtime_error("is no save file, or was cut short");
    const auto hidden = image.substr(Begin);
    const unsigned char* nonce = Bytes(image) + Encrypted.size();
    std::string seal(image.substr(Encrypted.size() + NonceSize, SealSize));

    const Cipher cipher;
    std::string joined(hidden.size(), '\0');
    int size = 0;
    Check(EVP_DecryptInit_ex(cipher, EVP_aes_256_gcm(), nullptr, key.data(), nonce));
    Check(EVP_DecryptUpdate(cipher, Bytes(joined), &size, Bytes(hidden),
                            static_cast<int>(hidden.size())));
    // The seal has to be set before the final call, which compares it. Until that succeeds,
    // `joined` holds unverified bytes and must not be divided.
    Check(EVP_CIPHER_CTX_ctrl(cipher, EVP_CTRL_AEAD_SET_TAG, SealSize, seal.data()));
    if (EVP_DecryptFinal_ex(cipher, Bytes(joined) + size, &size) != 1)
        throw std::runtime_error("is damaged, or was written under another password");
    return Divide(joined);
}
