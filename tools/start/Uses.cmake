set(uses game/rehearsal)
