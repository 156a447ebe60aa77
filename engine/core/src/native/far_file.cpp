/*
 * Counts no file as far: bringing one is done at once, and fetching never calls back.
 */
#include "core/far_file.h"

void fetch_far_file(const std::string&, std::function<void(std::optional<std::string>)>) {}

bool is_far_file(std::string_view) { return false; }

void bring_far_file(const std::string&, std::function<void()> done) { done(); }
