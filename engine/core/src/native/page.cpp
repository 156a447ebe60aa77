#include "core/page.h"

bool Page::exists() { return false; }
std::string Page::query(const std::string&) { return ""; }
std::string Page::origin() { return ""; }
std::string Page::record(const std::string&) { return ""; }
void Page::keep_record(const std::string&, const std::string&) {}
Value Page::member(const std::string&, const std::string&) { return nullptr; }
Value Page::call(const std::string&, const std::string&, const Value::Array&) { return nullptr; }
void Page::bind(const std::string&, const std::string&, Listener) {}
