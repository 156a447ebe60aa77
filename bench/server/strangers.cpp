// What strangers cost who fill up an area's room and say all that they may before they are hung up on, while others
// play there.
//
//   bench_strangers [PLAYERS] [STRANGERS] [SECONDS]
#include <atomic>
#include <thread>

#include "area_process.h"
#include "server/door/player_channel.h"

namespace {

// Never says hello, and comes back when hung up on. What it says costs as much to read as so many bytes can.
class Stranger {
public:
    // The thread runs from here on and uses this object, so the object must neither be copied nor
    // moved.
    Stranger(int port, std::size_t frame_bytes, int frames_per_sec)
        : _thread([=, this] { _flood(port, frame_bytes, frames_per_sec); }) {}
    // The flag has to be set before the join, or the join would wait forever. The waiting loop
    // looks at it every 2 ms, so the thread ends soon.
    ~Stranger() {
        _ends = true;
        _thread.join();
    }
    Stranger(const Stranger&) = delete;
    Stranger& operator=(const Stranger&) = delete;

private:
    void _flood(int port, std::size_t frame_bytes, int frames_per_sec) {
        const std::string text = _empty_lists(frame_bytes);
        // One turn is one connection: line is closed at the end of it, and the next turn opens
        // another.
        while (!_ends) {
            Player line(port, false);
            for (bool may_stay = true; may_stay && !_ends;) {
                const std::int64_t second_ms = Clock::now_ms();
                // Says all that a second allows at once, and stops when say tells that the line is
                // gone.
                for (int i = 0; i < frames_per_sec && may_stay && !_ends; ++i) may_stay = line.say(text);
                while (!_ends && Clock::now_ms() - second_ms < 1000) usleep(2000);
            }
        }
    }

    // Puts as many empty lists as fit into the one list of the frame. The last ']' is the end of
    // that list, so what is inserted before it lands inside. With a frame of 60 bytes and 70
    // allowed, the lists grow to 2, 5 and 8 bytes. Another would make 71, so it ends at 68.
    static std::string _empty_lists(std::size_t bytes) {
        std::string text = frame("move_intent", Value::object({{"a", Value::array()}}));
        const std::size_t end = text.rfind(']');
        std::string lists = "[]";
        while (text.size() + lists.size() + 3 <= bytes) lists += ",[]";
        return text.insert(end, lists);
    }

    // Declared before the thread, so that it is set before the thread first reads it. Atomic,
    // because the destructor writes it from another thread.
    std::atomic<bool> _ends = false;
    std::thread _thread;
};

}  // namespace

int main(int count, char** arguments) {
    return bench_or_area(count, arguments, [](auto&& number) {
        const int players = number(1, 34), strangers = number(2, 30), seconds = number(3, 10);
        std::printf("%d players walk, %d strangers come\n", players, strangers);
        PlayedArea area(players, true, 1000, players + strangers);
        area.players->say_hello();
        const auto walk = [&](const char* meanwhile) {
            area.measure(meanwhile, seconds * 1000, 200, [&] { area.players->act(); });
            auto& waits_ms = area.players->steps_ms;
            std::ranges::sort(waits_ms);
            // Without an answered step there is no middle and no last one to read.
            if (!waits_ms.empty())
                std::printf("    a step is answered after %ld ms in the middle, %ld at most\n",
                            static_cast<long>(waits_ms[waits_ms.size() / 2]), static_cast<long>(waits_ms.back()));
        };
        // Comes before any stranger, as the measure for the floods after it.
        walk("nobody else is there");
        // Two of them stay two frames a second below what the door lets in.
        const struct {
            const char* what;
            std::size_t bytes;
            int per_sec;
        } floods[] = {{"the largest frames", Protocol::MAX_FRAME_BYTES, PlayerChannel::FRAMES_PER_SEC - 2},
                      {"four of the largest", Protocol::MAX_FRAME_BYTES, 4},
                      {"smaller ones", 4400, PlayerChannel::FRAMES_PER_SEC - 2}};
        for (const auto& flood : floods) {
            // Lives for one flood. Its end stops and joins all the strangers, so the next kind
            // begins without the last one's.
            std::vector<std::unique_ptr<Stranger>> crowd;
            for (int i = 0; i < strangers; ++i)
                crowd.push_back(std::make_unique<Stranger>(area.port(), flood.bytes, flood.per_sec));
            walk(flood.what);
        }
    });
}
