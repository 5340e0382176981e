#include "engine/net/WebRequest.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

// Answers one request on this computer, and tells what was asked.
class Server
{
public:
    explicit Server(std::string answer) : _socket(socket(AF_INET, SOCK_STREAM, 0))
    {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        if (bind(_socket, reinterpret_cast<sockaddr*>(&address), size) != 0 ||
            listen(_socket, 1) != 0 ||
            getsockname(_socket, reinterpret_cast<sockaddr*>(&address), &size) != 0)
            throw std::runtime_error("no server");
        Address = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port)) + "/rank";
        _thread = std::thread([this, answer = std::move(answer)] {
            const int connection = accept(_socket, nullptr, nullptr);
            char text[4096];
            const auto count = read(connection, text, sizeof text);
            Asked.assign(text, count > 0 ? count : 0);
            for (std::string_view rest = answer; !rest.empty();)
            {
                const auto sent = send(connection, rest.data(), rest.size(), MSG_NOSIGNAL);
                if (sent <= 0)
                    break;
                rest.remove_prefix(sent);
            }
            close(connection);
        });
    }
    ~Server()
    {
        shutdown(_socket, SHUT_RDWR);
        _thread.join();
        close(_socket);
    }
    void Join()
    {
        _thread.join();
        _thread = std::thread([] {});
    }

    std::string Address, Asked;

private:
    int _socket;
    std::thread _thread;
};

static void WaitFor(WebRequest& request)
{
    while (request.IsRunning())
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
}

struct WebRequestTest : testing::Test
{
    WebRequestTest() { setenv("no_proxy", "127.0.0.1", 1); }
    WebRequest Request;
};

TEST_F(WebRequestTest, EscapesWhatItAsksAndGivesTheReply)
{
    Server server("HTTP/1.0 200 OK\r\n\r\n{\"Rank\":3}");
    Request.Get(server.Address, {{"stageId", "a&b=c d/ü"}, {"score", "12"}});
    WaitFor(Request);
    server.Join();
    EXPECT_TRUE(server.Asked.starts_with("GET /rank?stageId=a%26b%3Dc%20d%2F%C3%BC&score=12 HTTP"))
        << server.Asked;
    EXPECT_TRUE(Request.IsSuccess()) << Request.Problem();
    EXPECT_EQ(Request.Text(), "{\"Rank\":3}");
}

TEST_F(WebRequestTest, TellsFailuresApartFromReplies)
{
    const std::string tooLong(WebRequest::SizeLimit + 1, 'x');
    for (const std::string& answer : {std::string("HTTP/1.0 404 Not Found\r\n\r\nnothing here"),
                                      "HTTP/1.0 200 OK\r\n\r\n" + tooLong, std::string()})
    {
        Server server(answer);
        Request.Get(server.Address);
        WaitFor(Request);
        EXPECT_FALSE(Request.IsSuccess());
        EXPECT_EQ(Request.Text(), "");
        EXPECT_NE(Request.Problem(), "");
    }
    Request.Get("file:///etc/hostname");
    WaitFor(Request);
    EXPECT_FALSE(Request.IsSuccess());
}

TEST_F(WebRequestTest, DropsTheQuestionBefore)
{
    Server slow("HTTP/1.0 200 OK\r\n\r\nold"), server("HTTP/1.0 200 OK\r\n\r\nnew");
    Request.Get(slow.Address);
    Request.IsRunning();
    Request.Get(server.Address);
    WaitFor(Request);
    EXPECT_EQ(Request.Text(), "new");
}
