/*
 * Stores what features of an assembly do to bodies of its parts. The data attribute lists the
 * overrides of an assembly, and an override holds its kernel wrappers by key; removing either also
 * deletes the objects behind the references.
 */
#include "qn/part/QNxAssemblyOverrides.h"

#include "qn/part/QNxAssembly.h"
#include "ulo/UloStream.h"
#include "zo/handles/UloKernelEntityWrapper.h"

ULO_REGISTER(QNxBodyOverrider)
ULO_REGISTER(QNxAssemblyBaseFeatureOverride)
ULO_REGISTER(QNxAssemblyBaseFeatureOverrideData)

void QNxAssemblyBaseFeatureOverride::ClearEntityWrapper() {
  // The map is emptied before the deletions, which run over a copy, so that it does not refer to
  // deleted wrappers meanwhile.
  const Wrappers wrappers = wrappers_;
  wrappers_ = Wrappers();
  for (const auto& [key, wrapper] : wrappers) Ulo::Delete(wrapper);
}

QNxAssemblyBaseFeatureOverrideData::QNxAssemblyBaseFeatureOverrideData(const UloRef<QNxAssembly>& assembly)
    : QNxValueAttribute(UloRef<QNxObject>(assembly), {}, false) {}

void QNxAssemblyBaseFeatureOverrideData::AddAssemblyBaseFeatureOverride(
    const UloRef<QNxAssemblyBaseFeatureOverride>& feature) {
  auto all = GetAssemblyBaseFeatureOverride();
  all.push_back(feature);
  Set<0>(std::move(all));
}
void QNxAssemblyBaseFeatureOverrideData::RemoveAssemblyBaseFeatureOverride(
    const UloRef<QNxAssemblyBaseFeatureOverride>& feature) {
  auto all = GetAssemblyBaseFeatureOverride();
  // Leaves the list before it is deleted, so the stored list holds no dead reference.
  std::erase(all, feature);
  Set<0>(std::move(all));
  Ulo::Delete(feature);
}
