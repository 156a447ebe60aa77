// Shaders of our own: what they add to the one way in which everything is drawn.
#pragma once

#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>

#include "scene/on_device.h"

// The source is GLSL ES 3.00 without a head. It declares its uniforms and varyings (`varying vec2 flow;`) and any
// of these functions; what it leaves out is done in the plain way. One source serves single, skinned and
// instanced meshes.
//
//   void vertex(inout Vertex v)     // v.position, v.normal, v.uv, v.uv2, v.colour, in the mesh's own frame
//                                   // v.custom: the four free numbers of a node, or of each place in a swarm
//   void world(inout Vertex v)      // the same in the world, after the node's transform
//   void project(inout vec4 at)     // the point as it goes to the screen
//   void surface(inout Surface s)   // s.colour and s.alpha (already colour × vertex colour), s.emission,
//                                   // s.roughness, s.metallic, s.normal; s.uv, s.uv2, s.local, s.world,
//                                   // s.view (toward the eye), s.distance, s.front, s.custom
//
// Colours are in linear light: `picture(texture, uv)` reads a texture of colours so, `linear(colour)` turns a
// stored one, `texture` and `texelFetch` read bare numbers. `TIME` is the world's time in seconds, `EYE` the
// camera's place, `SCREEN` the view's size in pixels, `MODEL` the node's transform (in the vertex functions).
//
// A flat shader paints a control of the 2D screen, where colours are mixed as stored:
//
//   void paint(inout vec4 colour)   // comes as the control's own colour; `AT` in its pixels, `SIZE`, `UV`, `TIME`;
//                                   // `shown(uv)` is the picture or the view that it was given
class Shader {
public:
    enum class Kind { LIT, UNLIT, FLAT };

    Shader(std::string name, Kind kind, std::string source)
        : name(std::move(name)), kind(kind), source(std::move(source)) {}
    static std::shared_ptr<Shader> make(std::string name, Kind kind, std::string source) {
        return std::make_shared<Shader>(std::move(name), kind, std::move(source));
    }
    // One of the game's files; without it, a shader that adds nothing, and a warning. The source can ask for its
    // switches with #ifdef, so that one file makes several shaders: a material changes over by taking another.
    static std::shared_ptr<Shader> load(std::string_view path, Kind kind,
                                        std::initializer_list<std::string_view> switches = {});

    const std::string name;  // for messages
    const Kind kind;
    const std::string source;
    mutable OnDevice::Slot device;
};
