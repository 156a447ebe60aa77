// Carrying something from one control to another. Controls offer these; the screen finds them.
#pragma once

#include <memory>
#include <optional>

#include "core/value.h"
#include "ui/control.h"

struct Drag {
    Value data;
    std::unique_ptr<Control> preview{};  // follows the pointer
    glm::vec2 held_at{0.5f};             // the share of it that lies under the pointer
};

// Where a drag can begin. It goes on when this control is gone meanwhile.
class DragSource {
public:
    virtual std::optional<Drag> begin_drag(const glm::vec2& own_point) = 0;  // nothing: there is nothing to carry

protected:
    ~DragSource() = default;
};

// Where it can end. All of them that are shown hear of its beginning, and all of its end.
class DropTarget {
public:
    virtual bool accepts(const Value& data, const glm::vec2& own_point) = 0;
    virtual void drop(const Value& data, const glm::vec2& own_point) = 0;
    virtual void on_drag(const Value& data) { (void)data; }
    virtual void on_drag_end() {}  // after the drop, or without one

protected:
    ~DropTarget() = default;
};
