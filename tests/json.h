// Values written as JSON in a test.
#pragma once

#include <string_view>

#include "core/json.h"

inline Value json(std::string_view text) { return Json::read(text).value(); }
