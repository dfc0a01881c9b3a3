#pragma once

#include <functional>
#include <string>

#include "hwx/HWxResult.h"
#include "qn/feature/QNxTemplate.h"

class GZxSceneDoc;
class QNxFeature;
class QNxPart;
class QNxReal;

// The feature that the document of a catalog feature shows gets a template of its own for a change: others who have the
// old one keep it as it was. Fails for the part of any other document, also for none.
HWxResult ChangeOwnTemplate(const UloRef<QNxPart>& part, UloRef<QNxFeature>& feature,
                            const std::function<void(const UloRef<QNxComplexTemplate>& own)>& change);

// What is placed from there on begins with the value that a parameter of that feature has got. Any other parameter is
// none of its inputs.
HWxResult KeepInTemplate(GZxSceneDoc* document, const UloRef<QNxReal>& parameter, const std::wstring& text);
