/*
 * Builds shader programs on demand, one for each combination of features, and wraps the GL state
 * that drawing needs. `Start` has to succeed first, as it finds out whether GL answers at all.
 * `SendSpaces` then uploads the places of drawing, `UseSpaces` selects a window of them, and
 * `UseProgram` picks and sets up the program for a target. The binding numbers tie these together:
 * uniform block 0 holds the spaces, texture unit 0 the picture and unit 1 the mask.
 */
#include "Engine/Drawing/Gpu.h"

#include <GLES3/gl3.h>

#include <cstddef>
#include <cstdlib>
#include <cstring>
#include <string>
#include <utility>

#include "Engine/Log.h"
#include "Engine/Window.h"

namespace Engine::Gpu {
namespace {

// A vertex finds its Space by index, which turns its own coordinates into screen pixels; `view`
// then maps those to the target. The array length has to equal SpacesAtOnce: 256 spaces of 64
// bytes are 16384 bytes, the block size that every ES 3 driver must offer. Colours leave here
// multiplied by alpha, so later factors apply to all four channels alike.
constexpr const char* vertexSource = R"(
struct Space { vec4 matrix; vec4 place; vec4 clip; vec4 mask; };
layout(std140) uniform Spaces { Space spaces[256]; };
uniform vec4 view;    // pixels to the target: factor and shift
uniform vec2 corner;  // of the target on the screen
layout(location = 0) in vec2 position;
layout(location = 1) in vec2 uv;
layout(location = 2) in vec4 color;
layout(location = 3) in uint space;
layout(location = 4) in float cover;
out vec4 tint;
#ifdef TEXTURED
out vec2 at;
#endif
#ifdef CLIPPED
out vec4 inside;  // distances from the four sides of the clip
#endif
#ifdef MASKED
flat out vec2 maskShift;
#endif
void main() {
    Space s = spaces[space];
    vec2 pixel = s.matrix.xy * position.x + s.matrix.zw * position.y + s.place.xy;
    gl_Position = vec4(pixel * view.xy + view.zw, 0.0, 1.0);
#ifdef ALPHAONLY
    tint = vec4(cover);
#else
    tint = vec4(color.rgb * color.a, color.a) * (s.place.z * cover);
#endif
#ifdef TEXTURED
    at = uv;
#endif
#ifdef CLIPPED
    inside = vec4(pixel - s.clip.xy, s.clip.zw - pixel);
#endif
#ifdef MASKED
    maskShift = s.mask.xy + corner;
#endif
}
)";

// BIASED needs TEXTURED as well, because `picture` and `at` are declared only there. A fragment
// exactly on the side of the clip has distance 0 and stays. The mask is read by whole texels:
// gl_FragCoord counts from the target's corner, and `maskShift` already contains `corner`, which
// leads back to the screen and from there into the mask's picture.
constexpr const char* fragmentSource = R"(
in vec4 tint;
#ifdef TEXTURED
in vec2 at;
uniform sampler2D picture;
#endif
#ifdef BIASED
uniform float bias;
#endif
#ifdef CLIPPED
in vec4 inside;
#endif
#ifdef MASKED
flat in vec2 maskShift;
uniform sampler2D mask;
#endif
out vec4 result;
void main() {
#ifdef CLIPPED
    if (any(lessThan(inside, vec4(0.0)))) discard;
#endif
#if defined(ALPHAONLY) && defined(TEXTURED)
    result = texture(picture, at).a * tint;
#elif defined(BIASED)
    result = texture(picture, at, bias) * tint;
#elif defined(TEXTURED)
    result = texture(picture, at) * tint;
#else
    result = tint;
#endif
#ifdef MASKED
    result *= texelFetch(mask, ivec2(gl_FragCoord.xy + maskShift), 0).r;
#endif
}
)";

struct Program {
    uint32_t id = 0;
    // A location of -1 is one that the program does not have; GL ignores values sent to it.
    int view = -1, corner = -1, bias = -1;
};
// Indexed by the feature bits themselves, so a combination must stay below Features. An id of 0
// marks one that is not linked yet.
Program programs[Features];
bool ready = false, anisotropy = false;
uint32_t spaceBuffer = 0;

// The version line must come first in the text, so the defines go between it and the source. The
// order of `names` follows the bits of Feature: 5 is Textured and Masked, and gives TEXTURED (bit
// 0) and MASKED (bit 2). A shader that fails is logged and still returned; linking then fails too,
// which is how BuildProgram notices.
uint32_t Compile(uint32_t kind, uint32_t features, const char* source) {
    std::string text = "#version 300 es\nprecision highp float;\nprecision highp int;\n";
    constexpr const char* names[] = {"TEXTURED", "CLIPPED", "MASKED", "BIASED", "ALPHAONLY"};
    for (uint32_t i = 0; i < 5; i++)
        if (features & (1u << i)) text += std::string("#define ") + names[i] + "\n";
    text += source;
    uint32_t shader = glCreateShader(kind);
    const char* start = text.c_str();
    glShaderSource(shader, 1, &start, nullptr);
    glCompileShader(shader);
    int done = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &done);
    if (done) return shader;
    char why[1000] = "";
    glGetShaderInfoLog(shader, sizeof why, nullptr, why);
    Log::Error(std::string("[Draw] a program does not compile: ") + why);
    return shader;
}

Program Link(uint32_t features) {
    Program program{BuildProgram(vertexSource, fragmentSource, features)};
    // glUniform1i writes to the program in use, so this precedes the sampler units below. They
    // never change afterwards and are set just once.
    glUseProgram(program.id);
    program.view = glGetUniformLocation(program.id, "view");
    program.corner = glGetUniformLocation(program.id, "corner");
    program.bias = glGetUniformLocation(program.id, "bias");
    glUniform1i(glGetUniformLocation(program.id, "picture"), 0);
    glUniform1i(glGetUniformLocation(program.id, "mask"), 1);
    glUniformBlockBinding(program.id, glGetUniformBlockIndex(program.id, "Spaces"), 0);
    return program;
}

}  // namespace

bool Start() {
    static bool tried = false;
    // The exchange runs before the window is asked, so the first call uses up the only attempt
    // whatever comes of it; later calls just repeat the result.
    if (std::exchange(tried, true) || !Window::CanDraw()) return ready;
    const auto* version = reinterpret_cast<const char*>(glGetString(GL_VERSION));
    if (!version) {
        Log::Error("[Draw] no OpenGL ES 3: nothing can be drawn");
        return false;
    }
    const auto* extensions = reinterpret_cast<const char*>(glGetString(GL_EXTENSIONS));
    auto renderer = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    bool software = renderer && std::strstr(renderer, "llvmpipe");  // it would draw steps into soft edges
    anisotropy = extensions && std::strstr(extensions, "GL_EXT_texture_filter_anisotropic") && !software;
    ready = true;
    std::atexit([] { ready = false; });  // what is freed later must not call a driver that is gone
    return true;
}
bool Ready() { return ready; }
bool HasAnisotropy() { return anisotropy; }

void SendSpaces(const std::vector<Space>& spaces) {
    if (!spaceBuffer) glGenBuffers(1, &spaceBuffer);
    glBindBuffer(GL_UNIFORM_BUFFER, spaceBuffer);
    glBufferData(GL_UNIFORM_BUFFER, GLsizeiptr(spaces.size() * sizeof(Space)), spaces.data(), GL_STREAM_DRAW);
}

// `first` should be a multiple of SpacesAtOnce, as the pages of a batch are: that also meets the
// driver's alignment for offsets. The range always spans 256 spaces, so the buffer sent before has
// to reach that far.
void UseSpaces(size_t first) {
    glBindBufferRange(GL_UNIFORM_BUFFER, 0, spaceBuffer, GLintptr(first * sizeof(Space)),
                      SpacesAtOnce * sizeof(Space));
}

void UseProgram(uint32_t features, Vec2 targetSize, Vec2 corner, float bias) {
    Program& program = programs[features];
    if (!program.id) program = Link(features);
    glUseProgram(program.id);
    // Maps the target's pixels to -1..1. With a width of 800 and a corner at 100, pixel 100 gives
    // 0.25 - 0.25 - 1 = -1 and pixel 900 gives 2.25 - 0.25 - 1 = 1.
    glUniform4f(program.view, 2 / targetSize.x, 2 / targetSize.y, -2 * corner.x / targetSize.x - 1,
                -2 * corner.y / targetSize.y - 1);
    if (features & Masked) glUniform2f(program.corner, corner.x, corner.y);
    if (features & Biased) glUniform1f(program.bias, bias);
}

uint32_t BuildProgram(const char* vertex, const char* fragment, uint32_t features) {
    const uint32_t program = glCreateProgram();
    for (auto [kind, source] : {std::pair{GL_VERTEX_SHADER, vertex}, {GL_FRAGMENT_SHADER, fragment}}) {
        uint32_t shader = Compile(uint32_t(kind), features, source);
        glAttachShader(program, shader);
        // Only marks the shader: it lives on while it is attached and goes away together with the
        // program.
        glDeleteShader(shader);
    }
    glLinkProgram(program);
    int done = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &done);
    if (done) return program;
    glDeleteProgram(program);
    return 0;
}

void BindTexture(uint32_t texture) { glBindTexture(GL_TEXTURE_2D, texture); }

void BindMask(uint32_t texture) {
    glActiveTexture(GL_TEXTURE1);
    glBindTexture(GL_TEXTURE_2D, texture);
    // BindTexture binds to whichever unit is active, so unit 0 must be active again.
    glActiveTexture(GL_TEXTURE0);
}

// The numbers 0 to 4 are the locations in the vertex shader. Colour and cover are normalized, so
// 255 and 0xFFFF arrive as 1.0; `space` goes through the integer variant because the shader reads
// it as a uint index.
void SetVertexLayout() {
    auto offset = [](size_t bytes) { return reinterpret_cast<const void*>(bytes); };
    for (uint32_t i = 0; i < 5; i++) glEnableVertexAttribArray(i);
    glVertexAttribPointer(0, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex), offset(offsetof(Vertex, x)));
    glVertexAttribPointer(1, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex), offset(offsetof(Vertex, u)));
    glVertexAttribPointer(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Vertex), offset(offsetof(Vertex, color)));
    glVertexAttribIPointer(3, 1, GL_UNSIGNED_SHORT, sizeof(Vertex), offset(offsetof(Vertex, space)));
    glVertexAttribPointer(4, 1, GL_UNSIGNED_SHORT, GL_TRUE, sizeof(Vertex), offset(offsetof(Vertex, cover)));
}

}  // namespace Engine::Gpu
