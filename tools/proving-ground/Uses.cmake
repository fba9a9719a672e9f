set(uses game/app game/rehearsal)
