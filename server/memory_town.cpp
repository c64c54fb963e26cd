/*
 * Runs the game server and its clients in one process. A client that connects through the socket
 * maker becomes a Line, which is announced to the server and kept in a list. advance() first
 * carries the waiting texts to the server, then drops the lines whose other end has closed, and
 * lets the server's time pass last.
 */
#include "server/memory_town.h"

std::unique_ptr<MemoryTown> MemoryTown::open(const ServerOptions& options, std::string& error) {
    auto server = GameServer::open(options, error);
    return server ? std::unique_ptr<MemoryTown>(new MemoryTown(std::move(server))) : nullptr;
}

MemoryTown::MemoryTown(std::unique_ptr<GameServer> server)
    : _server(std::move(server)), _sockets([this](std::unique_ptr<MemoryLine::ServerEnd> end) {
          auto line = std::make_unique<Line>();
          line->end = std::move(end);
          line->end->accept();
          _server->open_line(*line, "memory");
          _lines.push_back(std::move(line));
      }) {}

void MemoryTown::advance(double seconds) {
    for (const auto& line : _lines) {
        std::string text;
        while (line->end->take(text)) _server->take(*line, text);
    }
    // The texts of a closed line were read above, so its last words still count. The server hears
    // of the close while the Line exists, for erasing destroys it.
    std::erase_if(_lines, [&](const auto& line) {
        if (!line->end->closed()) return false;
        _server->close_line(*line);
        return true;
    });
    _server->advance(seconds);
}

std::unique_ptr<HttpCall> MemoryTown::Http::start(HttpRequest request) {
    struct Answered : HttpCall {
        std::string text;
        bool done() const override { return true; }
        int status() const override { return text.empty() ? 404 : 200; }
        HttpFailure failure() const override { return text.empty() ? HttpFailure::status : HttpFailure::none; }
        std::string error() const override { return text.empty() ? "not found" : ""; }
        const std::string& body() const override { return text; }
        int64_t received() const override { return static_cast<int64_t>(text.size()); }
        int64_t announced() const override { return received(); }
    };
    auto answer = std::make_unique<Answered>();
    // Anything but the leaderboard leaves the text empty, and an empty text reads as 404.
    if (request.url.find("/api/leaderboard") != std::string::npos)
        answer->text = town.server().leaderboard(request.url.find("sort=playtime") != std::string::npos);
    return answer;
}
