#pragma once

#include "Interfaces/KVxIFxDocumentQueries.h"
#include "others/ifx/IFxObjectNameKey.h"

// The key of an object in a part ends in "@" and the index of the representation that the part belongs to. Without it
// the object is looked for in the part that is shown.
class KVxIFxObjectNameKey final : public KVxDocumentQuery<IFxObjectNameKey> {
 public:
  explicit KVxIFxObjectNameKey(KVxPartDoc* document) : KVxDocumentQuery(HWxGuidForIFxObjectNameKey(), document) {}

  bool BuildObjectNameKey(const UloRef<UloIDed>& object, OWxObjectNameKey& key) override;
  UloRef<QNxObject> GetObjectByObjectNameKey(const OWxObjectNameKey& key) override;
  bool SupportsObjectNameKey(const UloRef<UloIDed>& object) override;

 private:
  UloRef<QNxObject> FindFlatPattern() const;
};
