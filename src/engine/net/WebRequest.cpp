/*
 * Runs one web request at a time on curl's multi interface, without blocking. Get puts the address
 * together and sets up a fresh Transfer; IsRunning then carries it on a little with each call,
 * while Receive gathers the reply. Once curl reports the end, Finish takes over the outcome and
 * destroys the Transfer. A request therefore counts as running just as long as _transfer exists,
 * and stands still while nobody asks.
 */
#include "engine/net/WebRequest.h"

#include <curl/curl.h>
#include <fmt/format.h>

struct WebRequest::Transfer
{
    // The handles are made by the member initialisers, which run before this body.
    Transfer() { curl_multi_add_handle(Multi, Easy); }
    Transfer(const Transfer&) = delete;
    ~Transfer()
    {
        // curl wants the easy handle taken out of the multi handle before either is cleaned up.
        curl_multi_remove_handle(Multi, Easy);
        curl_easy_cleanup(Easy);
        curl_multi_cleanup(Multi);
    }

    static std::size_t Receive(const char* data, std::size_t size, std::size_t count,
                               void* transfer)
    {
        std::string& text = static_cast<Transfer*>(transfer)->Text;
        // Checked before appending, so the text never grows past the limit. The error makes curl
        // end the transfer, and Finish then keeps no text.
        if (text.size() + size * count > SizeLimit)
            return CURL_WRITEFUNC_ERROR;
        text.append(data, size * count);
        return size * count;
    }

    CURLM* Multi = curl_multi_init();
    CURL* Easy = curl_easy_init();
    std::string Text;
};

static std::string Escaped(const std::string& text)
{
    // curl allocates the escaped text, so curl_free has to release it; the answer is copied before
    // that happens.
    const std::unique_ptr<char, decltype(&curl_free)> escaped(
        curl_easy_escape(nullptr, text.data(), static_cast<int>(text.size())), curl_free);
    return text.empty() || !escaped ? "" : escaped.get();
}

WebRequest::WebRequest() = default;
WebRequest::~WebRequest() = default;

void WebRequest::Get(const std::string& address,
                     const std::vector<std::pair<std::string, std::string>>& query)
{
    Stop();
    std::string whole = address;
    // Starts with '?' and goes on with '&', giving "?a=1&b=2". An address that already has a '?'
    // gets '&' from the start.
    for (char sign = address.find('?') == address.npos ? '?' : '&';
         const auto& [name, value] : query)
        whole += std::exchange(sign, '&') + Escaped(name) + '=' + Escaped(value);

    _transfer = std::make_unique<Transfer>();
    CURL* easy = _transfer->Easy;
    // curl copies the address, so `whole` may end with this method.
    curl_easy_setopt(easy, CURLOPT_URL, whole.c_str());
    curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(easy, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(easy, CURLOPT_MAXREDIRS, 5L);
    curl_easy_setopt(easy, CURLOPT_TIMEOUT_MS, TimeLimit);
    curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
    // A name that is still being looked up holds up no frame.
    curl_easy_setopt(easy, CURLOPT_QUICK_EXIT, 1L);
    curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, Transfer::Receive);
    curl_easy_setopt(easy, CURLOPT_WRITEDATA, _transfer.get());
}

void WebRequest::Stop()
{
    _transfer.reset();
    _isSuccess = false;
    _text.clear();
    _problem = "stopped";
}

bool WebRequest::IsRunning()
{
    if (!_transfer)
        return false;
    int running = 0;
    // Does what can be done at once and returns without waiting for the network.
    curl_multi_perform(_transfer->Multi, &running);
    int waiting = 0;
    // The message belongs to the multi handle, which Finish destroys, so the result is passed on
    // by value.
    if (const CURLMsg* message = curl_multi_info_read(_transfer->Multi, &waiting))
        Finish(message->data.result);
    return _transfer != nullptr;
}

void WebRequest::Finish(int result)
{
    long status = 0;
    curl_easy_getinfo(_transfer->Easy, CURLINFO_RESPONSE_CODE, &status);
    // Both are asked, since curl reports CURLE_OK for a 404 as well.
    _isSuccess = result == CURLE_OK && status >= 200 && status < 300;
    if (_isSuccess)
        _text = std::move(_transfer->Text);
    if (result != CURLE_OK)
        _problem = curl_easy_strerror(static_cast<CURLcode>(result));
    else
        _problem = _isSuccess ? "" : fmt::format("the answer was {}", status);
    // Comes last, as the status and the text are taken from it above.
    _transfer.reset();
}
