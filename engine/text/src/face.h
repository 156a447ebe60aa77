// One file of outlines.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

// A letter's shape in shades from 0 to 255, and where it stands from the pen's place on the baseline.
struct Shade {
    int left = 0, top = 0;  // y down
    int width = 0, height = 0;
    std::vector<std::uint8_t> bytes;
};

class Face {
public:
    static std::shared_ptr<const Face> open(std::string file);
    ~Face();

    float ascent() const { return _ascent; }  // for a size of 1
    float descent() const { return _descent; }

    std::uint32_t index_of(char32_t letter) const;  // 0: missing
    float advance(std::uint32_t glyph) const;
    float kerning(std::uint32_t left, std::uint32_t right) const;

    // `shift` is the part of a pixel by which the pen stands to the right.
    Shade shade(std::uint32_t glyph, float size, float shift) const;

private:
    struct Outlines;
    struct Heights {
        float from, to;
    };

    Face();
    void _measure_heights();
    std::vector<Heights> _fitted(float size) const;

    std::string _file;
    std::unique_ptr<Outlines> _outlines;
    float _ascent = 0, _descent = 0;
    float _unit = 0;  // of the file, for a size of 1
    // The lines on which most letters end, in the file's units, and how far round ones reach beyond them.
    struct Edge {
        float at, beyond;
    };
    std::vector<Edge> _edges;  // from the lowest
    mutable std::unordered_map<std::uint32_t, float> _kerning;
};
