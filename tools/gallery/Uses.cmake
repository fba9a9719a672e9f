set(uses engine/render)
