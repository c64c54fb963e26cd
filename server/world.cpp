#include "server/world.h"

#include "server/presence.h"
#include "server/requests.h"

#include <algorithm>

std::unique_ptr<GameServer> GameServer::open(const ServerOptions& options, std::string& error) {
    auto store = Store::open(options.folder, error);
    if (!store) return nullptr;
    return std::unique_ptr<GameServer>(new GameServer(std::make_unique<Town>(options, std::move(store))));
}

GameServer::GameServer(std::unique_ptr<Town> town) : _town(std::move(town)) { _town->settle(); }
GameServer::~GameServer() { _town->settle(); }

void GameServer::open_line(ServerLine& line, const std::string& from) {
    auto visitor = std::make_unique<Visitor>();
    visitor->line = &line;
    visitor->from = from;
    _town->visitors.push_back(std::move(visitor));
}

void GameServer::take(ServerLine& line, std::string_view text) {
    for (const auto& visitor : _town->visitors) {
        if (visitor->line != &line) continue;
        if (!visitor->leaving) all_requests().answer(*_town, *visitor, text);
        return;
    }
}

void GameServer::close_line(ServerLine& line) {
    auto& visitors = _town->visitors;
    const auto found = std::find_if(visitors.begin(), visitors.end(), [&](const auto& v) { return v->line == &line; });
    if (found == visitors.end()) return;
    leave_world(*_town, **found);
    visitors.erase(found);
}

void GameServer::advance(double seconds) {
    _town->pass(seconds);
    _town->settle();
}

bool GameServer::keep_crash_report(std::string_view json) {
    Json report;
    if (!parse_json(json, report) || !report.is_object()) return false;
    _town->keep_report("crash", std::string(json));
    return _town->settle();
}

double GameServer::time() const { return _town->now(); }
