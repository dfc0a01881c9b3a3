#pragma once

#include <iosfwd>
#include <string>

class GZxSceneDoc;

// Prints what a feature was given of bodies: where each entity is, what its name was made from and what told it from
// others. False when no feature has this name.
bool ShowPicks(GZxSceneDoc* document, const std::wstring& feature, std::ostream& out);
