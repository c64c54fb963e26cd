/*
 * Checks text formatting, translation lookup, typed numbers and letter handling. Formatting,
 * numbers and encoding are tested by inputs with their wanted results. The translation tests share
 * one process-wide table, so each removes the rows it added, and the one that changes the language
 * sets it back to "es".
 */
#include "base/text.h"
#include "base/typed_number.h"

#include <gtest/gtest.h>

#include <limits>

TEST(Text, formatterSurvivesWrongPatterns) {
    // A placeholder whose argument is missing or of the wrong kind stays in the text as written,
    // and spare arguments are dropped. Halves round away from zero: 2.25 gives 2.3 and 2.5 gives
    // 3. The quote flag groups with dots and uses a decimal comma.
    struct Case {
        const char* pattern;
        std::vector<TextArg> args;
        const char* wanted;
    };
    // clang-format off
    const Case cases[] = {
        {"Parcela #%d", {7}, "Parcela #7"},
        {"%02d:%02d", {9, 5}, "09:05"},
        {"%s tiene %d", {"Ana"}, "Ana tiene %d"},
        {"%d", {"Ana"}, "%d"},
        {"%.1f %% %.0f", {2.25, 2.5}, "2.3 % 3"},
        {"{0} y {1} y {2}", {"a", "b"}, "a y b y {2}"},
        {"%n%s", {"x"}, "%nx"},
        {"100%", {}, "100%"},
        {"%s", {"a", "b"}, "a"},
        {"%d", {-3.9}, "-3"},
        {"%'d %'d %'d", {999, 1234567, -100000}, "999 1.234.567 -100.000"},
        {"%'.1f %'.0f %'s, 5%, 6%'", {1.25, 2.5, 7}, "1,3 3 %'s, 5%, 6%'"},
    };
    // clang-format on
    for (const Case& c : cases) EXPECT_EQ(format_text(c.pattern, c.args), c.wanted) << c.pattern;
}

TEST(Text, languageThenSpanishThenFallbackThenKey) {
    Translations& t = translations();
    // A doubled quote inside a quoted cell stands for one quote. Empty cells count as not
    // translated.
    const int table = t.add_csv("keys,es,en,pt\nui.a,\"Hola, \"\"%s\"\"\",Hello %s,\nui.b,Solo,,\nui.same,ui.same,,\n");
    ASSERT_GT(table, 0);
    t.set_language("en");
    EXPECT_EQ(Text("ui.a", {"Ana"}).str(), "Hello Ana");
    EXPECT_EQ(tr("ui.b"), "Solo");
    t.set_language("pt");
    EXPECT_EQ(tr_format("ui.a", {"Ana"}), "Hola, \"Ana\"");
    // The Spanish text equals its own key, which counts as no translation, so the given fallback
    // wins.
    EXPECT_EQ(tr("ui.same", "otro"), "otro");
    EXPECT_EQ(tr("ui.none"), "ui.none");
    t.remove(table);
    EXPECT_EQ(tr("ui.b", "F"), "F");
    t.set_language("es");
}

TEST(Text, tablesAsTheyAreWritten) {
    Translations& t = translations();
    // Spaces around keys and language names are trimmed, a written \n becomes a line break, and
    // lines starting with # are skipped.
    const int table = t.add_csv("keys, es ,en,\n ui.k ,a\\nb,,x\n# note,uno,one\n\n,dos\n");
    EXPECT_EQ(tr("ui.k"), "a\nb");
    EXPECT_EQ(tr("# note"), "# note");
    // The first cell must be exactly "keys", without a space before it; otherwise the table is
    // refused and 0 comes back.
    EXPECT_EQ(t.add_csv(" keys,es\nui.k,x\n"), 0);
    EXPECT_EQ(t.add_csv("key,es\nui.k,x\n"), 0);
    t.remove(table);
}

TEST(Text, numbersAsPeopleTypeThem) {
    const struct {
        const char* typed;
        std::optional<int64_t> meant;
    } cases[] = {{"1500", 1500},
                 {"1.500", 1500},
                 {"1,500", 1500},
                 {" 81 348 ", 81348},
                 {"1.234.567", 1234567},
                 {"-2.000", -2000},
                 {"1.5", {}},
                 {"1.", {}},
                 {".500", {}},
                 {"1500.000", {}},
                 {"1.234,567", {}},
                 {"1.2345", {}},
                 {"12a", {}},
                 {"", {}},
                 {"-", {}},
                 {"99999999999999999999", std::numeric_limits<int64_t>::max()}};
    // Separators are accepted between groups of three and must all be alike. So 1.500 is 1500, but
    // 1.5 is refused rather than read as 15. Too large a number is held at the maximum.
    for (const auto& c : cases) EXPECT_EQ(typed_number(c.typed), c.meant) << c.typed;
}

TEST(Text, lettersAndBytes) {
    // × and ÷ lie as far apart in Unicode as a capital and its small letter do, so a plain shift
    // by 32 would turn one into the other.
    EXPECT_EQ(upper_case("año çà × ÷"), "AÑO ÇÀ × ÷");
    EXPECT_EQ(lower_case("ÁÉÍÓÚÑÃÇ×"), "áéíóúñãç×");
    // Each byte that fits no character becomes one replacement mark: one for the lone C3, two for
    // the cut-off E2 82. The complete four-byte character stays.
    EXPECT_EQ(clean_utf8("a\xC3(\xE2\x82z\xF0\x9F\x8C\xB2"), "a\xEF\xBF\xBD(\xEF\xBF\xBD\xEF\xBF\xBDz\xF0\x9F\x8C\xB2");
    for (const char* s : {"", "a", "ab", "abc", "\x01\xFF\x7F\x80"}) EXPECT_EQ(from_base64(base64(s)), s);
    EXPECT_EQ(from_base64("a*b="), "");
}
