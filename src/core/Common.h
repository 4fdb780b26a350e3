/// The engine's everyday names, for the product's code. All others are written with `engine::`.
#pragma once
#include "engine/Engine.h"

using engine::Bytes, engine::Dictionary, engine::List, engine::MakeShared, engine::Ref, engine::Shared;
using engine::Color, engine::Quaternion, engine::Vector2, engine::Vector3;
using engine::Component, engine::GameObject;
using engine::EndOfFrame, engine::Frames, engine::NextFrame, engine::Seconds, engine::Until;
using engine::Finally, engine::Routine, engine::Start, engine::StartOn, engine::Task;
using engine::Log, engine::LogError, engine::SendEvent;
