#pragma once

#include <functional>
#include <vector>

#include "zo/body/Meeting.h"

namespace zox {

// Something that stands on a body meets it in edges between one of its own faces and one of the body. Finds those in
// which it meets another body in the same way: between the same face of its own and any other one, on the same side.
// Each comes with the face of the body.
using IsOwnFace = std::function<bool(const Topology& body, std::uint32_t face)>;
std::vector<Border> FindSameMeeting(const Topology& from, std::uint32_t edge, const Topology& body,
                                    const IsOwnFace& isOwn);

// Finds the edges of another body that lie along this one and are convex or concave like it.
std::vector<std::uint32_t> FindAlong(const Topology& from, std::uint32_t edge, const Topology& body);
// Finds the faces of another body that lie where this one does, at least in part, and look the same way.
std::vector<std::uint32_t> FindOver(const Topology& from, std::uint32_t face, const Topology& body);

}  // namespace zox
