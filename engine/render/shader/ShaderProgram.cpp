/*
 * Compiles and links a program, sorts its uniforms and sends them their values before a draw. The
 * constructor links first, then asks the driver for the active uniforms and splits them into model
 * data, samplers with fixed units, and numbers. Use makes the program current and sends what is
 * out of date, looking for each value in the own values, then the material, then the globals, and
 * at last falling back to a default. SetModel writes to whichever program is current, so it must
 * come after Use.
 */
#include "engine/render/shader/ShaderProgram.h"

#include "engine/core/Errors.h"
#include "engine/render/NeutralTextures.h"
#include "engine/render/Texture.h"
#include "engine/render/shader/GraphicsStates.h"
#include "engine/render/shader/ShaderGlobals.h"

#include <GLES3/gl3.h>
#include <string>

namespace Engine
{

namespace
{

std::string Trimmed(std::string text)
{
    while (!text.empty() && (text.back() == '\n' || text.back() == '\0'))
        text.pop_back();
    return text;
}

/// One half of a program while it is being put together.
class Stage
{
public:
    // The compile status isn't read here, since asking can make the caller wait for the compiler;
    // LinkProgram asks only when linking has failed.
    Stage(unsigned kind, const std::string& text) : name(glCreateShader(kind))
    {
        const char* pointer = text.c_str();
        glShaderSource(name, 1, &pointer, nullptr);
        glCompileShader(name);
    }

    // A shader that is still attached to a program is only marked here, and the driver frees it
    // once the program is gone.
    ~Stage() { glDeleteShader(name); }

    Stage(const Stage&) = delete;
    Stage& operator=(const Stage&) = delete;

    void Check() const
    {
        int isFine = 0, length = 0;
        glGetShaderiv(name, GL_COMPILE_STATUS, &isFine);
        if (isFine) return;
        glGetShaderiv(name, GL_INFO_LOG_LENGTH, &length);
        std::string words(static_cast<std::size_t>(length), '\0');
        glGetShaderInfoLog(name, length, nullptr, words.data());
        throw InvalidDataError(Trimmed(words));
    }

    unsigned Name() const { return name; }

private:
    unsigned name;
};

TextureKind KindOf(unsigned type)
{
    return type == GL_SAMPLER_3D          ? TextureKind::Volume
           : type == GL_SAMPLER_2D_SHADOW ? TextureKind::Shadow
                                          : TextureKind::Flat;
}

// Sends as many components as the uniform has: of (1, 2, 3, 4) a vec2 gets 1 and 2. Types not
// listed, such as matrices, are left untouched.
void SetUniform(int location, unsigned type, const Vec4& value)
{
    switch (type)
    {
    case GL_FLOAT:
        return glUniform1f(location, value.x);
    case GL_FLOAT_VEC2:
        return glUniform2f(location, value.x, value.y);
    case GL_FLOAT_VEC3:
        return glUniform3f(location, value.x, value.y, value.z);
    case GL_FLOAT_VEC4:
        return glUniform4f(location, value.x, value.y, value.z, value.w);
    case GL_INT:
    case GL_BOOL:
        return glUniform1i(location, ToInt32(value.x));
    default:
        return;
    }
}

} // namespace

void LinkProgram(unsigned program, const GlslPair& glsl)
{
    const Stage vertex(GL_VERTEX_SHADER, glsl.Vertex), fragment(GL_FRAGMENT_SHADER, glsl.Fragment);
    glAttachShader(program, vertex.Name());
    glAttachShader(program, fragment.Name());
    glLinkProgram(program);
    int isFine = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &isFine);
    if (isFine) return;
    // A stage that didn't compile also fails the link, and its own log names the cause, so both
    // stages are checked before the linker's log is used.
    vertex.Check();
    fragment.Check();
    std::string words(4096, '\0');
    glGetProgramInfoLog(program, static_cast<int>(words.size()), nullptr, words.data());
    throw InvalidDataError(Trimmed(words));
}

std::vector<GlUniform> ListUniforms(unsigned program)
{
    std::vector<GlUniform> uniforms;
    int count = 0;
    glGetProgramiv(program, GL_ACTIVE_UNIFORMS, &count);
    for (int i = 0; i < count; i++)
    {
        char name[128];
        int length = 0, size = 0;
        unsigned type = 0;
        glGetActiveUniform(program, static_cast<unsigned>(i), sizeof(name), &length, &size, &type, name);
        GlUniform& uniform = uniforms.emplace_back(name, glGetUniformLocation(program, name), type);
        if (type == GL_SAMPLER_2D || type == GL_SAMPLER_3D || type == GL_SAMPLER_2D_SHADOW)
            uniform.Texture = KindOf(type);
    }
    return uniforms;
}

ShaderProgram::ShaderProgram(const GlslPair& glsl, const ShaderText& text) : program(GlObject::Kind::Program)
{
    LinkProgram(program.Name(), glsl);
    SortUniforms(text);
}

/// Each sampler gets a unit of its own, for good: two kinds on one unit would fail the draw, even unused.
void ShaderProgram::SortUniforms(const ShaderText& text)
{
    // glUniform1i writes to the current program, so this one must be current before the units are
    // set.
    GlDevice::Find()->UseProgram(program.Name());
    for (const GlUniform& uniform : ListUniforms(program.Name()))
    {
        const ShaderId id(uniform.Name);
        const ShaderText::Property* property = text.Find(id);
        // SetModel fills these three, so they stay out of the lists and no material value reaches
        // them.
        if (uniform.Name == "_Model")
            model = uniform.Location;
        else if (uniform.Name == "_ModelNormal")
            modelNormal = uniform.Location;
        else if (uniform.Name == "_ReceivesShadows")
            receivesShadows = uniform.Location;
        else if (uniform.Texture)
        {
            // Units count up from 0 in the order in which the driver lists the samplers: after two
            // of them, the next gets unit 2.
            const int unit = static_cast<int>(samplers.size());
            glUniform1i(uniform.Location, unit);
            samplers.push_back({id, unit, *uniform.Texture, property ? property->Neutral : NeutralTexture::Clear});
        }
        else
            uniforms.push_back({id, uniform.Location, uniform.Type, property ? property->Default : Vec4()});
    }
}

void ShaderProgram::Use(const ShaderValues* own, const ShaderValues* material)
{
    const std::array wanted{own ? own->Version() : 0, material ? material->Version() : 0,
                            ShaderGlobals::Current().Version()};
    const bool wasCurrent = GlDevice::Find()->UseProgram(program.Name());
    const bool isFresh = wanted == versions;
    // Numbers are stored in the program and survive a switch to another one, but texture units are
    // shared by all programs. Coming back with unchanged versions therefore sends only the
    // textures.
    if (wasCurrent && isFresh) return;
    if (!isFresh) SetNumbers(own, material);
    SetTextures(own, material);
    versions = wanted;
}

void ShaderProgram::SetNumbers(const ShaderValues* own, const ShaderValues* material) const
{
    const ShaderGlobals& globals = ShaderGlobals::Current();
    // Returns whether the search ends here; a null pointer or an empty variant leaves the turn to
    // the next source.
    const auto set = [](const Uniform& uniform, const auto* value) {
        if (!value) return false;
        if (const Vec4* numbers = std::get_if<Vec4>(value)) SetUniform(uniform.Location, uniform.Type, *numbers);
        if (const Matrix4* matrix = std::get_if<Matrix4>(value); matrix && uniform.Type == GL_FLOAT_MAT4)
            glUniformMatrix4fv(uniform.Location, 1, GL_FALSE, &(*matrix)[0].x);
        return !std::holds_alternative<std::monostate>(*value);
    };
    for (const Uniform& uniform : uniforms)
    {
        if (own && set(uniform, own->Find(uniform.Id))) continue;
        if (material && set(uniform, material->Find(uniform.Id))) continue;
        if (set(uniform, &globals.Get(uniform.Id))) continue;
        // The program remembers what was sent last, so without this a number from the previous
        // material would stay.
        SetUniform(uniform.Location, uniform.Type, uniform.Default);
    }
}

/// A dead one counts as none.
std::shared_ptr<Texture> ShaderProgram::FindTexture(ShaderId id, const ShaderValues* own, const ShaderValues* material)
{
    for (const ShaderValues* values : {own, material})
        if (std::shared_ptr<Texture> texture = values ? values->GetTexture(id) : nullptr) return texture;
    const auto* global = std::get_if<std::weak_ptr<Texture>>(&ShaderGlobals::Current().Get(id));
    return global ? global->lock() : nullptr;
}

OrderedMap<std::string, SampledTexture> ShaderProgram::TexturesFrom(const ShaderValues* own,
                                                                    const ShaderValues* material) const
{
    OrderedMap<std::string, SampledTexture> textures;
    // Searches as SetTextures does, and leaves out samplers for which nothing was found.
    for (const Sampler& sampler : samplers)
        if (const std::shared_ptr<Texture> texture = FindTexture(sampler.Id, own, material))
            textures.Add(sampler.Id.Name(), SampledTexture::Of(*texture));
    return textures;
}

void ShaderProgram::SetTextures(const ShaderValues* own, const ShaderValues* material) const
{
    for (const Sampler& sampler : samplers)
    {
        const std::shared_ptr<Texture> texture = FindTexture(sampler.Id, own, material);
        // A texture of another kind than the sampler, or one whose Prepare gives 0, is replaced by
        // the neutral one of the sampler's kind.
        unsigned name = texture && texture->Kind() == sampler.Kind ? texture->Prepare() : 0;
        if (!name) name = NeutralTextures::Current().Find(sampler.Kind, sampler.Neutral);
        GlDevice::Find()->UseTexture(sampler.Unit, sampler.Kind, name);
    }
}

void ShaderProgram::SetModel(const Matrix4& matrix, bool isShadowed)
{
    if (receivesShadows >= 0) glUniform1f(receivesShadows, isShadowed ? 1 : 0);
    if (model >= 0) glUniformMatrix4fv(model, 1, GL_FALSE, &matrix[0].x);
    if (modelNormal < 0) return;
    // The inverse transpose, up to a factor that is positive also for mirrored places.
    const Vec3 x = matrix[0].XYZ(), y = matrix[1].XYZ(), z = matrix[2].XYZ();
    // Negative for a mirrored matrix: x = (-1, 0, 0) with plain y and z gives -1. Without the
    // sign, normals would then point the opposite way.
    const float sign = Dot(Cross(x, y), z) < 0 ? -1.f : 1.f;
    // The cross products equal the inverse transpose times the determinant, so nothing is divided,
    // even for a matrix flattened along one axis. Scaling x by 2 gives the diagonal (1, 2, 2),
    // which is twice (0.5, 1, 1): directions are right, lengths aren't kept.
    const Vec3 columns[] = {Cross(y, z) * sign, Cross(z, x) * sign, Cross(x, y) * sign};
    glUniformMatrix3fv(modelNormal, 1, GL_FALSE, &columns[0].x);
}

} // namespace Engine
