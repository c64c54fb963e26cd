/*
 * Starts the one network thread on the first call of loop() and stops and joins it at program
 * exit; two helpers ready a TLS stream for its handshake and build the Host header.
 */
#include "net/loop_desktop.h"

NetLoop::NetLoop() {
    tls.set_default_verify_paths();
    tls.set_verify_mode(asio::ssl::verify_peer);
    thread = std::thread([this] { context.run(); });
}

NetLoop::~NetLoop() {
    context.stop();
    thread.join();
}

NetLoop& loop() {
    static NetLoop l;
    return l;
}

bool prepare_tls(Secure& stream, const std::string& host, Error& error) {
    if (!SSL_set_tlsext_host_name(stream.native_handle(), host.c_str())) {
        error = Error(static_cast<int>(::ERR_get_error()), asio::error::get_ssl_category());
        return false;
    }
    stream.set_verify_callback(asio::ssl::host_name_verification(host));
    return true;
}

std::string host_header(const UrlParts& url) {
    // An IPv6 host gets its brackets back, so "::1" with port 8080 becomes "[::1]:8080".
    const std::string host = url.host.find(':') == std::string::npos ? url.host : "[" + url.host + "]";
    return url.port == (url.secure() ? "443" : "80") ? host : host + ":" + url.port;
}
