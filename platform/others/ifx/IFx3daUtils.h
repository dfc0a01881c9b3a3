#pragma once

#include <cstdint>

#include "hwx/IFxInterface.h"
#include "ulo/UloRef.h"

class GZxDesignView;
class GZxSceneDoc;
class LHxEntry;
class QNxComponent;
class QNxNode;
class QNxPart;

// The annotations of a document, for other libraries.
class IFx3daUtils : public IFxInterface {
 public:
  // The folders below a part, in the order in which they stand there.
  enum EFolderType : uint32_t { E_Annotations, E_Notes };
  using Object = UloRef<UloIDed>;

  // The node that holds the annotations of a component; null when it has none.
  virtual UloRef<QNxNode> Get3daViewAsQNxNode(const UloRef<QNxComponent>& component) = 0;

  // How the browser shows an annotation. An object that is no entry of one is shown, and nothing else.
  virtual bool IsAnnotationEntry(const Object& entry) = 0;
  virtual bool IsShown(const Object& entry) = 0;
  virtual bool IsSuppressed(const Object& entry) = 0;
  virtual bool IsRolledOut(const Object& entry) = 0;
  virtual bool HasWarning(const Object& entry) = 0;
  virtual bool HasError(const Object& entry) = 0;
  virtual bool IsToleranceFeature(const Object& entry) = 0;

  // The folder is null for a document or part without annotations. Get makes the folder when it is missing.
  virtual bool IsAnnotationFolder(const Object& entry) = 0;
  virtual UloRef<LHxEntry> GetFolderEntry(GZxSceneDoc* document, EFolderType type) = 0;
  virtual UloRef<LHxEntry> FindFolderEntry(GZxSceneDoc* document, EFolderType type) = 0;
  virtual UloRef<LHxEntry> FindFolderEntry(const UloRef<QNxComponent>& component, EFolderType type) = 0;

  // The representation that a design view belongs to, 0 for an unknown one, and the part of a representation.
  virtual uint32_t GetRepresentationIndex(GZxSceneDoc* document, const UloRef<GZxDesignView>& view) = 0;
  virtual UloRef<QNxPart> GetRepresentationPart(GZxSceneDoc* document, uint32_t index) = 0;
};
