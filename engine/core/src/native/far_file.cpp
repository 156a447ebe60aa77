#include "core/far_file.h"

void fetch_far_file(const std::string&, std::function<void(std::optional<std::string>)>) {}
