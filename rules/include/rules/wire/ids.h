// What bodies and people are called by.
#pragma once

#include <string>

using EntityId = std::string;   // a body or thing, within its area
using AccountId = std::string;  // a person; empty for what the world runs
