#pragma once

#include <map>
#include <string>
#include <vector>

#include "qn/node/QNxAttributes.h"
#include "qn/part/QNxOccurrence.h"
#include "ulo/UloGeometry.h"

class QNxAssembly;
class UloKernelEntityWrapper;

// Bodies of a part that its assembly changes, at one place of the part
class QNxBodyOverrider : public UloIDed {
  ULO_PERSISTENT(QNxBodyOverrider, UloIDed, 0)
 public:
  QNxBodyOverrider(QNxPassiveOccPath path, std::vector<uint32_t> bodies)
      : path_(std::move(path)), bodies_(std::move(bodies)) {}
  const QNxPassiveOccPath& GetPassivePath() const { return path_; }
  const std::vector<uint32_t>& GetBodyIds() const { return bodies_; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(path_);
    a(bodies_);
  }

 private:
  QNxBodyOverrider() = default;

  UloField<QNxPassiveOccPath> path_;
  UloField<std::vector<uint32_t>> bodies_;
};

// The bodies as a feature of an assembly leaves them, which changes its parts in place
class QNxAssemblyBaseFeatureOverride : public UloIDed {
  ULO_PERSISTENT(QNxAssemblyBaseFeatureOverride, UloIDed, 0)
 public:
  using Wrappers = std::map<std::wstring, UloRef<UloKernelEntityWrapper>>;

  QNxAssemblyBaseFeatureOverride(const UloRef<QNxBodyOverrider>& participant, const WrgMatrix3d& transform)
      : participant_(participant), transform_(transform) {}

  const UloRef<QNxBodyOverrider>& GetParticipant() const { return participant_; }
  const WrgMatrix3d& GetTransform() const { return transform_; }  // from the part to the assembly
  const Wrappers& GetEntityWrapperMap() const { return wrappers_; }
  void SetEntityWrapper(const std::wstring& key, const UloRef<UloKernelEntityWrapper>& wrapper) {
    wrappers_.Put(key, wrapper);
  }
  void ClearEntityWrapper();

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(participant_);
    a(transform_);
    a(wrappers_);
  }

 private:
  QNxAssemblyBaseFeatureOverride() = default;

  UloField<UloRef<QNxBodyOverrider>> participant_;
  UloField<WrgMatrix3d> transform_;
  UloField<Wrappers> wrappers_;
};

// Keeps these for all features of an assembly. While it is rolled back, the parts show their own bodies.
class QNxAssemblyBaseFeatureOverrideData
    : public QNxValueAttribute<std::vector<UloRef<QNxAssemblyBaseFeatureOverride>>, bool> {
  ULO_PERSISTENT(QNxAssemblyBaseFeatureOverrideData, QNxAttribute, 0)
  QNxAssemblyBaseFeatureOverrideData() = default;

 public:
  explicit QNxAssemblyBaseFeatureOverrideData(const UloRef<QNxAssembly>& assembly);

  const std::vector<UloRef<QNxAssemblyBaseFeatureOverride>>& GetAssemblyBaseFeatureOverride() const { return Get<0>(); }
  void AddAssemblyBaseFeatureOverride(const UloRef<QNxAssemblyBaseFeatureOverride>& feature);
  void RemoveAssemblyBaseFeatureOverride(const UloRef<QNxAssemblyBaseFeatureOverride>& feature);
  bool IsRolledBack() const { return Get<1>(); }
  void RollBack() { Set<1>(true); }
  void Compute() { Set<1>(false); }
};
