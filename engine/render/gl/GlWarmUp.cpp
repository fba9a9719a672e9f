/*
 * Links each listed shader in a context of its own and draws one triangle with the state, vertex
 * layout and target formats of the real draw, since drivers may put off compiling until these are
 * known. Execute makes the context current and calls Run for each entry, which sets up a Scratch,
 * binds textures, draws and waits. Finished draws are counted in Done.
 */
#include "engine/render/gl/GlWarmUp.h"

#include "engine/core/Errors.h"
#include "engine/host/Display.h"
#include "engine/render/gl/GlGeometry.h"
#include "engine/render/shader/ShaderProgram.h"

#include <GLES3/gl3.h>

namespace Engine
{

namespace
{

constexpr int Size = 16; // of the picture

/// A tiny picture and one triangle of zeros. All of it lives in the worker's context alone.
class Scratch
{
public:
    // Works with plain names rather than GlObject handles, as those would be deleted later on the
    // main thread, where another context is current.
    explicit Scratch(const GlWarmUp::Draw& draw)
    {
        glGenFramebuffers(1, &framebuffer);
        glGenVertexArrays(1, &array);
        glGenTextures(2, pictures);
        glGenBuffers(2, buffers);
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        // A pass that writes depth alone has no colour picture, so the framebuffer matches that of
        // a shadow draw.
        if (draw.Target != TextureFormat::Depth) Attach(pictures[0], draw.Target, GL_COLOR_ATTACHMENT0);
        if (draw.HasDepth) Attach(pictures[1], TextureFormat::Depth, GL_DEPTH_ATTACHMENT);
        glViewport(0, 0, Size, Size);

        // The values don't matter, only that there are enough bytes for three vertices, or for one
        // record of the kinds that step per instance.
        constexpr std::array<std::byte, 1024> zeros{};
        constexpr std::uint16_t corners[] = {0, 1, 2};
        glBindVertexArray(array);
        glBindBuffer(GL_ARRAY_BUFFER, buffers[0]);
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
        glBufferData(GL_ARRAY_BUFFER, zeros.size(), zeros.data(), GL_STATIC_DRAW);
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, sizeof(corners), corners, GL_STATIC_DRAW);
        // Comes last, because the attributes refer to the buffer bound by now. Meshes get the
        // default voxel layout here.
        DescribeVertices(draw.Vertices);
    }

    ~Scratch()
    {
        glDeleteFramebuffers(1, &framebuffer);
        glDeleteVertexArrays(1, &array);
        glDeleteTextures(2, pictures);
        glDeleteBuffers(2, buffers);
    }

    Scratch(const Scratch&) = delete;
    Scratch& operator=(const Scratch&) = delete;

private:
    // Attaches to the framebuffer that is bound, so the constructor binds it first. The null
    // pointer reserves storage without filling it.
    static void Attach(unsigned picture, TextureFormat format, unsigned place)
    {
        const GlFormat numbers = GlFormatOf(format);
        glBindTexture(GL_TEXTURE_2D, picture);
        glTexImage2D(GL_TEXTURE_2D, 0, static_cast<int>(numbers.Internal), Size, Size, 0, numbers.Format, numbers.Type,
                     nullptr);
        glFramebufferTexture2D(GL_FRAMEBUFFER, place, GL_TEXTURE_2D, picture, 0);
    }

    unsigned framebuffer = 0, array = 0, pictures[2] = {}, buffers[2] = {};
};

/// With units in the same order as at real draws.
void BindTextures(const GlWarmUp& warmUp, const GlWarmUp::Draw& draw, unsigned program)
{
    // Counts textures alone; other uniforms take no unit.
    unsigned unit = 0;
    for (const GlUniform& uniform : ListUniforms(program))
    {
        if (!uniform.Texture) continue;
        const auto known = draw.Textures.find(uniform.Name);
        // The kind serves as the index into Neutral, whose order must follow the enum.
        const auto neutral = static_cast<std::size_t>(*uniform.Texture);
        glUniform1i(uniform.Location, static_cast<int>(unit));
        glActiveTexture(GL_TEXTURE0 + unit++);
        glBindTexture(*uniform.Texture == TextureKind::Volume ? GL_TEXTURE_3D : GL_TEXTURE_2D,
                      known == draw.Textures.end() ? warmUp.Neutral[neutral] : known->second);
    }
}

void Run(const GlWarmUp& warmUp, const GlWarmUp::Draw& draw)
{
    // Its destructor frees the picture and the buffers even if a later step throws.
    const Scratch scratch(draw);
    const unsigned program = glCreateProgram();
    LinkProgram(program, draw.Glsl);
    // glUniform1i acts on the program in use, so this must precede BindTextures.
    glUseProgram(program);
    BindTextures(warmUp, draw, program);
    ChangeDrawState(draw.State);
    glFrontFace(GL_CW);
    // One instance suits all kinds: attributes that step per instance read the first record.
    glDrawElementsInstanced(GL_TRIANGLES, 3, GL_UNSIGNED_SHORT, nullptr, 1);
    // Waits until the driver is through, so that Done counts only work that is really finished.
    glFinish();
    glDeleteProgram(program);
}

} // namespace

void GlWarmUp::Execute() const
{
    Context->MakeCurrent();
    // A shader that fails is skipped without being counted, and the next one still gets its turn.
    for (const Draw& draw : Draws)
        try
        {
            Run(*this, draw);
            if (draw.Target != TextureFormat::Depth) ++*Done; // shadows go without saying
        }
        catch (const InvalidDataError&) // a faulty shader is told of where it is really used
        {}
    Context->Release();
}

} // namespace Engine
