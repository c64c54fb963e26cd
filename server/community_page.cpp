/*
 * Writes the page that asks for a name and consent in the browser, and reads the fields of the
 * form that comes back. The page is put together in the reader's language by switching the shared
 * translations for a moment. Whatever text goes into it is escaped first, and form_value undoes
 * the coding that browsers give to form fields.
 */
#include "server/community_page.h"

#include "base/text.h"

#include <algorithm>

namespace {

// The language named first in the browser's list wins; weights are not read. In
// "de,en;q=0.8,es;q=0.5" en stands before es, so it becomes English. With none of the three it
// stays Spanish.
std::string language_of(std::string_view languages) {
    size_t first = std::string_view::npos;
    std::string best = "es";
    for (const char* code : {"es", "en", "pt"})
        if (const size_t at = languages.find(code); at < first) {
            first = at;
            best = code;
        }
    return best;
}

// Works letter by letter, so an ampersand it has written is not escaped again. Single quotes pass
// unchanged, so values put into attributes need double quotes around them.
std::string escaped(std::string_view text) {
    std::string out;
    for (const char c : text) {
        if (c == '&') out += "&amp;";
        else if (c == '<') out += "&lt;";
        else if (c == '>') out += "&gt;";
        else if (c == '"') out += "&quot;";
        else out += c;
    }
    return out;
}

constexpr std::string_view HEAD = R"(<!doctype html><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>Tillbrook</title><style>
body{margin:0;min-height:100vh;display:grid;place-items:center;background:#16261d;color:#f5f0d4;font:18px/1.5 sans-serif}
form,p{max-width:22em;padding:2em;background:#0c1610;border:2px solid #b88a4a;border-radius:20px}
input,button{font:inherit;box-sizing:border-box;width:100%;padding:.6em;margin-top:.8em;border-radius:10px;border:1px solid #4a7a5c;
background:#12211a;color:inherit}button{cursor:pointer}button.yes{background:#3c9a5f}</style>)";

}  // namespace

std::string community_page(CommunityPage page, std::string_view code, std::string_view languages) {
    // The translations are shared with the rest of the program, so the language is remembered here
    // and must be set back before every way out.
    const std::string before = translations().language();
    translations().set_language(language_of(languages));
    // Translated sentences are escaped as well, so they cannot carry markup of their own.
    const auto say = [](const char* key) { return escaped(tr(key)); };
    std::string html(HEAD);
    switch (page) {
    case CommunityPage::agreed: html += "<p>" + say("ui.community.agreed"); break;
    case CommunityPage::refused: html += "<p>" + say("ui.community.refused"); break;
    case CommunityPage::expired: html += "<p>" + say("err.discord_login_expired"); break;
    // Asking for the first time and asking again after a wrong name use the same form with another
    // sentence. The code travels along as a hidden field, because the answer is matched to its
    // visit by it.
    default:
        html += "<form method=post>" + say(page == CommunityPage::asks ? "ui.community.asks" : "ui.community.wrong_name") +
            "<input type=hidden name=code value=\"" + escaped(code) + "\"><input name=name autofocus maxlength=20 placeholder=\"" +
            say("ui.community.name") + "\"><button class=yes name=answer value=yes>" + say("ui.community.yes") +
            "</button><button name=answer value=no>" + say("ui.community.no") + "</button></form>";
    }
    translations().set_language(before);
    return html;
}

// Gives the first field of that name, decoded. A missing field and an empty one both give an empty
// text.
std::string form_value(std::string_view form, std::string_view name) {
    for (size_t at = 0; at <= form.size();) {
        // The last pair has no separator after it and ends with the text; the next start then lies
        // past the end and stops the loop.
        const size_t end = std::min(form.find('&', at), form.size());
        const std::string_view pair = form.substr(at, end - at);
        at = end + 1;
        // The equals sign must follow directly, so that "name" does not match "names=x". The first
        // test also keeps the second from starting past the end of a short pair.
        if (pair.substr(0, name.size()) != name || pair.substr(name.size(), 1) != "=") continue;
        std::string value;
        const auto digit = [](char c) {
            return c >= '0' && c <= '9' ? c - '0' : c >= 'a' && c <= 'f' ? c - 'a' + 10 : c >= 'A' && c <= 'F' ? c - 'A' + 10 : -1;
        };
        for (size_t i = name.size() + 1; i < pair.size(); ++i) {
            // A percent sign counts only with two hexadecimal digits after it, otherwise it stays
            // as it is. "a%2Bb+c" becomes "a+b c": the decoded plus is not looked at again, while
            // the bare one is a space.
            const bool coded = pair[i] == '%' && i + 2 < pair.size() && digit(pair[i + 1]) >= 0 && digit(pair[i + 2]) >= 0;
            value += coded ? static_cast<char>(digit(pair[i + 1]) * 16 + digit(pair[i + 2])) : pair[i] == '+' ? ' ' : pair[i];
            if (coded) i += 2;
        }
        return value;
    }
    return "";
}
