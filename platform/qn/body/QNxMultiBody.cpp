/*
 * Keeps an ordered list of bodies, each in a wrapper of its own that carries a node id, and finds
 * them by that id or by the body. Replace swaps the shape and keeps the id, whereas
 * SetModelerBodies deletes the wrappers and takes new ids from the fragment. The list owns its
 * wrappers: Remove and OnDelete delete them.
 */
#include "qn/body/QNxMultiBody.h"

#include <algorithm>

#include "qn/node/QNxFragment.h"
#include "ulo/Ulo.h"
#include "ulo/UloStream.h"
#include "zo/handles/UloKernelEntityWrapper.h"

ULO_REGISTER(QNxMultiBody)
ULO_REGISTER(QNxTSplineBody)
ULO_REGISTER(QNxTSplineInputBody)

std::vector<uint32_t> QNxMultiBody::GetWrapperNodeIds() const {
  std::vector<uint32_t> ids;
  for (const UloRef<UloKernelEntityWrapper>& member : members_) ids.push_back(member->BodyId());
  return ids;
}

std::vector<ZOxBODY> QNxMultiBody::GetModelerBodies() const {
  if (members_.empty()) return QNxBody::GetModelerBodies();
  std::vector<ZOxBODY> bodies;
  for (const UloRef<UloKernelEntityWrapper>& member : members_) bodies.emplace_back(member->GetEntity());
  return bodies;
}

void QNxMultiBody::SetModelerBodies(const std::vector<ZOxBODY>& bodies, bool) {
  while (!members_.empty()) Remove(members_->back()->BodyId(), true);
  // Each body gets a fresh id here, so ids from before the call no longer find a member.
  for (const ZOxBODY& body : bodies) Add(body);
  MarkEdited(true);
}

uint32_t QNxMultiBody::GetBodyNodeId(const ZOxBODY& body) const {
  for (const UloRef<UloKernelEntityWrapper>& member : members_) {
    if (ZOxBODY(member->GetEntity()) == body) return member->BodyId();
  }
  return 0;
}

ZOxBODY QNxMultiBody::GetModelerBody(uint32_t id) const {
  const auto member = Find(id);
  return member == members_.end() ? ZOxBODY() : ZOxBODY((*member)->GetEntity());
}

uint32_t QNxMultiBody::Add(const ZOxBODY& body) {
  const uint32_t id = GetFragment()->TakeNodeId();
  Add(body, id);
  return id;
}

// The caller answers for the id being unused: of two members with the same id, Find returns only
// the first.
void QNxMultiBody::Add(const ZOxBODY& body, uint32_t id, bool) {
  members_.Append(
      UloRef<UloKernelEntityWrapper>(Ulo::New<UloKernelEntityWrapper>(Ulo::SegmentOf(GetWrapper()), id, body)));
}

bool QNxMultiBody::Replace(uint32_t id, const ZOxBODY& body) {
  const auto member = Find(id);
  if (member == members_.end()) return false;
  (*member)->SetShape(body.Topology());
  return true;
}

bool QNxMultiBody::Remove(uint32_t id, bool) {
  const auto member = Find(id);
  if (member == members_.end()) return false;
  // Held here because Erase invalidates the iterator while the wrapper is still to be deleted.
  const UloRef<UloKernelEntityWrapper> wrapper = *member;
  // Erase wants an index: for the third member the difference is 2.
  members_.Erase(static_cast<size_t>(member - members_.begin()));
  Ulo::Delete(wrapper);
  return true;
}

QNxMultiBody::Members::const_iterator QNxMultiBody::Find(uint32_t id) const {
  return std::find_if(members_.begin(), members_.end(), [id](const auto& member) { return member->BodyId() == id; });
}

void QNxMultiBody::OnDelete() {
  for (const UloRef<UloKernelEntityWrapper>& member : members_) Ulo::Delete(member);
  QNxBody::OnDelete();
}
