/*
 * Gathers the inputs of a shrink-wrap command: the source assembly, the part that receives the
 * bodies, and the options. The Initialize for an existing shrink-wrap takes over its options, then
 * calls the other with the assembly's path and the part. Afterwards the user's picks edit the
 * lists in the options through one helper.
 */
#include "Main/ShrinkWrap/KVxRootDANode.h"

#include <algorithm>

#include "gz/GZxSceneDoc.h"
#include "others/ufr/UFRx.h"
#include "qn/part/QNxAssembly.h"
#include "qn/part/QNxDerived.h"
#include "qn/part/QNxPart.h"

namespace {
template <class T>
void Put(std::vector<T>& list, const T& value, bool isIn) {
  // Adding looks first, so a repeated call makes no duplicate; removing what is absent does
  // nothing.
  const auto found = std::ranges::find(list, value);
  if (isIn && found == list.end()) list.push_back(value);
  if (!isIn && found != list.end()) list.erase(found);
}
}  // namespace

bool KVxRootDANode::Initialize(const std::wstring& assembly, const UloRef<QNxPart>& target) {
  GZxSceneDoc* document = (document_ = GZxBorrowedDocument::At(assembly))->Get();
  path_ = assembly;
  source_ = UloRef<QNxAssembly>(document ? document->GetPrimaryDesignUnit() : nullptr);
  target_ = target;
  return static_cast<bool>(source_);
}

bool KVxRootDANode::Initialize(const UloRef<QNxDerivedAssembly>& shrinkWrap) {
  const auto wrap = shrinkWrap ? shrinkWrap->FindAttribute<KVxShrinkWrapAttribute>() : nullptr;
  // Nothing has been set yet when this fails.
  if (!wrap) return false;
  shrinkWrap_ = shrinkWrap;
  // This is a copy: edits here leave the attribute as it is.
  options_ = wrap->GetOptions();
  return Initialize(shrinkWrap->GetCompDef()->GetUFRxInstance()->PathLoc().DocPath(),
                    UloRef<QNxPart>(shrinkWrap->GetFragment()->GetContainer()));
}

void KVxRootDANode::Exclude(const QNxPassiveOccPath& occurrence, bool excluded) {
  Put(options_.excluded, occurrence, excluded);
}

void KVxRootDANode::ShowAsBox(const QNxPassiveOccPath& occurrence, bool isBox) {
  Put(options_.boxes, occurrence, isBox);
}

void KVxRootDANode::Keep(const KeptFace& face, bool kept) { Put(options_.kept, face, kept); }

bool KVxRootDANode::Keeps(const KeptFace& face) const {
  return std::ranges::find(options_.kept, face) != options_.kept.end();
}
