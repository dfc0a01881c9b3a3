/*
 * Keeps ordered lists of GUIDs with names, of which one is active, and carries a change of the
 * active one into the data model. Activate writes the new GUID into the key nodes that a derived
 * class recognizes by its attribute, and the choosers depend on these keys. The managers for bend
 * orders and for orientations share all this; they differ in the attribute, in the parts that are
 * searched and in how strictly they check ids.
 */
#include "Main/Representations/KVxFlatPatternMgrs.h"

#include <algorithm>

#include "Main/Document/KVxPartDoc.h"
#include "hwx/HWxStringResource.h"
#include "qn/node/QNxAttributes.h"
#include "qn/part/QNxIFxPart.h"
#include "qn/units/QNxValueState.h"
#include "ulo/IFxInterfaceSet.h"

ULO_REGISTER(KVxFlatPatternBendOrderMgr)
ULO_REGISTER(KVxFlatPatternOrientationMgr)

KVxPartDoc* KVxNamedGuidList::GetPartDoc() const { return KVxPartDoc::Of(this); }

IFxPart* KVxNamedGuidList::PartInterface() const {
  return FindInterface<IFxPart>(Ulo::InterfaceSet(Segment()), HWxGuidForIFxPart());
}

void KVxNamedGuidList::GetAllManagedNodes(QNxNodeSet* nodes) const {
  IFxPart* part = PartInterface();
  if (!part) return;
  KVxPartDoc* document = GetPartDoc();
  // Null for a manager that follows only the flat pattern; the loop below then skips it.
  const UloRef<QNxPart> folded = document && ManagesFoldedPart() ? document->GetPrimaryPart() : nullptr;
  for (const UloRef<QNxPart>& searched : {folded, part->GetFlatPatternPart()}) {
    if (!searched) continue;
    for (const auto& [id, node] : searched->GetFragment()->NodesById()) {
      if (node && IsManaged(*node)) nodes->Add(node);
    }
  }
}

// The key nodes are not edited and keep the active id. The next entry added makes the count 1 and
// so becomes active.
bool KVxNamedGuidList::RemoveAll() {
  entries_ = Entries();
  return true;
}

uint32_t KVxNamedGuidList::Find(const HWxGUID& guid) const {
  auto found = std::find_if(entries_.begin(), entries_.end(), [&](const auto& entry) { return entry.first == guid; });
  // An unknown id gives the distance to the end: with three entries this is 3, and Exists() is
  // false because 3 is not below Count().
  return static_cast<uint32_t>(found - entries_.begin());
}

// Names may occur twice, as Add compares only ids; the first in order wins, and an unknown name
// gives a null GUID.
HWxGUID KVxNamedGuidList::FindByName(const std::wstring& name) const {
  auto found = std::find_if(entries_.begin(), entries_.end(), [&](const auto& entry) { return entry.second == name; });
  return found == entries_.end() ? HWxGUID() : found->first;
}

bool KVxNamedGuidList::Add(const HWxGUID& guid, const std::wstring& name) {
  if (Exists(guid)) return false;
  entries_.Append({guid, name});
  // Tested after the entry is appended, so it holds for the first one only.
  if (Count() == 1) Activate(guid);
  return true;
}

HWxGUID KVxNamedGuidList::Add(const std::wstring& name) {
  const HWxGUID guid(HWxGUID::E_New);
  Add(guid, name);
  return guid;
}

// The id stays the same, so no key node has to change; an index beyond the end is ignored.
void KVxNamedGuidList::Rename(uint32_t index, const std::wstring& name) {
  if (index < Count()) entries_.Replace(index, {GuidAt(index), name});
}

void KVxNamedGuidList::Remove(const HWxGUID& guid) {
  const HWxGUID removed = guid;
  if (Exists(removed)) entries_.Erase(Find(removed));
  // With A, B and C in the list and A active, removing A activates B, which is now at index 0. An
  // emptied list activates the null GUID.
  if (removed == *active_) Activate(GuidAt(0));
}

void KVxNamedGuidList::Activate(const HWxGUID& guid) {
  // When the id is already active, the nodes are neither searched nor edited.
  if (guid == *active_) return;
  QNxNodeSet nodes;
  GetAllManagedNodes(&nodes);
  for (const UloRef<QNxNode>& node : nodes) {
    // A marked node that is not a GUID node is passed over.
    if (const UloRef<QNxGUID> key(node); key) key->EditValue(guid);
  }
  active_ = guid;
}

std::wstring KVxFlatPatternBendOrderMgr::GetDefaultStr() { return HWxUtil::LoadHWxMessage(0x604B5F63); }

bool KVxFlatPatternBendOrderMgr::IsManaged(const QNxNode& node) const {
  return !node.FindAttribute<QNxFPBendOrderMgrNodeAttribute>().IsNull();
}

bool KVxFlatPatternBendOrderMgr::RemoveBendOrder(const HWxGUID& guid) {
  if (Count() < 2) return false;
  Remove(guid);
  return true;
}

// The id is not looked up, so the active bend order may be one that is not in the list.
bool KVxFlatPatternBendOrderMgr::SetActiveBendOrder(const HWxGUID& guid) {
  Activate(guid);
  return true;
}

std::wstring KVxFlatPatternOrientationMgr::GetDefaultStr() { return HWxUtil::LoadHWxMessage(0x604B5F61); }

// The migration of older flat patterns puts this attribute on the keys of its choosers.
bool KVxFlatPatternOrientationMgr::IsManaged(const QNxNode& node) const {
  return !node.FindAttribute<QNxFPOrientationMgrNodeAttribute>().IsNull();
}

void KVxFlatPatternOrientationMgr::SetOrientationName(uint32_t index, const std::wstring& name) {
  // The entry's own present name counts as taken too, but then there is nothing to change.
  if (FindByName(name).IsNull()) Rename(index, name);
}

bool KVxFlatPatternOrientationMgr::RemoveOrientation(const HWxGUID& guid) {
  if (Count() < 2 || !Exists(guid)) return false;
  Remove(guid);
  return true;
}

bool KVxFlatPatternOrientationMgr::SetActiveOrientation(const HWxGUID& guid) {
  // The active id is accepted even if it is not in the list, as after RemoveAll(); Activate() then
  // returns at once.
  if (guid != Active() && !Exists(guid)) return false;
  Activate(guid);
  return true;
}
