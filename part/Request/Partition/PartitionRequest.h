/*
 * Declares the requests that create, edit, read and explode a partition. The first three work on a
 * PartitionData, while exploding needs only a list of features. Reading changes no model and
 * serves the edit too, which runs it to learn the present values. Create and edit share
 * PartitionBuildState for drawing and extruding posts.
 */
#pragma once

#include "Request/Partition/PartitionPosts.h"
#include "yl/feature/CompoundFeature.h"
#include "yl/feature/NamedRequest.h"

// A work plane, a split by it, and posts and holes, which become one feature.
class KVxCreatePartitionRequest final : public CompoundRequest<PartitionData> {
  KVX_REQUEST(KVxCreatePartitionRequest, GZxChangeRequest)
 public:
  KVxCreatePartitionRequest() = default;
  explicit KVxCreatePartitionRequest(PartitionData* data) : CompoundRequest(data) {}

  // Set even when a later step of the creation failed, so having a feature does not prove success.
  const UloRef<QNxPartitionFeature>& GetFeature() const { return partition_; }

  HWxResult _Execute(GZxSceneDoc* document) override;

 private:
  HWxResult DoExecute(GZxSceneDoc* document);
  HWxResult CreateBrowserChildren(GZxSceneDoc* document, PartitionBuildState& made);
  HWxResult MakePlane(GZxSceneDoc* document);
  HWxResult SplitBody(GZxSceneDoc* document);

  // Filled step by step, so that DoExecute can take in what exists when a later step fails.
  UloRef<QNxReal> offset_;
  UloRef<QNxPlane> plane_;
  UloRef<QNxFeature> split_;
  UloRef<QNxPartitionFeature> partition_;
};

// Moves posts, adds and removes some, and changes their sizes.
class KVxEditPartitionRequest final : public CompoundRequest<PartitionData> {
  KVX_REQUEST(KVxEditPartitionRequest, GZxChangeRequest)
 public:
  KVxEditPartitionRequest() = default;
  explicit KVxEditPartitionRequest(PartitionData* data) : CompoundRequest(data) {}

  SmartPtr<GZxChangeRequest> GetChildRequest() const { return {}; }  // it runs those that it needs by itself
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void TakeWhatStays(GZxSceneDoc* document, YLxLine& line) override;

 private:
  using Circles = PartitionBuildState::Circles;

  HWxResult EditParameters(GZxSceneDoc* document);
  // For a feature without hole circles, whose size parameters may be null until this sets them.
  HWxResult AddFirstPosts(GZxSceneDoc* document, PartitionBuildState& made);
  HWxResult EditPosts(GZxSceneDoc* document, PartitionBuildState& made);
  HWxResult RemovePosts(GZxSceneDoc* document);
  // isPost picks the half to work on, and matters only when the direction changes.
  HWxResult EditExtrusion(GZxSceneDoc* document, const UloRef<QNxFeature>& extrusion, const Circles& circles,
                          bool isPost);
};

class KVxPartitionReadDataRequest final : public ModelRequest<PartitionData, GZxNoTxnRequest> {
  KVX_REQUEST(KVxPartitionReadDataRequest, GZxNoTxnRequest)
 public:
  KVxPartitionReadDataRequest() = default;
  explicit KVxPartitionReadDataRequest(PartitionData* data) : ModelRequest(data) {}

  HWxResult _Execute(GZxSceneDoc* document) override;

 private:
  // Leaves the data unchanged if the plane has no offset constraint.
  void SetBasePlane(const UloRef<QNxPlane>& plane);
};

// Leaves the features of partitions as features of their own.
class KVxExplodePartitionRequest final : public NamedRequest {
  KVX_REQUEST(KVxExplodePartitionRequest, GZxChangeRequest)
 public:
  KVxExplodePartitionRequest() = default;
  explicit KVxExplodePartitionRequest(const std::vector<UloRef<QNxPartitionFeature>>& partitions)
      : partitions_(partitions) {}

  HWxResult CacheInputStrings() override { return KeepInputs(); }
  HWxResult _Execute(GZxSceneDoc* document) override;

 protected:
  void Inputs(YLxLine& line) override;

 private:
  // The constructor takes the list as it is, so _Execute tests each entry for null again.
  std::vector<UloRef<QNxPartitionFeature>> partitions_;
};
