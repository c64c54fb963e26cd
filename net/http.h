// HTTP requests that run beside the game: start one, look each frame whether it is over.
#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <string>
#include <utility>
#include <vector>

struct HttpRequest {
    std::string url;  // http and https only
    std::string method = "GET";
    std::string body;
    std::vector<std::pair<std::string, std::string>> headers;
    double timeout_s = 10;
    std::string to_file;            // the answer goes there, as it comes; the caller renames it when all is well
    size_t most_bytes = 64u << 20;  // of an answer kept in memory
};

enum class HttpFailure : uint8_t { none, start, transfer, timeout, status };

class HttpCall {
public:
    virtual ~HttpCall() = default;  // ends the transfer
    virtual bool done() const = 0;
    virtual int status() const = 0;           // 0: no answer
    virtual HttpFailure failure() const = 0;  // status: an answer other than 200..299
    virtual std::string error() const = 0;
    virtual const std::string& body() const = 0;
    virtual int64_t received() const = 0;   // bytes so far
    virtual int64_t announced() const = 0;  // -1: not said
};

std::unique_ptr<HttpCall> start_http(HttpRequest request);

class HttpMaker {  // the real network, or something made up in tests
public:
    virtual ~HttpMaker() = default;
    virtual std::unique_ptr<HttpCall> start(HttpRequest request) { return start_http(std::move(request)); }
};
