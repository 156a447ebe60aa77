// Draws one view's world: what its camera sees, in as few calls as can be.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "looks.h"
#include "scene/view.h"

// The texture that holds the rows of all that is drawn in a frame: 8 texels for each surface, then their bones and
// copies.
class Rows {
public:
    explicit Rows(Keeper& keeper) : _keeper(keeper) {}
    void clear() { _texels.clear(); }
    std::size_t count() const { return _texels.size() / ShaderSource::ROW_TEXELS; }
    glm::vec4* add(std::size_t rows);  // stays valid until the next `add`
    void send();
    void bind();

private:
    Keeper& _keeper;
    std::vector<glm::vec4> _texels;
    // In turn, since the card may still read those of the last frames.
    struct Sheet {
        Device::Id texture = 0;
        std::size_t lines = 0;
    };
    Sheet _sheets[3];
    std::size_t _now = 0;
};

// What all shaders see of a view; laid out as in their head.
struct WorldBlock {
    glm::mat4 looks{1};
    glm::mat4 projection{1};
    glm::vec4 eye_time{0};
    glm::vec4 screen_about{0};
    glm::vec4 ambient{0};
    glm::vec4 sky{0};
    glm::vec4 sun_toward[2] = {glm::vec4(0), glm::vec4(0)};
    glm::vec4 sun_light[2] = {glm::vec4(0), glm::vec4(0)};
    glm::vec4 haze{0};
    glm::vec4 haze_range{0};

    WorldBlock(const View& view, const glm::ivec2& pixels, double time);
};

class WorldPass {
public:
    WorldPass(Keeper& keeper, Looks& looks, Rows& rows) : _keeper(keeper), _looks(looks), _rows(rows) {}

    // First all views are gathered, then the rows are sent, then they are drawn: to so many pixels, what is solid
    // first.
    void gather(const View& view, const Camera& camera, const glm::ivec2& pixels, double time);
    void begin(bool marks_sieves = false);  // by no alpha
    void draw_solid();
    void draw_see_through();
    void draw_over_all();  // what nothing hides: names and signs. Also into a window of another sharpness
    bool leaves_depth() const { return _leaves_depth; }  // wherever something solid is drawn
    bool has_sieve() const { return _has_sieve; }
    int seen() const { return _seen; }
    // A view that is marked as patient leaves out who has a program that is still being built. A picture without them
    // doesn't count as drawn.
    bool is_whole() const { return _is_whole; }

private:
    struct Item {
        std::uint64_t key;  // brings together what can share a call
        float distance;
        std::uint32_t order;
        std::int32_t priority;
        std::uint32_t carries;  // where its bones or copies begin among those of all
        const Visual* visual;
        const Look* look;
        const KeptGeometry* geometry;
        const MeshSwarm* swarm;
        std::uint32_t copies;  // 0: it stands once
        bool mirrored;
        bool faded;
        bool sieved;

        bool is_over_all() const { return look->state.depth_test == DepthTest::OFF; }
    };
    void _add(const Visual& visual, const Mesh& mesh, float distance, bool mirrored);
    void _add(Item item, const Material& material);
    void _write_rows();
    KeptProgram* _program_for(const Item& item);  // none that can be drawn with yet
    void _draw(std::span<const Item> items, std::size_t first_row);
    void _bind_copies(const MeshSwarm& swarm);

    Keeper& _keeper;
    Looks& _looks;
    Rows& _rows;
    const View* _view = nullptr;
    std::uint64_t _number = 0;  // of all that were ever gathered
    std::vector<Item> _solid;
    std::vector<Item> _see_through;
    std::size_t _hidden = 0;          // so many of those may be, by what is solid
    std::vector<glm::vec4> _carried;  // bones and copies
    std::optional<WorldBlock> _block;
    std::size_t _first_row = 0;
    int _seen = 0;
    bool _leaves_depth = true;
    bool _has_sieve = false;
    bool _marks_sieves = false;
    bool _is_patient = false;
    bool _is_whole = true;
};
