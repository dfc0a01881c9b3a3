/*
 * Brings the help document of a catalog feature into a part document and finds it there again. The
 * link between the two is an identifier in the browser: it holds the template, the help's item
 * number in the catalog, the catalog's version and the item number in the part. BringAlong asks
 * Find first, then looks for an item that has lost its row, and adds a new item only when both
 * give nothing. It then writes the row and identifier by which a later Find succeeds.
 */
#include "Request/Catalog/PlacementHelp.h"

#include <algorithm>

#include "Main/Document/KVxBrowserSearch.h"
#include "Main/Document/KVxFeatureDoc.h"
#include "gz/GZxOleClientItem.h"
#include "hwx/HWxUtil.h"
#include "lh/YLxEntries.h"
#include "qn/feature/QNxFeature.h"
#include "ulo/UloDatabase.h"
#include "yl/browser/YLxDeselHelpIdentifier.h"

ULO_REGISTER(YLxDeselHelpIdentifier)

namespace {
constexpr std::uint32_t kFolderLabel = 0x604BF2E0;

// The GUID of the catalog's database serves as the version, so help from a database with another
// GUID is not taken for the same.
std::wstring VersionOf(KVxFeatureDoc* catalog) { return catalog->GetUloDb()->GetGuid().Text(); }

HWxGUID TemplateOf(KVxFeatureDoc* catalog) {
  UloRef<QNxPrimaryGUIDAttribute> attribute;
  return catalog->GetCatalogTemplateGuid(attribute);
}

UloRef<YLxOleLinkEmbedFolderEntry> FolderOf(KVxPartDoc* part) {
  return KVx::FirstOf<YLxOleLinkEmbedFolderEntry>(KVx::Children(part, KVx::RootEntry(part)));
}

// The identifiers of the help documents that the browser shows
std::vector<UloRef<YLxDeselHelpIdentifier>> IdentifiersOf(KVxPartDoc* part) {
  std::vector<UloRef<YLxDeselHelpIdentifier>> identifiers;
  const UloRef<YLxOleLinkEmbedFolderEntry> folder = FolderOf(part);
  // Without a folder the loop runs over an empty list, so a part that has no help yet gives no
  // identifiers.
  for (const UloRef<LHxEntry>& entry : folder ? KVx::Children(part, folder) : KVx::Entries()) {
    const UloRef<YLxOleLinkEmbedEntry> shown(entry);
    const UloRef<YLxDeselHelpIdentifier> known(shown ? shown->Subject() : nullptr);
    if (known) identifiers.push_back(known);
  }
  return identifiers;
}

// Undoing a placement takes back the row of its help, but not the document, for the placement may be redone.
GZxOleClientItem* FindLeft(KVxPartDoc* part, const GZxOleClientItem& help, const std::wstring& name) {
  const auto identifiers = IdentifiersOf(part);
  for (GZxSceneDoc::Position position = part->GetStartPosition(); position != 0;) {
    GZxOleClientItem* item = part->GetNextClientItem(position);
    const bool isSame = item->GetDisplayName(true) == name && item->GetType() == help.GetType() &&
                        item->GetClassId() == help.GetClassId() && item->GetUloDbId() == help.GetUloDbId();
    // An item whose number stands in an identifier still has its row and is in use, so it must not
    // be taken over.
    const auto shows = [&](const auto& known) { return known->GetItemNumber() == item->GetItemNumber(); };
    if (isSame && std::ranges::none_of(identifiers, shows)) return item;
  }
  return nullptr;
}
}  // namespace

GZxOleClientItem* PlacementHelp::Find(GZxSceneDoc* document, KVxFeatureDoc* catalog) {
  auto* part = dynamic_cast<KVxPartDoc*>(document);
  GZxOleClientItem* help = nullptr;
  if (!part || !catalog || !catalog->GetPlacementHelpClientItem(help) || !help) return nullptr;
  for (const UloRef<YLxDeselHelpIdentifier>& known : IdentifiersOf(part)) {
    // The item number of the help counts in the catalog, the one of the identifier in the part;
    // only the latter can be looked up here.
    if (known->IsFor(TemplateOf(catalog), help->GetItemNumber(), VersionOf(catalog))) {
      return document->GetCntrItem(known->GetItemNumber());
    }
  }
  return nullptr;
}

PlacementHelp::Item PlacementHelp::BringAlong(GZxSceneDoc* document, KVxFeatureDoc* catalog,
                                              const UloRef<QNxFeature>& placed) {
  auto* part = dynamic_cast<KVxPartDoc*>(document);
  GZxOleClientItem* help = nullptr;
  if (!part || !catalog || !catalog->GetPlacementHelpClientItem(help) || !help) return {};
  if (GZxOleClientItem* known = Find(document, catalog)) return {known, false};

  // A feature labelled "Hole" with the help "Guide" gives "Hole:Guide". FindLeft compares this
  // name, so it has to be formed in the same way each time.
  const std::wstring name = placed->GetBrowserLabel() + L":" + help->GetDisplayName(true);
  GZxOleClientItem* item = FindLeft(part, *help, name);
  if (!item) item = document->AddHelpItem();
  // When the copy fails, the item is deleted before any row is made, so no identifier refers to
  // it.
  if (!item->CreateCloneFrom(help)) {
    document->DeleteClientItem(item);
    return {};
  }
  item->SetDisplayName(name, true);
  document->ClientItemChanged(item);
  const UloRef<LHxEntry> root = KVx::RootEntry(part);
  UloSegment* segment = Ulo::SegmentOf(root);
  UloRef<YLxOleLinkEmbedFolderEntry> folder = FolderOf(part);
  // The folder is made with the first help and serves the later ones too.
  if (!folder) {
    folder = UloRef<YLxOleLinkEmbedFolderEntry>(Ulo::New<YLxOleLinkEmbedFolderEntry>(segment, root, nullptr));
    folder->Text(HWxUtil::LoadHWxMessage(kFolderLabel));
  }
  // These are the values that Find compares, followed by the item number that it looks up.
  const UloRef<UloIDed> identifier(Ulo::New<YLxDeselHelpIdentifier>(segment, TemplateOf(catalog), help->GetItemNumber(),
                                                                    VersionOf(catalog), item->GetItemNumber()));
  const UloRef<YLxOleLinkEmbedEntry> entry(Ulo::New<YLxOleLinkEmbedEntry>(segment, folder, identifier));
  entry->Text(item->GetDisplayName(true));
  return {item, true};
}
