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
    std::erase_if(_lines, [&](const auto& line) {
        if (!line->end->closed()) return false;
        _server->close_line(*line);
        return true;
    });
    _server->advance(seconds);
}
