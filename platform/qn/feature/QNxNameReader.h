#pragma once

#include <optional>
#include <unordered_map>
#include <vector>

#include "qn/feature/QNxNameTable.h"
#include "zo/body/NameLog.h"
#include "zo/body/Topology.h"

class QNxFeature;

// Finds out how the entities that features name came to their names: the feature that made one is computed once more,
// and tells what it mixes.
class QNxNameReader {
 public:
  using Steps = std::vector<QNxNameStep>;

  explicit QNxNameReader(const QNxFeatureContent& content);
  bool Read(const UloRef<QNxBrepId>& record, Steps& steps);
  const std::vector<QNxEntityInput>& GetInputs() const { return inputs_; }

 private:
  // A feature that was computed once more, with the names that were heard of it
  struct Making {
    std::unordered_map<zox::EntityName, std::pair<UloRef<QNxBody>, zox::EntityKind>> found;  // what was there before it
    zox::NameLog log;
  };

  size_t PlaceOfUser(const UloRef<QNxBrepId>& record) const;
  // Finds the feature that a face came with, before that place; none when it was there before them all.
  std::optional<size_t> FindMaker(const UloRef<QNxBody>& body, zox::EntityName face, size_t before) const;
  bool IsBrought(const UloRef<QNxNode>& body) const;
  zox::TopologyPtr ShapeBefore(const UloRef<QNxBody>& body, size_t place) const;

  bool ReadEntity(const UloRef<QNxBody>& body, zox::EntityKind kind, zox::EntityName name, size_t before, Steps& steps);
  bool ReadFace(const UloRef<QNxBody>& body, zox::EntityName name, size_t before, Steps& steps);
  bool ReadFaces(const UloRef<QNxBody>& body, const std::vector<zox::EntityName>& names, size_t before, Steps& steps);
  bool ReadLoop(const UloRef<QNxBody>& body, const zox::Topology& shape, uint32_t loop, size_t before, Steps& steps);
  bool ReadName(uint64_t name, size_t maker, Steps& steps);
  bool AddInput(const UloRef<QNxBody>& body, zox::EntityKind kind, zox::EntityName name, size_t before, Steps& steps);

  const Making& MakingOf(size_t maker);
  // Listens to a feature that is computed once more, which changes nothing.
  static void Listen(const UloRef<QNxFeature>& feature, zox::NameLog& log);

  const QNxFeatureContent& content_;
  std::unordered_map<size_t, Making> makings_;
  std::vector<QNxEntityInput> inputs_;
  std::vector<zox::EntityName> inputIds_;
};
