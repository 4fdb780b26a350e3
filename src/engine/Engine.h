/// What nearly every file needs of the engine. It is precompiled.
#pragma once
#include "engine/assets/Asset.h"
#include "engine/base/Bytes.h"
#include "engine/base/Collections.h"
#include "engine/base/DateTime.h"
#include "engine/base/Event.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Strings.h"
#include "engine/objects/ComponentClass.h"
#include "engine/objects/Layers.h"
#include "engine/objects/Loop.h"
#include "engine/objects/World.h"
#include "engine/records/Json.h"
#include "engine/records/Values.h"
#include "engine/scenes/Action.h"
#include "engine/tasks/Answer.h"
#include "engine/tasks/Background.h"
#include "engine/tasks/Wait.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <map>
#include <set>
#include <unordered_map>
#include <unordered_set>
