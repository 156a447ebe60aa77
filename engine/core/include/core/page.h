// The web page around the game. Natively, and whenever something goes wrong there, all of it reads as empty.
#pragma once

#include <functional>
#include <string>

#include "core/value.h"

namespace Page {

bool exists();
std::string query(const std::string& name);  // a parameter of the top window's address, else of the page's own
std::string origin();

// Small texts in the page's local storage. Theirs are the keys that begin with "tev_".
std::string record(const std::string& key);
void keep_record(const std::string& key, const std::string& text);  // an empty text removes it

// Objects of the page, by their path from the window ("tevFilm", "navigator.clipboard").
Value member(const std::string& object, const std::string& name);
Value call(const std::string& object, const std::string& method, const Value::Array& arguments = {});

// Calls the method with a function that the page may call as long as the program runs.
using Listener = std::function<void(const Value::Array& arguments)>;
void bind(const std::string& object, const std::string& method, Listener listener);

}  // namespace Page
