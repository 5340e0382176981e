// Asks a web address while the game goes on, and is asked for the reply:
//
//     _request.Get(address, {{"stageId", id}, {"score", "1200"}});
//     co_await Until([this] { return !_request.IsRunning(); });
//     if (_request.IsSuccess()) Show(_request.Text());
#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

// One question at a time: a new one drops the one before, and so does the end of this object.
class WebRequest
{
public:
    static constexpr long TimeLimit = 10000;          // milliseconds
    static constexpr std::size_t SizeLimit = 1 << 20; // bytes

    WebRequest();
    ~WebRequest();

    // Names and values of the query are escaped here.
    void Get(const std::string& address,
             const std::vector<std::pair<std::string, std::string>>& query = {});
    void Stop();

    bool IsRunning(); // carries the request on: whoever waits asks in each frame
    bool IsSuccess() const { return _isSuccess; }
    const std::string& Text() const { return _text; }       // the reply; empty without success
    const std::string& Problem() const { return _problem; } // empty with success

private:
    struct Transfer;
    void Finish(int result);

    std::unique_ptr<Transfer> _transfer;
    bool _isSuccess = false;
    std::string _text, _problem;
};
