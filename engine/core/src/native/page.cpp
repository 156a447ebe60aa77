/*
 * Answers as if there were no page: members and calls give null, and listeners are dropped.
 */
#include "core/page.h"

bool Page::exists() { return false; }
Value Page::member(const std::string&, const std::string&) { return nullptr; }
Value Page::call(const std::string&, const std::string&, const Value::Array&) { return nullptr; }
void Page::bind(const std::string&, const std::string&, Listener) {}
