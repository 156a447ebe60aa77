// How long a typical frame of 4 KB takes to read and to write.
#include "core/json.h"

#include "core/clock.h"
#include "core/log.h"
#include "core/text.h"

namespace {

// The first 2,000 rounds are not timed, so that caches and buffers are warm. Bytes by microseconds
// are megabytes by seconds: 4,000 bytes in 8 us make 500 MB/s.
template <class Work>
void measure(const char* what, std::size_t bytes, Work work) {
    constexpr int ROUNDS = 20'000;
    for (int i = 0; i < ROUNDS / 10; ++i) work();
    const std::int64_t start = Clock::now_us();
    for (int i = 0; i < ROUNDS; ++i) work();
    const double us = static_cast<double>(Clock::now_us() - start) / ROUNDS;
    Log::line("%-24s %6.2f us a frame, %4.0f MB/s", what, us, static_cast<double>(bytes) / us);
}

// Leaves the writer with nothing open: each row closes its own object, and the last line closes
// the array, the payload and the frame, in that order.
void write_rows(std::string& out) {
    JsonWriter writer(out);
    writer.begin_object().key("v").value(6).key("id").value("u-812").key("type").value("area_update");
    writer.key("payload").begin_object().key("entities").begin_array();
    for (int i = 0; i < 24; ++i) {
        writer.begin_object().key("entityId").value(Text::format("e-%d", 1000 + i)).key("kind").value("player");
        writer.key("x").value(10 + i).key("y").value(40 - i).key("layer").value(0).key("facing").value("southeast");
        // Fractions on purpose of the load: hp runs from 87.5 to 90.375, and 1.0 / (i + 3) mostly
        // has no short decimal form, so number writing is not measured on whole numbers alone.
        writer.key("displayName").value("Óba the Bold").key("hp").value(87.5 + i / 8.0).key("hpMax").value(120);
        writer.key("stamina").value(1.0 / (i + 3)).key("running").value(i % 2 == 0).end_object();
    }
    writer.end_array().end_object().end_object();
}

}  // namespace

int main() {
    std::string text;
    write_rows(text);
    const Value frame = *Json::read(text);
    // Adding up the results and returning them keeps the work from being optimized away. The exit
    // code is 0 as soon as anything was counted.
    std::size_t sum = 0;
    measure("read", text.size(), [&] { sum += Json::read(text)->size(); });
    measure("write a value", text.size(), [&] { sum += Json::write(frame).size(); });
    // The size is taken before the first round clears the text, so it is that of a full frame.
    measure("write without a value", text.size(), [&] {
        text.clear();
        write_rows(text);
    });
    measure("copy", text.size(), [&] { sum += Value(frame).size(); });
    return sum == 0;
}
