/*
 * Loads the client's tables and then, except on the web, checks that the names in them lead to
 * models, pictures, bodies and looks that exist. Each check collects its complaints in a string
 * through a TableReader, and loose_end hands back the first table whose string isn't empty. The
 * tables must be loaded before loose_end runs, since the checks read them.
 */
#include "client/client_content.h"

#include <string>

#include "client/models/face_catalogue.h"
#include "client/models/model_pictures.h"
#include "client/models/models.h"
#include "client/models/stand_in.h"
#include "client/rigged/body_set.h"
#include "client/rule_presets.h"
#include "client/spells/spell_looks.h"
#include "client/spells/spell_signs.h"
#include "core/files.h"
#include "core/text.h"
#include "rules/spells/spells.h"
#include "rules/things/kinds.h"
#include "rules/wire/table_reader.h"
#include "rules/world/ground_types.h"
#include "scene/platform.h"

namespace {

// An empty name passes: a row may do without a model.
void check_model(TableReader& row, std::string_view key, const std::string& model) {
    row.check_word(key, model, model.empty() || Models::has(model));
}

void check_picture(TableReader& row, std::string_view key, std::string_view word, const std::string& path) {
    // The emptiness is asked of the word and not of the path, because the path has a folder and an
    // ending round it: an empty tile would give "ground/.jpg".
    row.check_word(key, word, word.empty() || GameFiles::exists(path));
}

// Players fetch them later.
void check_body(TableReader& row, std::string_view key, const std::string& set) {
    // Outside a debug build, and on the web, a set that isn't here proves nothing, so the name
    // passes unchecked.
    const bool are_here = Platform::current().debug_build() && !Platform::current().has_feature("web");
    row.check_word(key, set, set.empty() || !are_here || BodySets::available(set));
}

void check_kinds(std::string& fault) {
    for (const std::string& kind : Kinds::all_kinds()) {
        const KindRow& known = Kinds::row(kind);
        TableReader row(fault, Text::format("the kind %s", kind));
        check_model(row, "model", known.model);
        check_model(row, "carriedModel", known.carried_model);
        check_model(row, "hat", known.hat);
        check_model(row, "holds", known.holds);
        check_model(row, "prop", known.prop);
        check_body(row, "bodySet", known.body_set);
        const std::string around = ModelPictures::around_room(kind);
        check_picture(row, "surround", around, around);
    }
}

void check_elements(std::string& fault) {
    // Both ends count. element_of is read through without a test, so there must be an element for
    // each number from 1 to 64.
    for (int kw = 1; kw <= 64; ++kw) {
        TableReader row(fault, Text::format("hexagram %d", kw));
        check_model(row, "model", GroundTypes::element_of(kw)->model);
        const std::string& tile = GroundTypes::tile_of(kw);
        check_picture(row, "tile", tile, Text::format("ground/%s.jpg", tile));
    }
}

void check_sign(TableReader& row, const SpellRow& spell) {
    if (spell.sign.empty()) row.refuse("has no sign");
    const SpellSigns::Parts parts = SpellSigns::parts_of(spell.id);
    // Either part may be empty and is then passed over. A slash in the name only decides which
    // tool the complaint tells the reader to run.
    for (const std::string& picture : {parts.sign, parts.mark}) {
        const std::string file = Text::format("ui/signs/%s.png", picture);
        const bool is_still = picture.find('/') != std::string::npos;  // of a model
        if (!picture.empty() && !GameFiles::exists(file))
            row.refuse(Text::format("lacks the picture %s: run %s", file, is_still ? "sign_stills" : "paint_signs"));
    }
}

void check_spells(std::string& fault) {
    for (const SpellRow& spell : Spells::all()) {
        TableReader row(fault, Text::format("the spell %s", spell.id));
        check_model(row, "model", spell.model);
        // A spell that changes nobody's shape, or gives back the player's own, needs no model to
        // stand in.
        const bool own_shape = spell.becomes.empty() || spell.becomes == "player";
        if (!own_shape && !StandIn::has_model(spell.becomes))
            row.refuse(Text::format("becomes a \"%s\", which has no model", spell.becomes));
        check_sign(row, spell);
        // look_named has to answer with some look even for a word it doesn't know, so only an
        // equal name proves that the word is a real one.
        row.check_word("look", spell.effect.look, SpellLooks::look_named(spell.effect.look).name == spell.effect.look);
        const bool fights = spell.category == "attack" || spell.category == "defence";
        if (fights && spell.effect.look.empty()) row.refuse("has no look");
    }
}

void check_faces(std::string& fault) {
    for (const std::string_view group : FaceCatalogue::KEYS)
        for (const FaceCatalogue::Entry& entry : FaceCatalogue::entries(group)) {
            TableReader row(fault, Text::format("the %s %s", group, entry.id));
            check_picture(row, "file", entry.file, "faces/" + entry.file);
            check_body(row, "set", entry.set);
        }
}

}  // namespace

std::optional<Content::LooseEnd> ClientContent::loose_end() {
    // The order decides what is told when several tables are at fault: later checks don't run once
    // one has complained, so a second fault shows only after the first is mended.
    constexpr std::pair<std::string_view, void (*)(std::string&)> CHECKS[] = {{KindTable::FILE, check_kinds},
                                                                              {ElementTable::FILE, check_elements},
                                                                              {SpellTable::FILE, check_spells},
                                                                              {"ui/data/faces.json", check_faces}};
    for (const auto& [file, check] : CHECKS) {
        std::string fault;
        check(fault);
        if (!fault.empty()) return Content::LooseEnd{file, fault};
    }
    return std::nullopt;
}

void ClientContent::load() {
    Content::load();
    RulePresets::load();
    FaceCatalogue::ids("eyes");
    if (Platform::current().has_feature("web")) return;  // pictures come later there, and nobody edits tables
    if (const auto end = loose_end()) ContentFiles::refuse(end->file, end->fault);
}
