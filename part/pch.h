#pragma once

// What nearly every file of this library includes; a file still names what it uses.
#include "../platform/pch.h"
#include "gz/GZxSceneDoc.h"
#include "gz/SVxDocUtil.h"
#include "qn/body/QNxBody.h"
#include "qn/part/QNxPart.h"
#include "yl/feature/FeatureRequest.h"
