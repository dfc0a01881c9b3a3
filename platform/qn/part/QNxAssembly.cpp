#include "qn/part/QNxAssembly.h"

#include "qn/part/QNxOccurrence.h"
#include "ulo/UloGeometry.h"
#include "ulo/UloStream.h"

ULO_REGISTER(QNxAssembly)
ULO_REGISTER(QNxComponentDef)
ULO_REGISTER(QNxComponentInstance)

UloRef<QNxComponent> QNxComponentDef::GetComponent() const {
  const bool isLost = !component_.Get() && !component_.Get().IsNull();
  if (!isLost || !s_pOpenComponentFn) return component_;
  const UloRef<QNxComponent> open = s_pOpenComponentFn(file_);
  return open ? open : component_.Get();
}

UloRef<QNxComponentInstance> QNxAssembly::AddInstance(const UloRef<QNxComponentDef>& definition,
                                                      const WrgMatrix3d& place) {
  return QNx::Make<QNxComponentInstance>(GetFragment(), definition, place);
}

std::vector<UloRef<QNxComponentInstance>> QNxAssembly::GetInstances() const {
  std::vector<UloRef<QNxComponentInstance>> instances;
  QNxComponentInstanceIterator all{UloRef<QNxAssembly>(this)};
  while (const UloRef<QNxComponentInstance> instance = all.Next()) instances.push_back(instance);
  return instances;
}

UloRef<QNxComponentInstance> QNxAssembly::FindInstance(const QNxPassiveOccPath& path) const {
  UloRef<QNxComponent> component(this);
  UloRef<QNxComponentInstance> instance;
  for (const uint32_t id : path.Instances()) {
    const UloRef<QNxFragment> fragment = QNxFragment::Of(component);
    instance = UloRef<QNxComponentInstance>(fragment ? fragment->GetNode(id) : nullptr);
    const UloRef<QNxComponentDef> definition = instance ? instance->GetComponentDef() : nullptr;
    component = definition ? definition->GetComponent() : nullptr;
  }
  return instance;
}
