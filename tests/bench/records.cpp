// links: tb_records simdjson::simdjson
// A message of 100 full farms, read into records by their field lists, beside a reader written by hand for
// just these fields with the same parser. Build of the parser and flags are the same for both.
#include "records/plot.h"

#include <benchmark/benchmark.h>
#include <simdjson.h>

#include <tuple>

namespace {

namespace sj = simdjson::ondemand;

// Turns one JSON text into Property records in two ways and times both. message_text makes the
// text with write_json and keeps it. by_field_lists gives it to read_json, which follows the field
// list declared for Message, while by_hand walks the simdjson document and picks fields by
// comparing keys. Both start each pass with empty records, report an error unless 100 farms come
// out, and derive their byte rate from the same text size, so the rates can be compared.
struct Message {
    std::vector<Property> properties;
};

}  // namespace
TB_RECORD(Message);
TB_FIELDS(Message, TB_FIELD(properties))
namespace {

const std::string& message_text() {
    // Built on the first call and kept until the program ends, so every caller sees the same
    // string.
    static const std::string text = [] {
        std::string out = "{\"properties\":[";
        for (int slot = 0; slot < 100; ++slot) {
            Property farm;
            farm.slot_id = slot;
            farm.display_name = "La Esperanza";
            // Cells fill row by row: the last, i = 749, lands on x 21, y 26.
            for (int i = 0; i < 750; ++i) {
                Tile tile;
                tile.cell_x = i % 28;
                tile.cell_y = i / 28;
                tile.tile_id = Id::of("tile_soil");
                tile.crop_type = Id::of("seed_wheat");
                tile.crop_stage = CropStage::growing;
                tile.planted_at = 1767225600 + i;
                farm.tiles.push_back(tile);
            }
            // The comma goes before each farm but the first, so the array has no trailing comma,
            // which JSON forbids.
            if (slot) out += ',';
            out += write_json(farm);
        }
        return out + "]}";
    }();
    return text;
}

int32_t whole(sj::value v) {
    // A value that is not an integer leaves n at 0, as the error is dropped. Larger numbers are
    // cut to 32 bits.
    int64_t n = 0;
    std::ignore = v.get_int64().get(n);
    return static_cast<int32_t>(n);
}
std::string_view word(sj::value v) {
    // On an error the view stays empty. Otherwise it points into memory held by the parser, so it
    // must be used or copied before the next document is parsed.
    std::string_view s;
    std::ignore = v.get_string().get(s);
    return s;
}

void read_tile(sj::object object, Tile& tile) {
    for (auto member : object) {
        // The key is compared in its raw form, with escapes left as written. It has to be read
        // before the value, because the parser only moves forward through the text.
        const auto key = member.key().value_unsafe();
        sj::value value = member.value().value_unsafe();
        if (key == "cell_x") tile.cell_x = whole(value);
        else if (key == "cell_y") tile.cell_y = whole(value);
        else if (key == "tile_id") tile.tile_id = Id::of(word(value));
        else if (key == "layer") tile.layer = word(value) == "wall" ? TileLayer::wall : TileLayer::ground;
        else if (key == "rotation") tile.rotation = whole(value);
        else if (key == "durability") tile.durability = whole(value);
        else if (key == "crop_type") tile.crop_type = Id::of(word(value));
        else if (key == "crop_stage") tile.crop_stage = word(value) == "GROWING" ? CropStage::growing : CropStage::none;
        else if (key == "planted_at") std::ignore = value.get_int64().get(tile.planted_at);
    }
}

}  // namespace

static void by_field_lists(benchmark::State& state) {
    for (auto _ : state) {
        Message message;
        if (!read_json(message_text(), message) || message.properties.size() != 100) state.SkipWithError("not read");
        benchmark::DoNotOptimize(message);
    }
    state.SetBytesProcessed(static_cast<int64_t>(state.iterations() * message_text().size()));
}
BENCHMARK(by_field_lists)->Unit(benchmark::kMillisecond);

static void by_hand(benchmark::State& state) {
    // Parser and text buffer live outside the loop, so their memory is reused from the second pass
    // on.
    sj::parser parser;
    std::string padded;
    for (auto _ : state) {
        // simdjson may read past the end of the text, so the buffer needs this much spare
        // capacity. assign keeps the capacity, and iterate is told of it.
        padded.reserve(message_text().size() + simdjson::SIMDJSON_PADDING);
        padded.assign(message_text());
        sj::document document;
        if (parser.iterate(padded.data(), padded.size(), padded.capacity()).get(document)) state.SkipWithError("not JSON");
        std::vector<Property> farms;
        for (auto farm : document["properties"].get_array()) {
            // The farm is filled in place. The reference holds because nothing is added to farms
            // until this one is done.
            Property& property = farms.emplace_back();
            for (auto member : farm.get_object()) {
                // The value is taken only in a branch that wants it; the iterator skips over the
                // values of other keys.
                const auto key = member.key().value_unsafe();
                if (key == "slot_id") property.slot_id = whole(member.value().value_unsafe());
                else if (key == "display_name") property.display_name = word(member.value().value_unsafe());
                else if (key == "tiles")
                    for (auto tile : member.value().get_array()) read_tile(tile.get_object().value_unsafe(), property.tiles.emplace_back());
            }
        }
        if (farms.size() != 100) state.SkipWithError("not read");
        benchmark::DoNotOptimize(farms);
    }
    state.SetBytesProcessed(static_cast<int64_t>(state.iterations() * message_text().size()));
}
BENCHMARK(by_hand)->Unit(benchmark::kMillisecond);
