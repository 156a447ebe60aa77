/*
 * Gathers the realms a player can choose from into one ordered list, and has the words for their
 * sections and kinds. The sources are added in a fixed order and a director gets one row, so the
 * earliest source decides its name, kind and section. Rows of one section stay together, which the
 * realm screen needs for its headings.
 */
#include "screens/front/realm_rows.h"

#include <algorithm>

#include "client/session/realm_address.h"

using Section = RealmChoice::Section;

namespace {

// Asks with false in every build, while is_allowed in rows_for passes on the debug setting.
bool is_in_zone(std::string_view director) { return RealmAddress::director_url_allowed(director, false); }

// Holds one row for each director. add() drops a director that is already there, but add_private()
// doesn't look, so its caller has to ask find() first. A pointer from find() holds only until the
// next row is added, as the vector may move.
class List {
public:
    std::vector<RealmChoice> rows;

    RealmChoice* find(std::string_view director) {
        const auto row = std::find_if(rows.begin(), rows.end(),
                                      [director](const RealmChoice& one) { return one.director == director; });
        return row == rows.end() ? nullptr : &*row;
    }
    void add(RealmChoice row) {
        if (!find(row.director)) rows.push_back(std::move(row));
    }
    // With the player's own realms, which come after those of everybody.
    void add_private(RealmChoice row) {
        // The place is before the first row that is neither LIST nor YOURS. With LIST, YOURS, DEV
        // the new row lands between the last two; with no such row it goes to the end.
        const auto place = std::find_if(rows.begin(), rows.end(), [](const RealmChoice& one) {
            return one.section != Section::LIST && one.section != Section::YOURS;
        });
        rows.insert(place, std::move(row));
    }
};

// The address may be told as "director" or as "url", and the first is preferred. An alternative
// whose address is not in the zone is left out, and one without a name gets it from its address.
// The rows are lit, as the realm itself proposed them.
std::vector<RealmChoice> suggested(const Value::Array& alternatives) {
    List found;
    for (const Value& told : alternatives) {
        const std::string &director = text_of(told, "director"), &name = text_of(told, "name");
        const std::string& at = director.empty() ? text_of(told, "url") : director;
        if (is_in_zone(at))
            found.add({at, name.empty() ? RealmList::name_from_director(at) : name, "free", Section::LIST, true});
    }
    return found.rows;
}

std::vector<RealmChoice> dev_choices(bool debug) {
    std::vector<RealmChoice> rows;
    for (const RealmRow& row : RealmList::dev_rows()) rows.push_back({row.director, row.name, row.kind, Section::DEV});
    if (debug) rows.push_back({std::string(BuildSettings::LOCAL_DIRECTOR_URL), "Local director", "dev", Section::DEV});
    return rows;
}

void add_unlisted(List& list, const std::string& director, Section section) {
    // Nothing to do for an empty address or one that already has a row, which also keeps
    // add_private() from making a second.
    if (director.empty() || list.find(director)) return;
    const std::vector<RealmRow>& known = RealmList::dev_rows();
    const auto known_row =
        std::find_if(known.begin(), known.end(), [&director](const RealmRow& row) { return row.director == director; });
    const bool is_local = RealmRows::is_on_this_machine(director);
    // Here the section asked for is set aside: an unlisted realm in the zone is the player's own,
    // so even one asked for as HERE stands under "Your realms".
    if (known_row == known.end() && !is_local && is_in_zone(director))
        return list.add_private({director, RealmList::name_from_director(director), "private", Section::YOURS});
    const std::string name = known_row != known.end() ? known_row->name
                             : is_local               ? "Local director"
                                                      : RealmList::name_from_director(director);
    const RealmChoice row{director, name, "dev", section};
    // A row for YOURS has to be slotted in, since DEV or HERE rows may already be at the end.
    section == Section::YOURS ? list.add_private(row) : list.add(row);
}

}  // namespace

std::vector<RealmChoice> RealmRows::rows_for(const About& about) {
    List list;
    const std::vector<RealmChoice> named = suggested(about.alternatives);
    const auto is_named = [&named](const std::string& director) {
        return std::any_of(named.begin(), named.end(),
                           [&director](const RealmChoice& one) { return one.director == director; });
    };
    // An alternative that is listed anyway is lit here, because add() below will drop its second
    // row.
    for (const RealmRow& row : RealmList::visible_rows(about.listed, about.under_13))
        list.add({row.director, row.name, row.kind, Section::LIST, is_named(row.director)});
    for (const RealmChoice& row : named) list.add(row);
    for (const RealmRow& row : RealmList::private_rows(about.index, about.listed))
        list.add({row.director, row.name, row.kind, Section::YOURS});
    if (about.dev)
        for (const RealmChoice& row : dev_choices(about.debug)) list.add(row);
    // Wherever the player is, and where the run began: both are in the list.
    add_unlisted(list, about.current, about.dev ? Section::DEV : Section::HERE);
    const auto is_allowed = [&about](const std::string& director) {
        return RealmAddress::director_url_allowed(director, about.debug);
    };
    if (const std::string& by_itself = about.build_default; about.dev && is_allowed(by_itself)) {
        // Changes nothing if the default already has a row. Either way there is one afterwards, so
        // find() can't give null on the next line.
        list.add({by_itself, RealmList::name_from_director(by_itself), "dev", Section::DEV});
        list.find(by_itself)->is_default = true;
    }
    if (is_allowed(about.own)) add_unlisted(list, about.own, about.dev ? Section::DEV : Section::YOURS);
    return list.rows;
}

std::string_view RealmRows::heading(Section section) {
    switch (section) {
        case Section::LIST:
            return "Open to everyone";
        case Section::YOURS:
            return "Your realms";
        case Section::DEV:
            return "Dev";
        default:
            return "Where you are";
    }
}

std::string_view RealmRows::kind_words(std::string_view kind) {
    if (kind == "free") return "the free realm";
    if (kind == "paid") return "a Golden Quill realm";
    // "private" and kinds that are not known here both come out as "your realm".
    return kind == "dev" ? "a dev realm" : "your realm";
}

bool RealmRows::is_on_this_machine(std::string_view director) {
    return director.starts_with("ws://127.0.0.1") || director.starts_with("ws://localhost");
}
