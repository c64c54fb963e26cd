/*
 * Cuts an absolute address into scheme, host, port and path, and writes into `parts` as it goes,
 * so after a false return they may be half filled.
 */
#include "net/websocket.h"

#include <algorithm>

bool split_url(std::string_view url, UrlParts& parts) {
    const size_t colon = url.find("://");
    if (colon == std::string_view::npos || url.size() > 2000) return false;
    parts.scheme = url.substr(0, colon);
    if (parts.scheme != "ws" && parts.scheme != "wss" && parts.scheme != "http" && parts.scheme != "https") return false;
    if (std::any_of(url.begin(), url.end(), [](unsigned char c) { return c <= ' ' || c == 127; })) return false;
    url.remove_prefix(colon + 3);
    const size_t end = url.find_first_of("/?#");
    std::string_view place = url.substr(0, end);
    parts.path = end == std::string_view::npos ? "/" : std::string(url.substr(end));
    if (parts.path[0] != '/') parts.path.insert(0, "/");
    parts.path = parts.path.substr(0, parts.path.find('#'));
    if (place.find('@') != std::string_view::npos) return false;
    const size_t bracket = place.find(']');
    // Searching from the bracket passes over the colons inside an IPv6 address: "[::1]:8443"
    // splits into "[::1]" and "8443", and the brackets come off below.
    const size_t port = place.find(':', bracket == std::string_view::npos ? 0 : bracket);
    parts.host = place.substr(0, port);
    parts.port = port == std::string_view::npos ? (parts.secure() ? "443" : "80") : std::string(place.substr(port + 1));
    if (parts.host.size() > 2 && parts.host.front() == '[' && parts.host.back() == ']')
        parts.host = parts.host.substr(1, parts.host.size() - 2);
    const bool digits = !parts.port.empty() && parts.port.size() <= 5 &&
        std::all_of(parts.port.begin(), parts.port.end(), [](char c) { return c >= '0' && c <= '9'; });
    return !parts.host.empty() && digits;
}

bool loopback_host(std::string_view host) { return host == "localhost" || host == "127.0.0.1" || host == "::1"; }
