/*
 * Draws a canvas batch by batch into a picture or, if none is given, into the window. Paint sends
 * textures first, then the canvas's lists through one shared Stream, and sets shader, textures,
 * blending, clip and uniforms before each draw call. A batch with a mesh borrows that mesh's
 * vertex array for its call. Convert builds on Paint to pass one texture through a shader. All of
 * it needs a current OpenGL context.
 */
#include "engine/render/gpu/Painter.h"

#include "engine/core/Log.h"
#include "engine/render/Screen.h"
#include "engine/render/gpu/MeshBuffer.h"
#include "engine/render/gpu/ShaderProgram.h"
#include "engine/render/gpu/VertexArray.h"
#include "engine/scene/Time.h"

#include <cassert>

namespace
{
// The buffers through which all canvases go.
struct Stream
{
    unsigned Array = 0, Vertices = 0, Indices = 0;
    unsigned ValueBuffer = 0, Values = 0;
    std::unique_ptr<Texture> Background;

    static Stream& Get()
    {
        static Stream& stream = *new Stream; // lives as long as the card's memory
        return stream;
    }

    void Send(const Canvas& canvas)
    {
        // Made at the first use, when there is a context to make them in.
        if (!Array)
        {
            MakeVertexArray(Array, Vertices, Indices);
            glGenBuffers(1, &ValueBuffer);
            glGenTextures(1, &Values);
        }
        // Has to come before the indices are sent: their buffer is bound through the vertex array,
        // so with a mesh's array still bound they would overwrite that mesh's triangles.
        glBindVertexArray(Array);
        const auto send = [](GLenum target, const auto& list) {
            // Replacing the whole store lets the driver hand out fresh memory while earlier draw
            // calls still read the old.
            glBufferData(target, static_cast<long>(list.size() * sizeof(list[0])), list.data(),
                         GL_STREAM_DRAW);
        };
        glBindBuffer(GL_ARRAY_BUFFER, Vertices);
        send(GL_ARRAY_BUFFER, canvas.Vertices());
        send(GL_ELEMENT_ARRAY_BUFFER, canvas.Indices());

        glActiveTexture(GL_TEXTURE0 + Shader::Program::ValuesUnit);
        if (!canvas.Values().empty())
        {
            glBindBuffer(GL_TEXTURE_BUFFER, ValueBuffer);
            send(GL_TEXTURE_BUFFER, canvas.Values());
            glBindTexture(GL_TEXTURE_BUFFER, Values);
            glTexBuffer(GL_TEXTURE_BUFFER, GL_RGBA32F, ValueBuffer);
        }
        glActiveTexture(GL_TEXTURE0);
    }
};

struct Destination
{
    int Width, Height;

    explicit Destination(RenderTexture* picture)
        : Width(picture ? picture->Width() : static_cast<int>(Screen::Size.X)),
          Height(picture ? picture->Height() : static_cast<int>(Screen::Size.Y))
    {
        // This binds the target for reading too, which is what lets TakeBackground copy from it.
        glBindFramebuffer(GL_FRAMEBUFFER, picture ? picture->FrameBuffer() : 0);
        glViewport(0, 0, Width, Height);
    }

    Vec2 Size() const { return {static_cast<float>(Width), static_cast<float>(Height)}; }
};

void SetBlending(Shader::Blend blending)
{
    glBlendEquation(GL_FUNC_ADD);
    switch (blending)
    {
    case Shader::Blend::Over:
        // Colours carry their alpha multiplied in, so the source is added in full: half
        // transparent white is 0.5 in all four parts and gives 0.5 over black.
        glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
        break;
    case Shader::Blend::Multiply:
        glBlendFunc(GL_DST_COLOR, GL_ZERO);
        break;
    case Shader::Blend::Erase:
        // Only the source's alpha matters: 0.25 leaves three quarters of what was there.
        glBlendFunc(GL_ZERO, GL_ONE_MINUS_SRC_ALPHA);
        break;
    case Shader::Blend::Replace:
        glBlendFunc(GL_ONE, GL_ZERO);
        break;
    }
}

// Everything outside the area, which is given in the world, stays as it is.
void SetScissor(const Rect* area, const Affine& view, const Destination& target)
{
    if (!area)
        return glDisable(GL_SCISSOR_TEST);
    // The view turns the world into shares of the target from 0 to 1, so an edge at 0.25 lies at
    // pixel 200 of 800.
    const Rect share = view.BoundsOf(*area);
    // Edges are rounded rather than width and height, so areas that touch in the world touch in
    // pixels too, without gap or overlap.
    const auto left = static_cast<int>(std::lround(share.Min.X * target.Size().X));
    const auto bottom = static_cast<int>(std::lround(share.Min.Y * target.Size().Y));
    const auto right = static_cast<int>(std::lround(share.Max.X * target.Size().X));
    const auto top = static_cast<int>(std::lround(share.Max.Y * target.Size().Y));
    glEnable(GL_SCISSOR_TEST);
    // OpenGL refuses a negative width or height.
    glScissor(left, bottom, std::max(0, right - left), std::max(0, top - bottom));
}

// Copies what was drawn so far, so that a shader can look at it.
void TakeBackground(const Destination& target)
{
    auto& background = Stream::Get().Background;
    // The copy is kept between calls and made anew only for a target of another size.
    if (!background || background->Width() != target.Width || background->Height() != target.Height)
        background =
            std::make_unique<Texture>(Pixels(target.Width, target.Height), Texture::Filter::Linear);
    glActiveTexture(GL_TEXTURE0 + Shader::Program::BackgroundUnit);
    glBindTexture(GL_TEXTURE_2D, background->Name());
    glCopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 0, 0, target.Width, target.Height);
}

// A texture that is new binds itself while it is sent, so that comes first.
void SendTextures(const Canvas& canvas)
{
    for (const Canvas::Batch& batch : canvas.Batches())
        for (const Texture* texture : batch.Textures)
            if (texture)
                texture->Name();
}

void BindTextures(const Canvas::Batch& batch)
{
    for (std::size_t i = 0; i < batch.Textures.size(); ++i)
    {
        if (!batch.Textures[i])
            continue;
        // The first texture goes to the picture's unit, the second to FirstTextureUnit, the third
        // to the one after.
        const int unit = i == 0 ? Shader::Program::PictureUnit
                                : Shader::Program::FirstTextureUnit + static_cast<int>(i) - 1;
        glActiveTexture(GL_TEXTURE0 + static_cast<unsigned>(unit));
        glBindTexture(GL_TEXTURE_2D, batch.Textures[i]->Name());
    }
    glActiveTexture(GL_TEXTURE0);
}

void SetUniforms(const Shader::Program& program, const Canvas::Batch& batch, const Affine& view,
                 const Destination& target)
{
    // The card counts from -1 to 1.
    glUniform2f(program.ViewX, view.X.X * 2, view.X.Y * 2);
    glUniform2f(program.ViewY, view.Y.X * 2, view.Y.Y * 2);
    // The view gives 0 to 1, so everything is doubled and 1 taken off the origin: 0 becomes -1,
    // 0.5 becomes 0 and 1 stays 1.
    glUniform2f(program.ViewOrigin, view.Origin.X * 2 - 1, view.Origin.Y * 2 - 1);
    // A mesh stays unchanged on the card, so its place and tint come as uniforms. Batches from the
    // canvas's own vertices get the defaults.
    const Affine model = batch.Mesh ? batch.Matrix : Affine{};
    const Color tint = batch.Mesh ? batch.Tint : Color{};
    glUniform2f(program.ModelX, model.X.X, model.X.Y);
    glUniform2f(program.ModelY, model.Y.X, model.Y.Y);
    glUniform2f(program.ModelOrigin, model.Origin.X, model.Origin.Y);
    glUniform4f(program.ModelTint, tint.R, tint.G, tint.B, tint.A);
    glUniform1i(program.FirstRow, batch.Mesh ? batch.Row : 0);
    // The view's X axis is one unit as a share of the target: if 10 units fill 800 pixels, that is
    // 0.1 * 800 = 80. The length also holds for a turned view.
    glUniform1f(program.PixelsPerUnit, (view.X * target.Size()).Length());
    // A float loses its fine steps as it grows, so the seconds start again each hour: 3605 becomes
    // 5.
    glUniform1f(program.Seconds, static_cast<float>(std::fmod(Time::Game.Now, 3600)));
}

void Draw(const Canvas::Batch& batch)
{
    if (batch.Mesh)
        glBindVertexArray(batch.Mesh->Prepare());
    // With an index buffer bound, the pointer is an offset in bytes, at 4 for each index:
    // FirstIndex 6 gives 24.
    glDrawElements(GL_TRIANGLES, static_cast<int>(batch.IndexCount), GL_UNSIGNED_INT,
                   reinterpret_cast<const void*>(std::uintptr_t{batch.FirstIndex} * 4));
    // The next batch may draw from the canvas's own vertices, and nothing else binds their array
    // again.
    if (batch.Mesh)
        glBindVertexArray(Stream::Get().Array);
}
} // namespace

Affine Painter::ViewOf(const Rect& area)
{
    const Vec2 size = area.Size();
    // The inverse of the step from the unit square to the area: if that reaches from 10 to 30
    // across, 20 becomes 0.5.
    return Affine{{size.X, 0}, {0, size.Y}, area.Min}.Inverse();
}

void Painter::Fill(RenderTexture* into, Color color)
{
    const Destination target(into);
    // Clearing obeys the scissor, so one still on would leave part of the target as it was.
    glDisable(GL_SCISSOR_TEST);
    glClearColor(color.R * color.A, color.G * color.A, color.B * color.A, color.A);
    glClear(GL_COLOR_BUFFER_BIT);
}

void Painter::Paint(const Canvas& canvas, const Affine& view, RenderTexture* into)
{
    if (canvas.Batches().empty())
        return;
    SendTextures(canvas);
    Stream::Get().Send(canvas);
    const Destination target(into);
    glEnable(GL_BLEND);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    for (const Canvas::Batch& batch : canvas.Batches())
    {
        const Shader::Program& program = batch.Used->Compiled();
        glUseProgram(program.Name);
        // Copied anew for each such batch, so it sees what the batches before it have drawn.
        if (batch.Used->SeesBackground())
            TakeBackground(target);
        BindTextures(batch);
        SetBlending(batch.Used->Blending());
        SetScissor(batch.Clip < 0 ? nullptr : &canvas.Clips()[static_cast<std::size_t>(batch.Clip)],
                   view, target);
        SetUniforms(program, batch, view, target);
        Draw(batch);
    }
    glDisable(GL_SCISSOR_TEST);
    // OpenGL keeps an error until it is asked for, so this one may stem from an earlier call
    // outside this canvas.
    if (const GLenum error = glGetError(); error != GL_NO_ERROR)
        LogError("[Painter] OpenGL reports error 0x{:X}", error);
}

void Painter::Convert(const Texture& from, const Look& look, RenderTexture& into)
{
    Canvas canvas;
    canvas.Use(look, from);
    // The view is left at its default, so the quad's coordinates count as shares of the target,
    // and the rectangle of the whole texture covers all of it.
    canvas.AddQuad(Affine{}, Canvas::WholeTexture, Canvas::WholeTexture, {});
    Paint(canvas, Affine{}, &into);
}
