#pragma once

namespace Engine
{
}

/// The game calls the engine's things by their plain names.
namespace KV
{
using namespace Engine;
}
