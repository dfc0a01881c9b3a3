/*
 * Declares the persistent rows for meshes and mesh folders. Both share a base that fixes their
 * common behaviour and the start of their stored form, and they differ in how they count facets. A
 * mesh row keeps the facet count and id of its mesh, and a migration context gathers the rows that
 * were stored without an id.
 */
#pragma once

#include <map>
#include <tuple>
#include <vector>

#include "Main/Segments/KVxCounted.h"
#include "lh/KVxEntryFrame.h"
#include "qn/body/QNxMesh.h"
#include "ulo/UloSegmentMigrator.h"

// Meshes and their folders. A document for 3D printing lists none of them.
class KVxMeshEntryBase : public KVxEntryBase {
 public:
  static constexpr KVxEntryFacts kFacts{.filters = {LHx::kHideFeatures},
                                        .hiddenUnderSubstitute = true,
                                        .rename = KVxEntryFacts::E_Always,
                                        .observes = KVxEntryFacts::E_Neither,
                                        .labelled = false};

  uint32_t Icon(const LHxContext& context) const override;
  std::wstring IconTooltip(const LHxContext& context) const override;
  bool ShouldDisplay(const LHxContext& context) const override;

 protected:
  using KVxEntryBase::KVxEntryBase;
  KVxMeshEntryBase() = default;
  // IconTooltip calls this whenever it builds its text. The context is there for the folder, which
  // needs it to list its children.
  virtual uint32_t CountFacets(const LHxContext& context) const = 0;
  HWxResult PostRestore(uint16_t stored) override;

  // The first revisions had a base class that kept links to other nodes.
  template <class Archive>
  void BaseFields(Archive& a) {
    using Links = std::vector<std::tuple<UloRef<UloIDed>, UloRef<UloIDed>, uint32_t>>;
    // Both classes call BaseFields before naming their own fields. This order is part of the
    // stored form, so changing it would make existing documents unreadable.
    a.Removed("KVxLinkedEntry", [](auto& old) { old.Dropped(1, 1, KVxCounted<uint32_t, Links>(Links(1))); });
    a.template Base<KVxEntryBase>(this);
  }
};

class KVxMeshFeatureEntry final : public KVxEntryFrame<KVxMeshFeatureEntry, QNxMeshFeature, KVxMeshEntryBase> {
  ULO_PERSISTENT(KVxMeshFeatureEntry, KVxEntryBase, 3, L"{363E8E7D-09EF-4F76-8C0F-36E66BEF20C4}")

 public:
  // Stands for an id that was not stored. An entry of revision 1 is read with this value, and
  // PostRestore then notes it for migration.
  static constexpr uint32_t kUnknownId = 0xFFFFFFFF;

  KVxMeshFeatureEntry(const UloRef<LHxArrangement>& arrangement, const UloRef<QNxMeshFeature>& mesh);
  KVxMeshFeatureEntry(const UloRef<LHxEntry>& parent, const UloRef<QNxMeshFeature>& mesh,
                      const UloRef<LHxEntry>& anchor = {}, bool before = true);

  // Kept from the making of the entry, so that nobody has to read the mesh for them.
  uint32_t GetFacetCount() const { return facets_; }
  uint32_t GetMeshFeatureId() const { return meshId_; }
  // Allows the id to be set after the entry has been made or restored.
  void SetMeshFeatureId(uint32_t id) { meshId_ = id; }

  bool IsShown(const LHxContext& context) const override;

  template <class Archive>
  void Fields(Archive& a) {
    BaseFields(a);
    a(facets_);
    a.Since(2, meshId_, kUnknownId);
  }

 private:
  // Skips Begin, so the values of an entry made this way come from Fields.
  KVxMeshFeatureEntry() = default;
  void Begin(const UloRef<QNxMeshFeature>& mesh);
  uint32_t CountFacets(const LHxContext&) const override { return facets_; }
  HWxResult PostRestore(uint16_t stored) override;

  UloField<uint32_t> facets_;
  UloField<uint32_t> meshId_;
};

class KVxMeshFolderEntry final : public KVxEntryFrame<KVxMeshFolderEntry, QNxMeshFolder, KVxMeshEntryBase> {
  ULO_PERSISTENT(KVxMeshFolderEntry, KVxEntryBase, 1, L"{87E10017-6995-4597-9579-C365A95E95BD}")

 public:
  using KVxEntryFrame::KVxEntryFrame;
  UloRef<QNxMeshFolder> MeshFolder() const { return Node(); }

  template <class Archive>
  void Fields(Archive& a) {
    BaseFields(a);
    // Must stay in the list although nothing uses the value, because it takes up room in stored
    // entries.
    a(spare_);
  }

 private:
  KVxMeshFolderEntry() = default;
  uint32_t CountFacets(const LHxContext& context) const override;

  UloField<uint32_t> spare_;  // stored, but of no use yet
};

// Meshes whose entries do not know their ids yet.
struct KVxMigrateKVxMeshFeatureEntryContext final : UloSegmentMigrationContextUloRef {
  using UloSegmentMigrationContextUloRef::UloSegmentMigrationContextUloRef;
  // Keyed by the mesh node that is the entry's subject. PostRestore adds with try_emplace, so the
  // first entry of a node is the one that stays.
  std::map<UloRef<UloIDed>, UloRef<KVxMeshFeatureEntry>> entries;
};
