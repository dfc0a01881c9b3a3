/*
 * Answers what rows show when seen from a path, and walks the tree from there. Entries on the path
 * may supply modifiers, which Row and Select run over the answers of the entry itself. Entries and
 * Visit leave out what is on the path already, so a walk ends even if entries lead back to each
 * other.
 */
#include "lh/LHxContext.h"

#include <algorithm>

#include "hwx/HWxSelection.h"
#include "lh/LHxArrangement.h"
#include "lh/LHxEntry.h"
#include "lh/LHxVisitor.h"

// The context takes ownership, so a modifier has to be created with new and not be deleted by its
// maker.
LHxPassThruModifier::LHxPassThruModifier(const LHxContext& context) { context.modifiers_.emplace_back(this); }

const std::vector<std::unique_ptr<LHxEntryModifier>>& LHxContext::Modifiers() const {
  // The flag is set before the entries are asked, so a CreateModifiers that comes back here gets
  // the list so far instead of starting over.
  if (!std::exchange(asked_, true)) {
    for (const UloRef<LHxEntry>& entry : path_.GetEntries()) {
      if (entry) entry->CreateModifiers(*this);
    }
  }
  return modifiers_;
}

bool LHxContext::IsBelow(const UloRef<LHxEntry>& entry) const {
  return std::ranges::find(path_.GetEntries(), entry) != path_.GetEntries().end();
}

LHxRow LHxContext::Row(const UloRef<LHxEntry>& entry) const {
  LHxRow row;
  const LHxEntry* shown = entry.Get();
  if (!shown) return row;
  const auto& modifiers = Modifiers();
// Each modifier receives the result of the one before it, so for every slot the entry nearest the
// row has the last word.
#define LHX_ASK(Type, Name)      \
  row.Name = shown->Name(*this); \
  for (const auto& modifier : modifiers) row.Name = modifier->Name(std::move(row.Name), path_.GetEntries(), shown);
  LHX_ROW_SLOTS(LHX_ASK)
#undef LHX_ASK
  row.ShouldDisplay = row.ShouldDisplay && !IsBelow(entry);
  return row;
}

SmartPtr<HWxSelection> LHxContext::Select(const UloRef<LHxEntry>& entry) const {
  const LHxEntry* shown = entry.Get();
  if (!shown) return {};
  SmartPtr<HWxSelection> selection = shown->BuildSelection(*this);
  for (const auto& modifier : Modifiers()) selection = modifier->BuildSelection(selection, path_.GetEntries(), shown);
  return selection;
}

LHxEntry::Entries LHxContext::Entries() const {
  LHxEntry::Entries entries;
  if (const UloRef<LHxEntry> last = path_.Entry(); last) {
    entries = last->Children(*this);
  } else if (path_.Arrangement()) {
    entries = path_.Arrangement()->TopEntries();
  }
  // With A on the path and A and B as children, B alone remains.
  std::erase_if(entries, [this](const UloRef<LHxEntry>& entry) { return !entry || IsBelow(entry); });
  return entries;
}

namespace {
void Visit(LHxVisitor& visitor, const LHxContext& context, const UloRef<LHxEntry>& entry) {
  if (!entry || context.IsBelow(entry)) return;
  visitor.VisitEntry(context, entry);
  // The reference is tested again because VisitEntry may have deleted the entry.
  if (entry && visitor.ShouldVisitChildren(context, entry)) {
    // A context for each level, since its modifiers depend on the longer path.
    const LHxContext below(context.Path().Extended(entry));
    const LHxEntry::Entries children = below.Entries();  // a visitor may change the tree
    if (!children.empty()) {
      visitor.OnPreVisitFirstChild(below);
      for (const UloRef<LHxEntry>& child : children) Visit(visitor, below, child);
      visitor.OnPostVisitLastChild(below);
    }
  }
  visitor.OnPostVisit(context, entry);
}
}  // namespace

void LHxContext::Traverse(LHxVisitor* visitor) const {
  for (const UloRef<LHxEntry>& entry : Entries()) Visit(*visitor, *this, entry);
}
