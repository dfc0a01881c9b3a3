/*
 * Holds an imported mesh as a feature that lists its pieces, with a folder to show features in the
 * browser. A body is made through CreateMeshBody of its feature, which enters it in the list,
 * while the body keeps a reference back. Fields stores both directions.
 */
#pragma once

#include <string>
#include <vector>

#include "qn/browser/QNxBrowserCollector.h"
#include "qn/feature/QNxState.h"

class QNxMeshFeature;

// A connected piece of a mesh. The triangles themselves belong to its scene node.
class QNxMeshBody : public QNxState {
  ULO_PERSISTENT(QNxMeshBody, QNxState, 0)
 public:
  explicit QNxMeshBody(const UloRef<QNxMeshFeature>& feature);
  UloRef<QNxMeshFeature> GetMeshFeature() const { return feature_; }
  bool EndsWithUsers() const override { return false; }

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxState>(this);
    a(feature_);
  }

 private:
  QNxMeshBody() = default;

  // Set by the constructor. A body made without CreateMeshBody would point to a feature that does
  // not list it, and OnDelete of that feature would pass it over.
  UloField<UloRef<QNxMeshFeature>> feature_;
};

// An imported mesh with its pieces
class QNxMeshFeature : public QNxNode {
  ULO_PERSISTENT(QNxMeshFeature, QNxNode, 0)
 public:
  QNxMeshFeature(const UloRef<QNxFragment>& fragment, uint32_t facets) : QNxNode(fragment), facets_(facets) {}

  uint32_t GetFacetCount() const { return facets_; }
  const std::vector<UloRef<QNxMeshBody>>& GetMeshBodies() const { return bodies_; }
  UloRef<QNxMeshBody> CreateMeshBody();

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<QNxNode>(this);
    a(facets_);
    a(bodies_);
  }

 private:
  QNxMeshFeature() = default;
  void OnDelete() override;

  // The count handed to the constructor; it is not worked out from the bodies.
  UloField<uint32_t> facets_;
  UloField<std::vector<UloRef<QNxMeshBody>>> bodies_;
};

class QNxMeshFolder : public QNxBrowserCollector {
  ULO_PERSISTENT(QNxMeshFolder, QNxBrowserCollector, 0)
 public:
  explicit QNxMeshFolder(const UloRef<QNxFragment>& fragment, int = 0) : QNxBrowserCollector(fragment) {}
  void MakeChildBrowserVisible(const UloRef<QNxNode>& feature, const std::wstring& name);

 private:
  QNxMeshFolder() = default;
};
