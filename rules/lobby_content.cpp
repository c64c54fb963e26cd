/*
 * Holds the lobby's fixed content as tables of text keys and puts the slides together from them.
 * The version comes from a JSON file instead: game_version has read_version clean it up once and
 * keeps the result. hero_slides joins both sources, with a slide for each accent colour and a last
 * one made of the game version and the top patch note. The tables are handed out as spans over
 * constants, so callers may keep them without owning anything.
 */
#include "rules/lobby_content.h"

#include "base/files.h"
#include "base/json.h"
#include "base/log.h"

#include <algorithm>

namespace LobbyContent {
namespace {

// Counted from the top of PATCH_NOTES; older rows stay in the table and are still reached through
// patch_notes.
constexpr size_t NOTES_VISIBLE = 20;
// Returned on every failure to get a version, so callers get a string that can be shown and need
// no error path.
constexpr const char* NO_VERSION = "v0.0.0";

constexpr Line HIGHLIGHTS[] = {
    {"town", "lobby.hl.0"}, {"box", "lobby.hl.1"}, {"festival", "lobby.hl.2"}, {"quest", "lobby.hl.3"}, {"build", "lobby.hl.4"}};
constexpr Line COMING_SOON[] = {{"friends", "lobby.soon.0.title", "lobby.soon.0.desc"}};
// The number of colours sets the number of ordinary slides. A fifth one would also need the texts
// under "lobby.hero.4".
constexpr Color SLIDE_ACCENTS[] = {{0.95f, 0.78f, 0.32f}, {0.92f, 0.55f, 0.28f}, {0.35f, 0.82f, 0.95f}, {0.42f, 0.92f, 0.55f}};
constexpr Color NOVELTY_ACCENT{0.95f, 0.45f, 0.72f};

// clang-format off
constexpr PatchNote PATCH_NOTES[] = {
    {"v1.0.17", "lobby.patch.latest"},
    {"v1.0.14", "lobby.patch.v1_0_14"},
    {"v1.0.13", "lobby.patch.v1_0_13"},
    {"v1.0.12", "lobby.patch.v1_0_12"},
    {"v1.0.11", "lobby.patch.v1_0_11"},
    {"v1.0.10", "lobby.patch.v1_0_10"},
    {"v1.0.9", "lobby.patch.v1_0_9"},
    {"v1.0.8", "lobby.patch.v1_0_8"},
    {"v1.0.7", "lobby.patch.v1_0_7"},
    {"v1.0.6", "lobby.patch.v1_0_6"},
    {"v1.0.5", "lobby.patch.v1_0_5"},
    {"v1.0.4", "lobby.patch.v1_0_4"},
    {"v1.0.3", "lobby.patch.v1_0_3"},
    {"v1.0.2", "lobby.patch.v1_0_2"},
    {"v1.0.1", "lobby.patch.v1_0_1"},
    {"v1.0.0", "lobby.patch.v1_0_0"},
    {"v0.10.13", "lobby.patch.v0_10_13"},
    {"v0.10.12", "lobby.patch.v0_10_12"},
    {"v0.10.11", "lobby.patch.v0_10_11"},
    {"v0.10.10", "lobby.patch.v0_10_10"},
    {"v0.10.9", "lobby.patch.v0_10_9"},
    {"v0.10.8", "lobby.patch.v0_10_8"},
    {"v0.10.7", "lobby.patch.v0_10_7"},
    {"v0.10.6", "lobby.patch.v0_10_6"},
    {"v0.10.5", "lobby.patch.v0_10_5"},
    {"v0.10.4", "lobby.patch.v0_10_4"},
    {"v0.10.3", "lobby.patch.v0_10_3"},
    {"v0.10.2", "lobby.patch.v0_10_2"},
    {"v0.10.1", "lobby.patch.v0_10_1"},
    {"v0.10.0", "lobby.patch.v0_10_0"},
    {"v0.9.66", "lobby.patch.v0_9_66"},
    {"v0.9.65", "lobby.patch.v0_9_65"},
    {"v0.9.64", "lobby.patch.v0_9_64"},
    {"v0.9.63", "lobby.patch.v0_9_63"},
    {"v0.9.62", "lobby.patch.v0_9_62"},
    {"v0.9.61", "lobby.patch.v0_9_61"},
    {"v0.9.60", "lobby.patch.v0_9_60"},
    {"v0.9.59", "lobby.patch.v0_9_59"},
    {"v0.9.58", "lobby.patch.v0_9_58"},
    {"v0.9.57", "lobby.patch.v0_9_57"},
    {"v0.9.56", "lobby.patch.v0_9_56"},
    {"v0.9.55", "lobby.patch.v0_9_55"},
    {"v0.9.54", "lobby.patch.v0_9_54"},
    {"v0.9.53", "lobby.patch.v0_9_53"},
    {"v0.9.52", "lobby.patch.v0_9_52"},
    {"v0.9.51", "lobby.patch.v0_9_51"},
    {"v0.9.50", "lobby.patch.v0_9_50"},
    {"v0.9.49", "lobby.patch.v0_9_49"},
    {"v0.9.48", "lobby.patch.v0_9_48"},
    {"v0.9.47", "lobby.patch.v0_9_47"},
    {"v0.9.46", "", "Los animales ya no atraviesan la puerta del corral."},
    {"v0.9.45", "", "Vender desde el camión paga en el acto, aunque un poco menos que por mayor."},
    {"v0.9.44", "", "Nuevo elevador de granos a la entrada del pueblo."},
    {"v0.9.43", "", "La lluvia acelera los cultivos; la sequía los frena."},
    {"v0.9.42", "", "Más detalle en la plaza: bancos, faroles y la fuente funcionando."},
    {"v0.9.41", "", "Puedes guardar tus autos en el estacionamiento de tu parcela."},
    {"v0.9.40", "", "Semillas de café y cacao para granjeros de nivel 10."},
    {"v0.9.39", "", "Arreglado un fallo que dejaba tierra sin sembrar tras cosechar."},
    {"v0.9.38", "", "Gasolinera abierta: llena el tanque antes de salir al campo."},
    {"v0.9.37", "", "Los pedidos en línea llegan en cajas a la puerta de tu finca."},
    {"v0.9.36", "", "El martillo repara edificios dañados por la tormenta."},
    {"v0.9.35", "", "Cámara más suave al correr y al girar."},
    {"v0.9.34", "", "Cuatro árboles frutales: manzano, platanero, cocotero y achiote."},
    {"v0.9.33", "", "El súper cocina platos con lo que venden los jugadores."},
    {"v0.9.32", "", "Se puede cambiar de ropa en la tienda de la plaza."},
    {"v0.9.31", "", "Menos consumo de memoria en navegadores."},
    {"v0.9.30", "", "Cinco expansiones para ampliar tu parcela, del Lote I al Lote V."},
    {"v0.9.29", "", "Pintura y mejoras de motor, carga y tanque en el taller."},
    {"v0.9.28", "", "Sonidos nuevos para pasos, herramientas y animales."},
    {"v0.9.27", "", "El camión carga madera y piedra, no solo cosechas."},
    {"v0.9.26", "", "Ayuda en pantalla para quienes llegan por primera vez."},
    {"v0.9.21", "", "Los nombres de los vecinos se ven sobre su cabeza."},
    {"v0.9.19", "", "Primer perro del valle: se llama Aslan y le gusta pasear."},
    {"v0.9.18", "", "Tala de árboles con hacha y venta de madera en el aserradero."},
    {"v0.9.17", "", "Vacas y gallinas con su corral y su gallinero."},
    {"v0.9.16", "", "Día, tarde y noche: cada jornada dura veinte minutos."},
    {"v0.9.15", "", "Chat del pueblo para hablar con todos los granjeros."},
    {"v0.9.14", "", "El inventario se ordena por categorías."},
    {"v0.9.13", "", "Cercas alrededor de tu parcela con portón que se abre."},
    {"v0.9.12", "", "Primeros autos en el concesionario y parking en la plaza."},
    {"v0.9.11", "", "Silo y almacén para guardar lo que cosechas."},
    {"v0.9.10", "", "Maíz, zanahoria y papa se suman al trigo."},
    {"v0.9.9", "", "Las parcelas de los vecinos se pueden visitar."},
    {"v0.9.8", "", "Niveles y experiencia: cada cosecha cuenta."},
    {"v0.9.6", "", "Tienda de semillas y herramientas en la plaza."},
    {"v0.9.5", "", "Compra tu primera parcela en el Ayuntamiento."},
    {"v0.9.4", "", "Primera siembra: el trigo ya crece en el valle."},
};
// clang-format on

}  // namespace

// Brings whatever the file says to the form "v" plus version. It doesn't check that the rest looks
// like a version: "beta" gives "vbeta".
std::string read_version(const std::string& path) {
    const auto text = read_file(path);
    if (!text) {
        // A missing file and one that can't be read have the same result; they are told apart just
        // for the log.
        log_warning(file_exists(path) ? "LobbyContent: no se pudo leer version.json" : "LobbyContent: falta version.json");
        return NO_VERSION;
    }
    Json file;
    // The test for an object comes before the lookup by key, since valid JSON may also be a bare
    // list or number.
    if (!parse_json(*text, file) || !file.is_object()) {
        log_warning("LobbyContent: version.json inválido");
        return NO_VERSION;
    }
    const Json& entry = file["version"];
    // The version may be written as a JSON number as well as a string.
    std::string version = entry.is_number() ? number_text(entry.number()) : entry.text();
    constexpr const char* BLANKS = " \t\r\n";
    // With nothing but blanks the search gives npos, and erasing that many characters empties the
    // string. On the next line npos + 1 wraps round to 0, which is a valid position in an empty
    // string, so this case needs no test of its own.
    version.erase(0, version.find_first_not_of(BLANKS));
    version.erase(version.find_last_not_of(BLANKS) + 1);
    // One leading "v" is dropped because the return puts one back: "1.0.17" and " v1.0.17 " both
    // end as "v1.0.17". It must follow the trimming, or a blank in front would hide the letter.
    if (version.starts_with("v")) version.erase(0, 1);
    // Empty here means that the text was missing, blank or a lone "v".
    return version.empty() ? NO_VERSION : "v" + version;
}

const std::string& game_version() {
    // Read once for the life of the process, with the first call safe across threads. A failure is
    // kept as well: "v0.0.0" stays until a restart, even if the file turns up later.
    static const std::string version = read_version(data_path("version.json"));
    return version;
}

Story featured() {
    return {"logo_wheat", "lobby.featured.badge", "lobby.featured.title", "lobby.featured.body", "lobby.featured.cta", Color()};
}

std::vector<Story> hero_slides() {
    std::vector<Story> slides;
    // The index ties colour to text: slide 2 takes the third accent and the keys
    // "lobby.hero.2.badge", ".title" and ".body".
    for (size_t i = 0; i < std::size(SLIDE_ACCENTS); ++i) {
        const std::string key = "lobby.hero." + std::to_string(i);
        slides.push_back({"", Text(key + ".badge"), Text(key + ".title"), Text(key + ".body"), Text(), SLIDE_ACCENTS[i]});
    }
    // Relies on the newest note being the first row. The badge below takes its version from
    // version.json instead, and nothing compares the two, so a release has to update both.
    Text news = note_text(PATCH_NOTES[0]);
    // A note that comes out empty would leave the slide without a body, so a general text steps
    // in.
    if (news.str().empty()) news = Text("lobby.hero.novelty.body_fallback");
    slides.push_back({"", Text("lobby.hero.novelty.badge", {game_version()}), Text("lobby.hero.novelty.title"), std::move(news), Text(),
                      NOVELTY_ACCENT});
    return slides;
}

std::span<const Line> highlights() { return HIGHLIGHTS; }
std::span<const Line> coming_soon() { return COMING_SOON; }
std::span<const PatchNote> patch_notes() { return PATCH_NOTES; }
// The min keeps first() within the table, which it requires, should there ever be fewer rows than
// the lobby lists.
std::span<const PatchNote> patch_notes_visible() { return patch_notes().first(std::min(NOTES_VISIBLE, std::size(PATCH_NOTES))); }
// The first character decides: an empty key means that the note's own text is shown untranslated.
// The key is read through, so a row without one must hold "" and not nullptr.
Text note_text(const PatchNote& note) { return *note.text_key ? Text(note.text_key) : Text::plain(note.text); }

}  // namespace LobbyContent
