// Controls that arrange what they hold. Hidden ones take no room.
//
//     Panel& card = layer.make<Panel>(BoxStyle{.fill = plum, .border = gold, .border_width = 2, .radius = 12});
//     card.pin({0.5f, 0.5f});  // in the middle, and as large as it needs to be
//     card.set_margins(16);
//     Column& rows = card.make<Column>(12);
//     Label& question = rows.make<Label>("Leave the arena?", TextStyle{.size = 14, .colour = cream});
//     question.set_wraps();
//     question.set_least_size({248, 0});
//     Row& answers = rows.make<Row>(10);
//     answers.make<Button>("Leave").pressed.connect(*this, [this] { _leave(); });
//     answers.make<Button>("Stay").pressed.connect(card, [&card] { card.free_later(); });
#pragma once

#include "ui/control.h"

// What it holds fills it, within the margins. What was given a place by its own edges, a position or a pin keeps that,
// and takes no part in the panel's size: a badge at a corner.
class Panel : public Control {
public:
    explicit Panel(const BoxStyle& box = {});
    void set_margins(const Sides& margins);  // beside those of its box

protected:
    float measure_width() const override;
    float measure_height(float width) const override;
    void arrange(const Rect& room) override;
    Sides room_around() const override;

private:
    Sides _margins;
};

// Side by side; a gap below 0 lets them overlap.
class Row : public Panel {
public:
    explicit Row(float gap = 0);
    void set_gap(float gap);
    void set_packed(Align where);  // what nobody stretches into: at the END, around a CENTRE; BEGIN unless told

protected:
    float measure_width() const override;
    float measure_height(float width) const override;
    void arrange(const Rect& room) override;

private:
    std::vector<float> _widths(float width) const;
    float _gap;
    Align _packed = Align::BEGIN;
};

class Column : public Panel {
public:
    explicit Column(float gap = 0);
    void set_gap(float gap);
    void set_packed(Align where);

protected:
    float measure_width() const override;
    float measure_height(float width) const override;
    void arrange(const Rect& room) override;

private:
    float _gap;
    Align _packed = Align::BEGIN;
};

// In rows of so many, with columns as wide as their widest. A stretching control stretches its column.
class Grid : public Panel {
public:
    explicit Grid(int columns, const glm::vec2& gaps = {0, 0});
    void set_columns(int columns);

protected:
    float measure_width() const override;
    float measure_height(float width) const override;
    void arrange(const Rect& room) override;

private:
    std::vector<float> _widths(float width) const;
    std::vector<float> _heights(const std::vector<float>& widths) const;
    int _columns;
    glm::vec2 _gaps;
};

// As large as they need to be, in its middle.
class Centre : public Panel {
public:
    Centre() = default;

protected:
    void arrange(const Rect& room) override;
};
