// Holds something back for as long as it lives. Whoever gives it out says what its end does.
#pragma once

#include <functional>
#include <memory>

#include "core/lifetime.h"

class [[nodiscard]] Hold {
public:
    Hold() = default;
    Hold(const Lifetime& giver, std::function<void()> end)
        : _end(nullptr, [life = giver.watch(), end = std::move(end)](void*) {
              if (!life.ended()) end();
          }) {}
    void let_go() { _end.reset(); }

private:
    std::shared_ptr<void> _end;
};
