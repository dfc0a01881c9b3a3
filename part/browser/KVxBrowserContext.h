#pragma once

#include <optional>
#include <string>

#include "lh/KVxEntryBase.h"
#include "lh/LHxContext.h"
#include "tq/TQxAttributes.h"

class GZxSceneDoc;

// Questions that rows ask of the document whose browser is looked at.
namespace KVx {
GZxSceneDoc* DocumentAtTop(const LHxContext& context);  // that of the first entry; null for an empty path
UloRef<TQxAttributeStack> SceneAttributesAtTop(const LHxContext& context);

// Whether that document hides all nodes of a kind, each of which has a class of attributes for it.
template <class Attribute>
bool IsKindHidden(const LHxContext& context) {
  const UloRef<TQxAttributeStack> attributes = SceneAttributesAtTop(context);
  const UloRef<Attribute> visibility = attributes ? attributes->Find<Attribute>() : nullptr;
  return visibility && !visibility->IsVisible();
}

// The part is shown as a component of an assembly, which may name a design view of the part for it.
bool IsInAssembly(const LHxContext& context);
std::optional<std::wstring> DesignViewOf(const LHxContext& context);
// Whether the view by which the part is shown there says how the subject of an entry is shown.
bool HasDesignViewOverride(const KVxEntryBase& entry, const LHxContext& context, bool& shown);

// A document is edited in place in the assembly, somewhere above the path.
bool IsEditedAbove(GZxSceneDoc* document, const LHxContext& context);

// The client's reaction to entries of the class; nothing where the entry does not work.
void ActivateByClient(const KVxEntryBase& entry, const LHxContext& context);
SmartPtr<HWxSelection> SelectByClient(const KVxEntryBase& entry, const LHxContext& context);
}  // namespace KVx

// The entry of a node that is hidden by itself, by a design view, or with all of its kind by the document.
class KVxKindEntryBase : public KVxEntryBase {
 public:
  uint32_t Icon(const LHxContext& context) const override;
  LHx::_LHxIconContext GetIconContext(const LHxContext& context) const override;

 protected:
  using KVxEntryBase::KVxEntryBase;
  KVxKindEntryBase() = default;
  bool IsHidden(const LHxContext& context) const;
  virtual bool IsHiddenByDocument(const LHxContext& context) const = 0;
};
