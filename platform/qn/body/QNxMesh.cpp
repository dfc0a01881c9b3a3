/*
 * Creates the bodies of an imported mesh, which depend on their feature and are deleted with it,
 * and puts features below the mesh folder in the browser.
 */
#include "qn/body/QNxMesh.h"

#include "qn/browser/QNxBrowserUtil.h"
#include "ulo/UloStream.h"

ULO_REGISTER(QNxMeshBody)
ULO_REGISTER(QNxMeshFeature)
ULO_REGISTER(QNxMeshFolder)

QNxMeshBody::QNxMeshBody(const UloRef<QNxMeshFeature>& feature) : QNxState(feature->GetFragment()), feature_(feature) {
  DependOn(feature);
}

UloRef<QNxMeshBody> QNxMeshFeature::CreateMeshBody() {
  const UloRef<QNxMeshBody> body = Ulo::New<QNxMeshBody>(Segment(), UloRef<QNxMeshFeature>(this));
  bodies_.Append(body);
  return body;
}

void QNxMeshFeature::OnDelete() {
  // Goes over a copy, so that changes to bodies_ during the deletions cannot upset the loop.
  for (const UloRef<QNxMeshBody>& body : std::vector<UloRef<QNxMeshBody>>(bodies_)) Ulo::Delete(body);
  QNxNode::OnDelete();
}

void QNxMeshFolder::MakeChildBrowserVisible(const UloRef<QNxNode>& feature, const std::wstring& name) {
  QNxBrowserUtil::MakeBrowserVisible(feature, UloRef<QNxNode>(this), name, nullptr, QNxBrowserUtil::eLastChild);
}
