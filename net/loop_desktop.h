// The desktop's network: one thread with an event loop for all lines and calls of the program.
// WebSocket and HTTP are sources of their own, because their library takes the compiler longer than all else here.
#pragma once

#include "net/websocket.h"

#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/ssl.hpp>

#include <thread>

namespace asio = boost::asio;
namespace beast = boost::beast;
using Tcp = boost::asio::ip::tcp;
using Error = boost::system::error_code;
using Plain = beast::tcp_stream;
using Secure = beast::ssl_stream<beast::tcp_stream>;

struct NetLoop {
    asio::io_context context{1};
    asio::ssl::context tls{asio::ssl::context::tls_client};
    asio::executor_work_guard<asio::io_context::executor_type> work{context.get_executor()};
    std::thread thread;

    NetLoop();
    ~NetLoop();
};
NetLoop& loop();

// Names the server for certificate check and for hosts that serve several.
bool prepare_tls(Secure& stream, const std::string& host, Error& error);
// As servers that serve several names compare it: the port only where it is not the usual one.
std::string host_header(const UrlParts& url);
