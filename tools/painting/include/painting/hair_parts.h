// Every head of hair that players can choose.
#pragma once

#include "painting/face_parts.h"

void add_hairs(std::vector<FacePart>& all);
