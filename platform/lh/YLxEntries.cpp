/*
 * Registers the browser entries declared in the header and gives them their icon, text and
 * tooltip. A plain entry observes its subject from construction on and takes its icon from the
 * subject's type. A reference feature entry reads its sources from the subject at each call and
 * leaves the wording to YLxReferenceEntryBase. A bucket hands itself to a migration when its
 * stored form is old.
 */
#include "lh/YLxEntries.h"

#include "lh/KVxEntryIconMapper.h"
#include "lh/LHxArrangement.h"
#include "lh/YLxReferenceEntryBase.h"
#include "ulo/UloSegmentMigrator.h"
#include "ulo/UloStream.h"

YLX_PLAIN_ENTRIES(ULO_REGISTER)
ULO_REGISTER(YLxReferenceFeatureEntry)
ULO_REGISTER(YLxConstructionEntry)
ULO_REGISTER(YLxConstructionFolderEntry)
ULO_REGISTER(YLxBucketEntry)

YLxPlainEntry::YLxPlainEntry(const UloRef<LHxArrangement>& arrangement, const UloRef<UloIDed>& subject)
    : KVxEntryBase(arrangement, subject) {
  StartObservingSubject();
}

YLxPlainEntry::YLxPlainEntry(const UloRef<LHxEntry>& parent, const UloRef<UloIDed>& subject,
                             const UloRef<LHxEntry>& anchor, bool before)
    : KVxEntryBase(parent, subject, anchor, before) {
  StartObservingSubject();
}

const HWxGUID& YLxPlainEntry::GetIconGuid() const {
  // Without a type to ask, the nil GUID stands for the icon.
  const UloMetaType* type = Subject().TypeOf();
  return type ? type->GetID() : HWxGUID::c_nil;
}

// Keeps no copy, so a row follows changes of the attribute; a subject without one gives an empty
// cache and thus an empty text and tooltip.
static QNxCrossReference::Cache SourcesOf(const UloRef<UloIDed>& feature) {
  QNxCrossReference::Cache sources;
  YLxReferenceEntryBase::UpdateCacheFromAttribute(feature, sources);
  return sources;
}

std::wstring YLxReferenceFeatureEntry::Text(const LHxContext&) const {
  return YLxReferenceEntryBase::BuildReferenceText(SourcesOf(Subject()));
}

std::wstring YLxReferenceFeatureEntry::IconTooltip(const LHxContext&) const {
  return YLxReferenceEntryBase::BuildReferenceTooltip(SourcesOf(Subject()));
}

YLxConstructionEntry::YLxConstructionEntry(const std::wstring& label, const UloRef<LHxEntry>& parent,
                                           const UloRef<UloIDed>& subject, const UloRef<LHxEntry>& anchor,
                                           const UloRef<TQxSceneNode>& sceneNode, bool before)
    : KVxEntryBase(parent, subject, anchor, before), sceneNode_(sceneNode) {
  KVxEntryBase::Text(label);
}

HWxResult YLxBucketEntry::PostRestore(uint16_t) {
  // The class is at revision 1, so just a bucket stored at revision 0 goes on to the migration,
  // and it does so only if its collector's segment has a context for that.
  if (StoredRevision(Meta()) > 0) return {};
  auto* context = Ulo::SegmentMigrationContextUloRef(GetCollector().Segment(), Meta(), 0);
  if (context) context->Add(UloRefBase(this));
  return {};
}
