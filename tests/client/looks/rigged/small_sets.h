// Bodies with bones and hardly a triangle, laid over the game's files: "twig", a person who plays from a shared
// library, "bough", another one, twice as tall, "wyrm", on four legs with clips of its own, and "husk", a broken one.
#pragma once

namespace SmallSets {

void lay_out();  // nobody has read any body yet

}  // namespace SmallSets
