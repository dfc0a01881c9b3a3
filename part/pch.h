#pragma once

// What nearly every file of this library includes; a file still names what it uses.
#include "../platform/pch.h"
#include "gz/GZxSceneDoc.h"
#include "qn/part/QNxPart.h"
#include "yl/feature/FeatureRequest.h"
