/*
 * Begins the lessons of a battle when it is prepared. The scope in lessons marks that they have
 * begun, so a repeated call does nothing until Stop has dropped it.
 */
#include "game/tutorials/GameplayTutorialSystem.h"

#include "engine/async/Combine.h"

namespace KV
{

void GameplayTutorialSystem::OnGameplayPreparing()
{
    if (lessons) return;
    lessons = std::make_unique<CancellationScope>();
    // The lambda is asked before each lesson, so it sees a decision that falls during an earlier
    // one.
    const auto room = std::make_shared<Classroom>(TutorialContext::Gameplay, battle, [this] { return !isDecided; });
    Forget(tutorials.TeachAsync(room, lessons->GetToken()), this);
}

} // namespace KV
