// The realms that the player can go to, in the order in which the realm screen lists them.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "client/site/realm_list.h"

struct RealmChoice {
    enum class Section { LIST, YOURS, DEV, HERE };

    std::string director;  // which no other row has
    std::string name;
    std::string kind;  // "free", "paid", "private" or "dev"
    Section section = Section::LIST;
    bool lit = false;         // a refusal has named it
    bool is_default = false;  // of this build
};

namespace RealmRows {

struct About {
    std::vector<RealmRow> listed{};
    Value::Array index{};         // of the realms that this device has been in
    Value::Array alternatives{};  // that a refusal has named
    bool dev = false;             // the player is a developer
    bool under_13 = false;
    bool debug = false;  // the build may speak with this machine
    std::string build_default{};
    std::string own{};  // of this run
    std::string current{};
};
std::vector<RealmChoice> rows_for(const About& about);

std::string_view heading(RealmChoice::Section section);
std::string_view kind_words(std::string_view kind);
bool is_on_this_machine(std::string_view director);

}  // namespace RealmRows
