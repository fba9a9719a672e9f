set(uses engine/audio engine/render)
