// Binds a stand-in in the game's context, before all others: what is bound later wins over it.
#pragma once
#include "engine/core/Game.h"

#define STAND_IN(install) INSTALLER("App", install, -1000)
