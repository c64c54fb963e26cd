// The client against a small real server on the loopback.
#include "base/files.h"
#include "net/http.h"
#include "net/memory_line.h"

#include <gtest/gtest.h>
#include <boost/asio.hpp>
#include <boost/beast.hpp>

#include <thread>

namespace {

namespace beast = boost::beast;
namespace http = beast::http;
using Tcp = boost::asio::ip::tcp;

// Answers one connection after another: /ws echoes, /flood speaks without end, /deaf hears nothing, /big has 300 kB,
// /slow never answers, all else is 404.
struct SmallServer {
    static constexpr int FLOOD = 200;  // frames of 1 MiB
    // Written by the server's thread and read by the test's, therefore atomic.
    std::atomic<int> flooded{0};
    std::atomic<bool> let_go{false}, asked_deaf{false};
    boost::asio::io_context context;
    // Port 0 lets the system pick a free one, so runs side by side do not collide; address() asks
    // the acceptor which it was.
    Tcp::acceptor door{context, Tcp::endpoint(boost::asio::ip::make_address("127.0.0.1"), 0)};
    // Must stay the last member. The thread starts while the struct is being built and uses the
    // context, the door and the flags at once, so these have to exist before it.
    std::thread thread{[this] {
        for (;;) {
            boost::system::error_code e;
            Tcp::socket socket(context);
            door.accept(socket, e);
            if (e) return;
            serve(std::move(socket));
        }
    }};
    // The order matters: let_go frees a thread held in /deaf, the shutdown wakes one waiting in
    // accept, and only then can join return. The door is closed last, when no other thread uses
    // it. A client still connected could hold the thread in a read, so tests declare their lines
    // after the server and these are destroyed first.
    ~SmallServer() {
        let_go = true;
        boost::system::error_code e;
        ::shutdown(door.native_handle(), SHUT_RDWR);
        thread.join();
        door.close(e);
    }
    std::string address(const char* scheme, const char* path) {
        return std::string(scheme) + "://127.0.0.1:" + std::to_string(door.local_endpoint().port()) + path;
    }
    // Runs on the accepting thread, so the next client waits until this returns. Errors go into e
    // because an exception leaving the thread would end the whole program. The socket is owned
    // here and closes on return.
    void serve(Tcp::socket socket) {
        boost::system::error_code e;
        beast::flat_buffer in;
        http::request<http::string_body> ask;
        http::read(socket, in, ask, e);
        if (e) return;
        if (ask.target() == "/ws") {
            beast::websocket::stream<Tcp::socket> ws(std::move(socket));
            ws.accept(ask, e);
            // Ends when reading or writing fails, which is also how a client's goodbye arrives.
            while (!e) {
                beast::flat_buffer frame;
                ws.read(frame, e);
                if (!e) ws.write(frame.data(), e);
            }
            return;
        }
        if (ask.target() == "/flood") {
            beast::websocket::stream<Tcp::socket> ws(std::move(socket));
            ws.accept(ask, e);
            const std::string frame(1 << 20, 'z');
            // A write blocks once the client stops reading and the buffers between are full, so
            // the counter stands still while the client holds back.
            for (flooded = 0; flooded < FLOOD && !e; ++flooded) ws.write(boost::asio::buffer(frame), e);
            return;
        }
        if (ask.target() == "/deaf") {
            asked_deaf = true;
            // The handshake is answered and then nothing is read. Beast answers pings only while
            // reading, so the client has an open line on which nothing comes back.
            beast::websocket::stream<Tcp::socket> ws(std::move(socket));
            ws.accept(ask, e);
            while (!let_go) std::this_thread::sleep_for(std::chrono::milliseconds(10));
            return;
        }
        if (ask.target() == "/slow") {
            char byte;
            // The client sends nothing more, so this waits until it hangs up and then frees the
            // thread for the next connection.
            boost::asio::read(socket, boost::asio::buffer(&byte, 1), e);
            return;
        }
        http::response<http::string_body> answer{ask.target() == "/big" ? http::status::ok : http::status::not_found, 11};
        // The body of the request is appended, so a plain request gets exactly 300000 bytes and
        // one with a stray body would get more.
        answer.body() = ask.target() == "/big" ? std::string(300000, 'x') + ask.body() : "none";
        answer.prepare_payload();
        http::write(socket, answer, e);
    }
};

// Polls every 10 ms for about a minute at most. The condition is asked once more at the end, so it
// must bear being called again after it has come true.
template <class Done> bool soon(Done done) {
    for (int i = 0; i < 6000 && !done(); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    return done();
}

}  // namespace

TEST(Net, linesSpeakAndSayWhyTheyEnd) {
    SmallServer server;
    auto line = open_websocket(server.address("ws", "/ws"));
    ASSERT_TRUE(soon([&] { return line->state() == SocketState::open; })) << line->error();
    const std::string large(3 << 20, 'y');
    line->send("hola");
    line->send(large);
    // Both echoes must be waiting before the first is taken; this also shows that the 3 MiB
    // message arrives as one frame.
    ASSERT_TRUE(soon([&] { return line->waiting() == 2; }));
    SocketFrame frame;
    ASSERT_TRUE(line->take(frame));
    EXPECT_EQ(frame.bytes, "hola");
    ASSERT_TRUE(line->take(frame));
    EXPECT_EQ(frame.bytes, large);
    line->close();
    EXPECT_EQ(line->state(), SocketState::closed);
    line.reset();

    // A scheme that is not for websockets is refused at once, while a refused connection in the
    // next case becomes known only after a while and has to be waited for.
    EXPECT_NE(open_websocket("http://127.0.0.1/")->error(), "");
    auto refused = open_websocket("ws://127.0.0.1:1/ws");
    ASSERT_TRUE(soon([&] { return refused->state() == SocketState::closed; }));
    EXPECT_NE(refused->error(), "");
}

TEST(Net, whoSpeaksTooFastHasToWait) {
    SmallServer server;
    auto line = open_websocket(server.address("ws", "/flood"));
    ASSERT_TRUE(soon([&] { return line->waiting() > 90; }));
    // Time enough for the server to go on sending if nothing held it back. The count must still be
    // below 200, though more than 90 frames have already arrived.
    std::this_thread::sleep_for(std::chrono::milliseconds(200));
    EXPECT_LT(server.flooded, SmallServer::FLOOD);
    int taken = 0;
    SocketFrame frame;
    // Taking frames makes room again, so the rest must follow until all 200 are here: held back,
    // but none lost.
    EXPECT_TRUE(soon([&] {
        while (line->take(frame)) ++taken;
        return taken == SmallServer::FLOOD;
    })) << taken;
}

TEST(Net, aLineThatDiedSilentlyEnds) {
    SmallServer server;
    SocketOptions options;
    options.silence_s = 0.4;
    auto line = open_websocket(server.address("ws", "/deaf"), options);
    EXPECT_TRUE(soon([&] { return line->state() == SocketState::closed; }));
    // Tells a line that fell silent from one that never connected, since both end closed with an
    // error.
    EXPECT_TRUE(server.asked_deaf) << "it never spoke with anybody: " << line->error();
    EXPECT_NE(line->error(), "");
}

TEST(Net, callsTellStartTransferStatusAndTimeApart) {
    SmallServer server;
    const std::string file = testing::TempDir() + "tb_download.part";
    struct Case {
        std::string url;
        double timeout;
        HttpFailure wanted;
        int status;
    };
    // clang-format off
    const Case cases[] = {
        {server.address("http", "/big"), 60, HttpFailure::none, 200},
        {server.address("http", "/no"), 60, HttpFailure::status, 404},
        {"http://127.0.0.1:1/", 60, HttpFailure::start, 0},
        {server.address("http", "/slow"), 0.2, HttpFailure::timeout, 0},
        {"file:///etc/passwd", 60, HttpFailure::start, 0},
    };
    // clang-format on
    for (const Case& c : cases) {
        HttpRequest request{c.url};
        // Long for all but /slow, where 0.2 s must run out while the server is still waiting.
        request.timeout_s = c.timeout;
        request.to_file = file;
        auto call = start_http(request);
        ASSERT_TRUE(soon([&] { return call->done(); })) << c.url;
        // A reason and a status are checked apart: 404 is a failure with a status, while a call
        // that never started or ran out of time has status 0.
        EXPECT_EQ(call->failure(), c.wanted) << c.url << call->error();
        EXPECT_EQ(call->status(), c.status) << c.url;
        // The file is looked at only after a 200. All cases name the same file, so its size says
        // nothing after the others.
        EXPECT_TRUE(c.status != 200 || file_size(file) == 300000);
    }
    remove_file(file);
}

TEST(Net, addresses) {
    UrlParts p;
    ASSERT_TRUE(split_url("wss://a.b:99/ws?gz=1#x", p));
    // The three parts in a row: host a.b, port 99, path with its query. The part after # is
    // dropped.
    EXPECT_EQ(p.host + p.port + p.path, "a.b99/ws?gz=1");
    // One flaw each: nothing at all, a slash missing, no host, a user name, a port that is no
    // number, a foreign scheme, a line break in the host.
    for (const char* bad : {"", "ws:/x", "ws://", "ws://u@h/", "ws://h:x/", "ftp://h/", "ws://h\n/"})
        EXPECT_FALSE(split_url(bad, p)) << bad;
}
