// The page that shows which nature is strong against which.
#pragma once

#include "ui/layouts.h"

class NatureCircle final : public Column {
public:
    NatureCircle();
};
