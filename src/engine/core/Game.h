// Every source file includes this first. It is the precompiled header.
#pragma once
#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/core/Container.h"
#include "engine/core/Curve.h"
#include "engine/core/Delegate.h"
#include "engine/core/Fields.h"
#include "engine/core/Log.h"
#include "engine/core/Math.h"
#include "engine/core/Random.h"
#include "engine/core/Ref.h"
#include "engine/core/Routine.h"
#include "engine/core/Signals.h"
#include "engine/core/Statics.h"
#include "engine/core/Task.h"
#include "engine/core/Text.h"
#include "engine/core/Time.h"
