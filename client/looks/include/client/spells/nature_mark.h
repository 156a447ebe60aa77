// The small picture of a creature's nature beside its name: whose spells are strong against it, and whose are weak.
#pragma once

#include <memory>
#include <string>
#include <string_view>

class Texture;
class WorldText;

namespace NatureMark {

std::shared_ptr<Texture> icon(std::string_view nature);  // nothing for one that is on no circle
std::string nature_for(std::string_view kind);           // empty: it wears none
// Left of the name, in place of the one before; again whenever the name changes.
void attach(WorldText& name, std::string_view nature);

}  // namespace NatureMark
