// The control link to the director: registers the area, tries again when it is lost, and keeps asking what must
// not be missed.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "core/value.h"
#include "server/cadence.h"
#include "server/lines.h"
#include "server/realm/questions.h"

class AreaServer;

class ControlLink {
public:
    static constexpr std::int64_t RETRY_US = 1'000'000;
    static constexpr int MAX_RETRIES = 20;
    static constexpr std::int64_t LATEST_ANSWER_MS = 60'000;  // to what is not asked again

    explicit ControlLink(AreaServer& area);

    void open();
    void poll(std::int64_t elapsed_us);
    bool is_open() const { return _open; }
    bool is_registered() const { return _registered; }
    bool send(std::string frame);

    // What nobody answers: it goes out once, as soon as the area is registered.
    void tell(std::string_view type, Value payload);
    // Asked as soon as the area is registered, and again unchanged with every new registration, until it is answered.
    // Gives the question's id.
    std::string ask(std::string_view type, Value payload);
    // For what would cost twice if it were heard twice: it goes out now and never again, or not at all ("").
    std::string ask_once(std::string_view type, Value payload);
    void ask_again(const std::string& question);
    // He has refused what must be: he is asked anew with the next registration.
    void ask_anew(const Question& refused);
    // Never to be asked, as long as nobody has heard it. False once somebody may have.
    bool take_back(const std::string& question);
    // Not asked any more. A late answer is still told, with its question.
    void give_up(const std::string& question);
    const Questions::Open& asked() const { return _questions.open(); }

    // Answers of that type belong to questions of that one. Each question is answered once; what comes without one
    // (null) is news that nobody asked for.
    using Hear = std::function<void(const Question* question, const Value& answer)>;
    void on_answer(std::string_view type, std::string_view question, Hear hear);
    const std::string& id_heard() const { return _id_heard; }  // of the message that is being handled

    // For the pool, which lets the line send what it still holds.
    std::unique_ptr<DirectorLine> detach();

private:
    struct Answered {
        std::string question;  // its type
        Hear hear;
    };

    void _hear(const std::string& frame);
    void _welcome(const Value& payload);
    void _hear_error(const Value& payload);
    void _settle(const Answered& by, const std::string& id, const Value& answer);
    void _ask_all_again();
    void _forget_unanswered();
    void _try_again(std::int64_t elapsed_us);
    bool _send(Question& question);

    AreaServer& _area;
    std::unique_ptr<DirectorLine> _line;
    bool _open = false;
    bool _registered = false;
    Cadence _retry{RETRY_US};
    int _retries = 0;
    bool _trouble_told = false;  // since it was open
    int _links = 0;              // on which the area was registered
    std::string _id_heard;
    std::vector<std::string> _untold;  // frames
    Questions _questions;
    std::unordered_map<std::string, Answered> _answers;
};
