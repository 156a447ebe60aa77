// Downloads: a small document, or a file that is kept on this device.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "core/task.h"
#include "core/value.h"
#include "net/net.h"

namespace FileFetch {

inline constexpr std::int64_t LARGEST = 512 << 20;

struct Document {
    Net::Error error = Net::Error::NONE;
    int status = 0;  // 0 while no answer came
    std::string body;

    bool ok() const { return error == Net::Error::NONE && status == 200; }
};
using Headers = std::vector<std::pair<std::string, std::string>>;
Task<Document> document(std::string url, std::int64_t timeout_ms = 0, Headers headers = {});
Task<Value> json(std::string url, std::int64_t timeout_ms = 0);  // an empty object whatever goes wrong

struct Wish {
    std::string url;
    std::string path = {};              // among the player's files, once it is whole
    std::string grows_at = {};          // until then; what an ended run left there makes room
    std::int64_t bytes = 0;             // its size; 0: any
    std::string what = "The download";  // in words to the player
    std::function<void(std::int64_t done, std::int64_t total)> progress = {};  // the total is 0 or less when unknown
    std::int64_t standstill_ms = 30'000;
    std::function<bool(const std::string& content)> take = {};  // in place of the path: whether it could be kept
};
struct Result {
    bool ok = false;
    std::string error;  // a sentence for the player
};
// It ends with whoever waits for it.
Task<Result> to_file(Wish wish);

}  // namespace FileFetch
