/*
 * Renders a lit mesh into a texture through OpenGL ES. Show only stores a closure in the texture's
 * store and asks the Renderer to draw anew; the OpenGL work happens in Draw, when that closure
 * runs. Draw renders into the Easel, a multisampled target shared by all pictures, and resolves
 * the result into the picture's own texture. The mesh is uploaded on its first drawing and reused
 * afterwards. If the program or the Easel cannot be made, possible turns false for good and Draw
 * destroys the textures it is given.
 */
#include "Engine/DepthPicture.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <cstddef>
#include <utility>

#include "Engine/Drawing/Gpu.h"
#include "Engine/Drawing/TextureStore.h"
#include "Engine/Log.h"
#include "Engine/Renderer.h"

namespace Engine {

// The OpenGL names of one uploaded mesh. They are deleted only if they were made and Gpu::Ready
// still holds, since the calls need a working context.
struct CardMesh {
    uint32_t layout = 0, vertices = 0, indices = 0;
    ~CardMesh() {
        if (!layout || !Gpu::Ready()) return;
        glDeleteVertexArrays(1, &layout);
        glDeleteBuffers(1, &vertices);
        glDeleteBuffers(1, &indices);
    }
};

// Both stand below CardMesh because destroying what onCard holds needs its full definition.
DepthMesh::DepthMesh() = default;
DepthMesh::~DepthMesh() = default;

namespace {

// Turns the mesh about centre and projects it, with away as the distance from the eye. For depth,
// raised can only pull a point nearer, through min(0.0, ...); its place in the picture does not
// move, as xy and w use away alone. The z term is multiplied by away to cancel the later division
// by w. With near 1 and far 3, a compared distance of 1 gives -1 and one of 3 gives 1. In ray,
// depth.z - depth.x is the view's reach, so a point that far to the side gets 0.9.
constexpr const char* vertexSource = R"(
uniform mat3 turn;
uniform vec3 centre;
uniform vec2 zoom;   // to the edges of the picture
uniform vec3 depth;  // the eye's distance, the nearest and the farthest that is drawn
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec2 grain;
layout(location = 3) in vec4 color;
layout(location = 4) in uint surface;
layout(location = 5) in vec3 raised;
out vec3 facing;
out vec3 ray;  // from the eye
out vec2 thread;
flat out vec3 tint;
flat out uint kind;
void main() {
    vec3 seen = turn * (position - centre);
    float away = seen.z + depth.x;
    float near = depth.y, far = depth.z, compared = away + min(0.0, (turn * raised).z);
    gl_Position = vec4(seen.xy * zoom, (far + near - 2.0 * far * near / compared) / (far - near) * away, away);
    facing = turn * normal;
    // The lamps stand close around it, so that what is flat mirrors more than one point of them.
    ray = vec3(0.9 * seen.xy / (depth.z - depth.x), 1.0);
    thread = grain;
    tint = color.rgb;
    kind = surface;
}
)";

// The studio: a bright sky over a dark floor, a large lamp at the upper left, a narrow one on the right and a
// warm one behind; around it stand tall screens of light, whose edges wander over whatever is polished as it
// turns. x runs to the right, y up, z away from the viewer.
constexpr const char* fragmentSource = R"(
const vec3 keyLight = vec3(-0.5003003, 0.7204324, -0.4802882);
const vec3 fillLight = vec3(0.7772070, 0.1195703, -0.6177800);
const vec3 halfway = vec3(-0.29077, 0.41870, -0.86032);
const vec3 softBox = vec3(-0.5498626, 0.6198450, -0.5598601);
const vec3 stripLight = vec3(0.8820753, 0.0, -0.4711084);
const vec3 kicker = vec3(-0.7990019, -0.0499376, 0.5992515);
in vec3 facing;
in vec3 ray;
in vec2 thread;
flat in vec3 tint;
flat in uint kind;
out vec4 result;

float clamp01(float v) { return clamp(v, 0.0, 1.0); }
float toward(vec3 a, vec3 light) { return max(0.0, dot(a, light)); }

vec3 environment(vec3 r) {
    float below = clamp01(-2.2 * r.y);
    float above = clamp01(pow(clamp01(r.y), 0.85));
    vec3 ground = vec3(0.11, 0.105, 0.11) - vec3(0.09, 0.085, 0.086) * below;
    vec3 sky = vec3(0.3, 0.3, 0.32) + vec3(0.65, 0.65, 0.66) * above;
    float edge = max(fwidth(r.y), 0.0001);  // the horizon is as sharp as the pixels allow
    vec3 base = mix(ground, sky, clamp01(r.y / edge + 0.5));
    float lamp = 2.4 * pow(toward(r, softBox), 16.0);
    float level = length(r.xz);
    float strip = level > 0.0001
        ? 1.7 * pow(max(0.0, dot(r.xz, stripLight.xz) / level), 50.0) * (1.0 - clamp01(1.5 * abs(r.y)))
        : 0.0;
    float warm = 0.5 * pow(toward(r, kicker), 8.0);
    return base + lamp * vec3(1.0, 1.0, 0.97) + strip * vec3(1.0, 1.0, 1.03) + warm * vec3(1.0, 0.8, 0.55);
}

float screens(vec3 r) {
    float around = atan(r.x, -r.z) + 0.7 * r.y;  // 0 = behind the viewer; they lean a little
    float side = abs(fract(around / 1.5707963 + 0.33) - 0.5);  // four of them
    float edge = 0.03 + fwidth(r.x) + fwidth(r.z);
    return smoothstep(0.17 + edge, 0.17 - edge, side) * smoothstep(-0.8, 0.3, r.y) *
           smoothstep(0.97, 0.6, r.y);
}

// Two threads over two, as carbon fibre is woven: each catches the light from another side.
vec3 woven(vec3 n) {
    vec2 at = thread / 0.02;
    vec2 cell = floor(at);
    bool across = mod(cell.x + cell.y, 4.0) < 2.0;
    float bend = (across ? fract(at.x) : fract(at.y)) - 0.5;
    float fine = clamp01(1.5 - 2.0 * max(fwidth(at.x), fwidth(at.y)));  // not where pixels are larger
    return normalize(n + fine * 0.5 * bend * (across ? vec3(1.0, 0.0, 0.0) : vec3(0.0, 1.0, 0.0)));
}

vec3 shade(vec3 n, vec3 c) {
    if (kind == 12u) n = woven(n);
    float key = toward(n, keyLight), fill = 0.5 * toward(n, fillLight), glint = toward(n, halfway);
    float rim = pow(1.0 - clamp01(-n.z), 3.0);
    vec3 mirrored = reflect(normalize(ray), n);
    float screen = screens(mirrored);
    vec3 env = environment(mirrored), polished = env + 0.5 * screen;
    float coat = screen * (0.26 + 0.3 * rim);      // on a clear lacquer
    float sheen = 0.03 + 0.05 * n.y + 0.1 * rim;  // on what is soft
    switch (kind) {
        case 0u:  // metal
            return c * (0.24 * key + 0.06 + 0.9 * polished) + 0.5 * pow(glint, 60.0) * vec3(1.0, 0.92, 0.75);
        case 1u:  // satin
            return c * (0.62 * key + 0.12 + 0.4 * fill + 0.32 * (env.r + env.g + env.b) / 3.0 + 0.12 * screen) +
                   0.18 * pow(glint, 12.0) * vec3(1.0, 0.9, 0.7);
        case 2u:  // marble
            return c * (0.35 * key + 0.14) + env * (0.6 * rim + 0.07) + 0.5 * coat + 1.1 * pow(glint, 80.0);
        case 9u:  // glass
            return c * (0.35 * key + 0.14) + env * (0.6 * rim + 0.1) + 1.3 * coat + 1.1 * pow(glint, 140.0);
        case 3u:  // paint
            return c * (0.7 * key + 0.16 + 0.35 * fill) + env * (0.05 + 0.55 * rim) + 1.3 * coat +
                   0.85 * pow(glint, 70.0);
        case 4u: case 14u:  // plastic, pearl
            return c * (0.7 * key + 0.16 + 0.35 * fill) + env * (0.06 + 0.42 * rim) + 1.3 * coat +
                   0.55 * pow(glint, 45.0);
        case 5u:  // chrome
            return c * (polished + 0.03);
        case 6u:  // steel
            return c * (0.4 * key + 0.1 + 0.3 * fill + 0.55 * polished) + 0.25 * pow(glint, 20.0);
        case 10u:  // gem
            return c * (0.55 * key + 0.28 + 0.35 * rim) + 0.45 * c * polished + 0.1 * rim * env + coat +
                   1.2 * pow(glint, 90.0);
        case 11u:  // what shines by itself
            return min(vec3(1.0), 1.3 * c + 0.15);
        case 12u:  // carbon
            return 0.06 * key + 0.05 + env * (0.45 * rim + 0.04) + 0.6 * coat + 0.5 * pow(glint, 60.0);
        case 13u:  // matte
            return c * (0.72 * key + 0.18 + 0.28 * fill) + 1.1 * sheen + 0.05 * pow(glint, 10.0);
        case 8u:  // leather
            return c * (0.66 * key + 0.22 + 0.3 * fill + 0.06 * rim + 2.0 * sheen) + 0.3 * sheen +
                   0.1 * pow(glint, 10.0);
        default:  // rubber
            return c * (0.66 * key + 0.22 + 0.3 * fill + 0.06 * rim) + sheen + 0.07 * pow(glint, 10.0);
    }
}

void main() { result = vec4(clamp(shade(normalize(facing), tint), 0.0, 1.0), 1.0); }
)";

// True until a drawing fails, and never set back. So DepthPicture::Possible can still answer true
// before the first picture has been drawn.
bool possible = true;

// Made once, on the first Draw, when a context is current. id must stay the first member: members
// are initialised in the order of declaration, and the locations are looked up in it.
struct Program {
    uint32_t id = Gpu::BuildProgram(vertexSource, fragmentSource);
    int turn = glGetUniformLocation(id, "turn"), centre = glGetUniformLocation(id, "centre");
    int zoom = glGetUniformLocation(id, "zoom"), depth = glGetUniformLocation(id, "depth");
};

// Where everything is drawn first, with several samples to a pixel; shared, so that each texture needs no
// depth of its own.
struct Easel {
    // drawing owns the multisampled buffers; result has no buffer of its own and gets the texture
    // of the current picture attached in Draw.
    uint32_t drawing = 0, result = 0;  // framebuffers
    uint32_t color = 0, depth = 0;
    int width = 0, height = 0;

    // Makes the buffers at least w by h. They only grow, each side for itself: after 200 x 100, a
    // request for 100 x 300 leads to 200 x 300, and both sizes then fit without new storage. The
    // new size is noted before it is known to work, so after a false answer Fit must not be asked
    // again; possible sees to that.
    bool Fit(int w, int h) {
        if (w <= width && h <= height) return true;
        width = std::max(w, width), height = std::max(h, height);
        if (!drawing) {
            glGenFramebuffers(1, &drawing);
            glGenFramebuffers(1, &result);
            glGenRenderbuffers(1, &color);
            glGenRenderbuffers(1, &depth);
        }
        int samples = 0;
        glGetIntegerv(GL_MAX_SAMPLES, &samples);
        // At most four samples: a maximum of 16 gives 4, one of 3 gives 3, and below 2 the buffers
        // get plain storage.
        samples = samples < 2 ? 0 : std::min(samples, 4);
        glBindFramebuffer(GL_FRAMEBUFFER, drawing);
        // Colour and depth go through the same lambda because a framebuffer is complete only if
        // its renderbuffers have the same number of samples.
        const auto attach = [&](uint32_t buffer, uint32_t format, uint32_t place) {
            glBindRenderbuffer(GL_RENDERBUFFER, buffer);
            glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, width, height);
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, buffer);
        };
        attach(color, GL_RGBA8, GL_COLOR_ATTACHMENT0);
        attach(depth, GL_DEPTH_COMPONENT24, GL_DEPTH_ATTACHMENT);
        return glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
    }
};

// Binds the mesh and uploads it the first time. Later calls bind the vertex array only, so changes
// to vertices or indices after the first drawing do not reach the card.
void BindMesh(const DepthMesh& mesh) {
    if (mesh.onCard) return glBindVertexArray(mesh.onCard->layout);
    mesh.onCard = std::make_unique<CardMesh>();
    CardMesh& card = *mesh.onCard;
    glGenVertexArrays(1, &card.layout);
    glGenBuffers(1, &card.vertices);
    glGenBuffers(1, &card.indices);
    glBindVertexArray(card.layout);
    using Vertex = DepthMesh::Vertex;
    glBindBuffer(GL_ARRAY_BUFFER, card.vertices);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(mesh.vertices.size() * sizeof(Vertex)), mesh.vertices.data(),
                 GL_STATIC_DRAW);
    // The vertex array records this binding, so it has to be made while card.layout is bound. Draw
    // can then pass a null pointer as the offset of the indices.
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, card.indices);
    // Four bytes for each index, matching GL_UNSIGNED_INT in Draw.
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(mesh.indices.size() * 4), mesh.indices.data(),
                 GL_STATIC_DRAW);
    auto offset = [](size_t bytes) { return reinterpret_cast<const void*>(bytes); };
    // The numbers 0 to 5 are the layout locations in vertexSource, and the types below must agree
    // with the inputs there.
    for (uint32_t i = 0; i < 6; i++) glEnableVertexAttribArray(i);
    glVertexAttribPointer(0, 3, GL_FLOAT, GL_FALSE, sizeof(Vertex), offset(offsetof(Vertex, at)));
    glVertexAttribPointer(1, 3, GL_FLOAT, GL_FALSE, sizeof(Vertex), offset(offsetof(Vertex, normal)));
    glVertexAttribPointer(2, 2, GL_FLOAT, GL_FALSE, sizeof(Vertex), offset(offsetof(Vertex, grain)));
    // Normalised, so that a byte of 255 arrives in the shader as 1.0.
    glVertexAttribPointer(3, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Vertex), offset(offsetof(Vertex, color)));
    glVertexAttribIPointer(4, 1, GL_UNSIGNED_BYTE, sizeof(Vertex), offset(offsetof(Vertex, surface)));
    glVertexAttribPointer(5, 3, GL_FLOAT, GL_FALSE, sizeof(Vertex), offset(offsetof(Vertex, raised)));
}

void SetView(const Program& program, const DepthView& view, float width, float height) {
    const Turn& t = view.turn;
    // OpenGL reads matrices column by column, so t.x, t.y and t.z become the columns: a point's x
    // is multiplied by t.x, and so on.
    const float turn[] = {t.x.x, t.x.y, t.x.z, t.y.x, t.y.y, t.y.z, t.z.x, t.z.y, t.z.z};
    // At the depth of the centre the distance cancels out, and one unit of the mesh covers scale
    // pixels. With scale 100 and width 400, a point 1 to the right lands at 2 * 100 / 400 = 0.5,
    // which is 100 pixels from the middle. What is nearer to the eye appears larger.
    const float zoom = 2 * view.distance * view.scale;
    // Stays above zero when the reach exceeds the distance: 2 - 3 would give -1. With a near plane
    // of 0 the shader's formula would give every point the same depth.
    const float nearest = std::max(view.distance - view.reach, 0.001f);
    glUseProgram(program.id);
    glUniformMatrix3fv(program.turn, 1, GL_FALSE, turn);
    glUniform3f(program.centre, view.centre.x, view.centre.y, view.centre.z);
    glUniform2f(program.zoom, zoom / width, zoom / height);
    glUniform3f(program.depth, view.distance, nearest, view.distance + view.reach);
}

// Storage of fixed size with a single level, hence the filters without mipmaps. GL_RGBA8 must
// match the colour buffer of the Easel, because a multisampled blit demands equal formats.
uint32_t MakeTexture(int width, int height) {
    uint32_t id = 0;
    glGenTextures(1, &id);
    glBindTexture(GL_TEXTURE_2D, id);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, width, height);
    for (auto setting : {GL_TEXTURE_MIN_FILTER, GL_TEXTURE_MAG_FILTER})
        glTexParameteri(GL_TEXTURE_2D, setting, GL_LINEAR);
    for (auto setting : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T})
        glTexParameteri(GL_TEXTURE_2D, setting, GL_CLAMP_TO_EDGE);
    return id;
}

// Runs with the OpenGL context current, as its statics are built on the first call and kept from
// then on. The order matters: the Easel has to fit before anything is drawn, and the multisampled
// picture is resolved into the texture at the end.
void Draw(Texture& texture, const DepthMesh& mesh, const DepthView& view) {
    static const Program program;
    static Easel easel;
    const int width = texture.Width(), height = texture.Height();
    if (possible && (!program.id || !easel.Fit(width, height))) {
        possible = false;
        Log::Error("[Draw] no pictures with depth on this machine");
    }
    if (!possible) return texture.Destroy();
    TextureStore& store = TextureAccess::Store(texture);
    // The texture is made once; later drawings write into the same id.
    if (!store.id) store.id = MakeTexture(width, height);

    glBindFramebuffer(GL_FRAMEBUFFER, easel.drawing);
    glViewport(0, 0, width, height);
    // The Easel may be larger than this picture, and glClear heeds the scissor but not the
    // viewport. So only the corner in use is cleared.
    glScissor(0, 0, width, height);
    glEnable(GL_SCISSOR_TEST);
    // The background is transparent and the shader writes alpha 1. Where two of four samples are
    // covered, the resolved pixel holds half the colour and half the alpha, so edges come out
    // premultiplied.
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    glDisable(GL_BLEND);
    glEnable(GL_DEPTH_TEST);
    glEnable(GL_CULL_FACE);
    glFrontFace(GL_CW);  // z runs away from the viewer
    BindMesh(mesh);
    SetView(program, view, float(width), float(height));
    glDrawElements(GL_TRIANGLES, int(mesh.indices.size()), GL_UNSIGNED_INT, nullptr);
    // Unbound, so that later index buffer bindings do not change the vertex array of this mesh.
    glBindVertexArray(0);
    glDisable(GL_CULL_FACE);
    glDisable(GL_DEPTH_TEST);

    glBindFramebuffer(GL_READ_FRAMEBUFFER, easel.drawing);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, easel.result);
    glFramebufferTexture2D(GL_DRAW_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, store.id, 0);
    // This resolves the samples. Source and target rectangles must be equal for a multisampled
    // source, and the scissor, still on, covers exactly this area.
    glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    glDisable(GL_SCISSOR_TEST);
    // After the blit the samples are of no use, as each Draw clears first. Saying so can spare a
    // tiled graphics chip from writing them to memory.
    const GLenum done[] = {GL_COLOR_ATTACHMENT0, GL_DEPTH_ATTACHMENT};
    glInvalidateFramebuffer(GL_READ_FRAMEBUFFER, 2, done);
}

}  // namespace

bool DepthPicture::Possible() { return possible; }

// Sides of zero or less become 1, so SetView never divides by zero.
DepthPicture::DepthPicture(int width, int height)
    : texture_(Texture::Create({std::max(width, 1), std::max(height, 1), {}})) {
    TextureStore& store = TextureAccess::Store(*texture_);
    store.drawn = store.looked = true;
}

// Replaces the closure in the store, so a second Show before the drawing leaves only the newer
// view to be drawn. The closure shares the mesh and copies the view, so the caller may let go of
// both. It holds the texture by plain pointer, because it lives in that texture's own store and
// owning it there would form a cycle.
void DepthPicture::Show(std::shared_ptr<const DepthMesh> mesh, const DepthView& view) {
    if (!texture_->Alive()) return;
    TextureAccess::Store(*texture_).draw = [texture = texture_.get(), mesh = std::move(mesh), view] {
        Draw(*texture, *mesh, view);
    };
    Renderer::DrawAnew();
}

}  // namespace Engine
