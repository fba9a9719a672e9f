#pragma once

#include "engine/render/MeshRenderer.h"
#include "engine/scene/Template.h"
#include "engine/ui/Shimmer.h"
#include "engine/ui/UiParticles.h"
#include "engine/ui/binding/Binder.h"
#include "engine/ui/text/LocalizedLabel.h"
#include "game/hud/widgets/TweenAnimations.h"

namespace KV
{

// Connections of view models to what a plain "{Path}" can't reach.

/// The value is the object's height, and its depth, too.
class FloatToLocalYBinder : public Binder
{
public:
    VariableSlot<float> floatBinding;

protected:
    void DeclareBindings() override;

private:
    BOOST_DESCRIBE_CLASS(FloatToLocalYBinder, (Binder), (floatBinding), (), ())
};

/// Gives a renderer's own material another picture.
class MeshRendererTextureBinder : public Binder
{
public:
    VariableSlot<std::shared_ptr<Texture>> textureBinding;
    Ref<MeshRenderer> meshRenderer;
    std::string materialTextureName; // as the shader calls it

protected:
    void DeclareBindings() override;

private:
    BOOST_DESCRIBE_CLASS(MeshRendererTextureBinder, (Binder), (textureBinding, meshRenderer, materialTextureName), (),
                         ())
};

/// Margins of the text beside it: left, top, right, bottom. View files know it by two names.
class TextMarginBinder : public Binder
{
public:
    using DescribedAs = TextMarginBinder;

    VariableSlot<Vec4> margin;

protected:
    void DeclareBindings() override;

private:
    BOOST_DESCRIBE_CLASS(TextMarginBinder, (Binder), (margin), (), ())
};

class GlyphtextExtraBinder : public TextMarginBinder
{};

class GlyphtextCanvixExtraBinder : public TextMarginBinder
{};

/// Changes a number inside the localized text beside it; the text must have a variable of that name already.
class LocalizeVariableBinder : public Binder
{
public:
    AnySlot variableBinding;
    std::string variableName;

    static void Mark(Marks<LocalizeVariableBinder>& marks) { marks.Needs<LocalizedLabel>(); }

protected:
    void DeclareBindings() override;

private:
    BOOST_DESCRIBE_CLASS(LocalizeVariableBinder, (Binder), (variableBinding, variableName), (), ())
};

/// Shows a copy of the bound template. There is one at most.
class InstantiateGameObjectBinder : public Binder
{
public:
    VariableSlot<Template<SceneObject>> gameObjectBindingInfo;
    Ref<Transform> instancingParent; // in place of its own object
    bool inheritParentsLayer = false;

protected:
    void DeclareBindings() override;

private:
    void Show(const Template<SceneObject>& model);

    Ref<SceneObject> instance;

    BOOST_DESCRIBE_CLASS(InstantiateGameObjectBinder, (Binder),
                         (gameObjectBindingInfo, instancingParent, inheritParentsLayer), (), ())
};

// Those that play something: while a flag says so, or each time that an event asks for it.

class EaselineAnimationBinder : public Binder
{
public:
    VariableSlot<bool> isPlaying;
    EventSlot<> play, stop;
    CommandSlot<> completed; // the latest playback has come to its end by itself
    Ref<TweenAnimation> animation;

    void OnDisabled() override;

protected:
    void DeclareBindings() override;

private:
    void Play();
    void Stop();
    Task<> ReportCompletion(Token playback);

    CancellationSource waiting;

    BOOST_DESCRIBE_CLASS(EaselineAnimationBinder, (Binder), (isPlaying, play, stop, completed, animation), (), ())
};

class ShimmerfxTweenerBinder : public Binder
{
public:
    VariableSlot<bool> isPlaying;
    EventSlot<> play;
    Ref<Shimmer> tweener;

    void OnDisabled() override;

protected:
    void DeclareBindings() override;

private:
    void Play(bool isPlaying);

    BOOST_DESCRIBE_CLASS(ShimmerfxTweenerBinder, (Binder), (isPlaying, play, tweener), (), ())
};

class SparkfieldBinder : public Binder
{
public:
    VariableSlot<bool> isPlaying;
    EventSlot<> play;
    Ref<UiParticles> particles;

protected:
    void DeclareBindings() override;

private:
    void Play(bool isPlaying);

    BOOST_DESCRIBE_CLASS(SparkfieldBinder, (Binder), (isPlaying, play, particles), (), ())
};

} // namespace KV
