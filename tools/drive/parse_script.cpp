/*
 * Cuts a script's text into commands, line by line, and each line into words with a parallel list
 * that tells which were quoted. Lines without words are dropped but still counted, so `line`
 * matches what an editor shows. An unclosed quote is marked on the command rather than reported
 * here.
 */
#include "tools/drive/parse_script.h"

#include "base/text.h"

#include <algorithm>

std::vector<Command> parse_script(std::string_view text) {
    std::vector<Command> commands;
    int number = 0;
    while (!text.empty()) {
        const size_t end = text.find('\n');
        std::string_view line = text.substr(0, end);
        text.remove_prefix(end == std::string_view::npos ? text.size() : end + 1);
        Command command;
        command.line = ++number;
        command.whole = trimmed(line);
        for (size_t i = 0; i < line.size();) {
            if (line[i] == ' ' || line[i] == '\t' || line[i] == '\r') {
                ++i;
                continue;
            }
            // A message stands as it is up to the line's end.
            if (line[i] == '{') {
                command.words.emplace_back(trimmed(line.substr(i)));
                command.quoted.push_back(true);
                break;
            }
            // "#Name" is a control, "# ..." a comment.
            if (line[i] == '#' && (i + 1 >= line.size() || line[i + 1] == ' ' || command.words.empty())) break;
            const bool quoted = line[i] == '"';
            const size_t start = quoted ? i + 1 : i;
            // `say "a b" c` gives the words `say`, `a b` and `c`. Without a closing character the
            // search returns npos, and the minimum turns that into the line's end.
            const size_t stop = std::min(line.size(), line.find_first_of(quoted ? "\"" : " \t\r", start));
            command.words.emplace_back(line.substr(start, stop - start));
            command.quoted.push_back(quoted);
            command.open_quote |= quoted && stop == line.size();
            i = stop + 1;
        }
        if (!command.words.empty()) commands.push_back(std::move(command));
    }
    return commands;
}
