/*
 * Connects bound values and commands to scene objects: positions, textures, text, spawned objects
 * and effects. Each binder declares its handlers in DeclareBindings, and those with more to do
 * pass on to a Play, Stop or Show method. The animation and shimmer binders also stop their effect
 * when they are disabled.
 */
#include "game/hud/widgets/Binders.h"

#include "engine/async/Combine.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace KV
{

void FloatToLocalYBinder::DeclareBindings()
{
    On(floatBinding, [this](float value) {
        Transform& moved = GetTransform();
        moved.SetLocalPosition({moved.LocalPosition().x, value, value});
    });
}

void MeshRendererTextureBinder::DeclareBindings()
{
    On(textureBinding, [this](const std::shared_ptr<Texture>& texture) {
        if (meshRenderer) meshRenderer->OwnMaterial().Values.Set(ShaderId(materialTextureName), texture);
    });
}

void TextMarginBinder::DeclareBindings()
{
    On(margin, [this](Vec4 value) {
        if (Text* text = Get<Text>()) text->Margins = {value.x, value.y, value.z, value.w};
    });
}

void LocalizeVariableBinder::DeclareBindings()
{
    On(variableBinding, [this] {
        LocalizedLabel& label = *Get<LocalizedLabel>();
        const auto& variables = label.String().Variables;
        const auto known = std::ranges::find(variables, variableName, &std::pair<std::string, TextArgument>::first);
        // The variable must already exist in the label and be a number; otherwise the label is
        // left as it is.
        if (known == variables.end() || !known->second.ToValue(nullptr).IsNumber()) return;
        int value = 0;
        variableBinding.Value().CopyTo(TypeOf<int>(), &value);
        label.SetVariable(variableName, value);
    });
}

void InstantiateGameObjectBinder::DeclareBindings()
{
    On(gameObjectBindingInfo, [this](const Template<SceneObject>& model) { Show(model); }, [this] { Show(nullptr); });
}

void InstantiateGameObjectBinder::Show(const Template<SceneObject>& model)
{
    // Taken out of instance first, so the field is empty if there is no new model to show.
    if (const Ref<SceneObject> previous = std::exchange(instance, {}))
    {
        // Switched off first, so that it is out of use even if its destruction takes effect later.
        previous->SetActive(false);
        Destroy(previous);
    }
    if (!model) return;

    SceneObject& parent = instancingParent ? instancingParent->Object() : Object();
    instance = Instantiate(model, {.Parent = &parent});
    Transform& placed = instance->GetTransform();
    // Only a plain transform is reset to the parent's origin; a RectTransform keeps the placement
    // it came with.
    if (!placed.As<RectTransform>())
    {
        placed.SetLocalRotation({});
        placed.SetLocalPosition({});
    }
    if (!inheritParentsLayer) return;
    instance->SetLayer(parent.Layer());
    // Reaches the direct children only; deeper descendants keep their layers.
    for (int i = 0; i < placed.ChildCount(); i++)
        placed.Child(i).Object().SetLayer(parent.Layer());
}

void EaselineAnimationBinder::DeclareBindings()
{
    On(isPlaying, [this](bool value) { value ? Play() : Stop(); });
    On(play, [this] { Play(); });
    On(stop, [this] { Stop(); });
    On(completed);
}

void EaselineAnimationBinder::Play()
{
    // Ends the wait for the previous playback, so a restart doesn't report completion twice.
    waiting.Cancel();
    if (!animation) return;
    animation->Restart();
    waiting = CancellationSource();
    // Without a bound command nobody needs the completion, so no wait is started.
    if (completed.IsBound()) Forget(ReportCompletion(waiting.GetToken()), this);
}

void EaselineAnimationBinder::Stop()
{
    // Cancelled before the animation stops, so that the stop isn't reported as a completion.
    waiting.Cancel();
    if (animation) animation->Stop();
}

Task<> EaselineAnimationBinder::ReportCompletion(Token playback)
{
    if (co_await WaitForCompletionAsync(animation, playback)) completed.Execute();
}

void EaselineAnimationBinder::OnDisabled()
{
    Stop();
    Binder::OnDisabled();
}

void ShimmerfxTweenerBinder::DeclareBindings()
{
    On(isPlaying, [this](bool value) { Play(value); });
    On(play, [this] { Play(true); });
}

void ShimmerfxTweenerBinder::Play(bool isPlaying)
{
    if (!tweener) return;
    // Cleared in both cases: playing starts afresh, and Play(false) does nothing more than this.
    tweener->Clear();
    if (isPlaying) tweener->Play();
}

void ShimmerfxTweenerBinder::OnDisabled()
{
    Play(false);
    Binder::OnDisabled();
}

void SparkfieldBinder::DeclareBindings()
{
    On(isPlaying, [this](bool value) { Play(value); });
    On(play, [this] { Play(true); });
}

void SparkfieldBinder::Play(bool isPlaying)
{
    if (!particles) return;
    // Unlike the shimmer, playing here doesn't clear first; only false removes what is there.
    if (isPlaying)
        particles->Play();
    else
        particles->Clear();
}

} // namespace KV
