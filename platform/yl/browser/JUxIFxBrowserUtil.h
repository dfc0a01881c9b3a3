#pragma once

#include <string>

#include "hwx/HWxGuidForIFx.h"
#include "qn/node/QNxNodeSet.h"
#include "ulo/UloInterfaceOf.h"

class GZxSceneDoc;
class LHxEntry;
class QNxObject;
class QNxPart;

// The browser of a document, for other modules.
class IFxBrowserUtil : public IFxInterface {
 public:
  enum EntryType : uint32_t {
    E_Other = 0,
    E_Feature = 4,
    E_Sketch = 5,
    E_Sketch3d = 6,
    E_SketchBlock = 7,
    E_SketchBlockInstance = 8,
    E_AtomicInterface = 9,
    E_WorkFeature = 10,
    E_Part = 11,
    E_CoordinateSystem = 12,
    E_ImportedFile = 13,
    E_ErrorGroup = 14,
    E_Error = 15,
    E_Body = 16,
    E_Folder = 17,
    E_Pattern = 18,
    E_BodyFolder = 19,
    E_Occurrence = 20,
    E_Annotation = 22,
    E_AnnotationFolder = 23,
    E_MeshFolder = 29,
    E_Mesh = 30,
    E_DesignView = 31,
  };
  struct EntryState {
    bool shared = false;
    bool visible = false;
    bool underFeature = false;
  };
  struct Derivables {
    QNxNodeSet sketches, workPoints, workAxes, workPlanes, surfaceBodies, solidBodies, sketches3d, sketchBlocks,
        multiBodies;
  };

  // The objects that another part can derive from this one. Unless all is wanted, without consumed bodies and the
  // sketches that only a feature uses. False without a document.
  virtual bool GetDerivableObjects(Derivables& objects, bool all, const std::wstring& designView) = 0;

  virtual std::wstring GetBrowserName(const UloRef<QNxObject>& object) = 0;
  virtual UloRef<LHxEntry> GetBrowserEntry(const UloRef<UloIDed>& object) = 0;  // the first; null for none

  // How the browser shows a node. False, and the state as it was, when it shows the node as something else or not at
  // all.
  virtual bool GetSketchEntryState(const UloRef<QNxNode>& node, EntryState& state) = 0;
  virtual bool GetSketch3dEntryState(const UloRef<QNxNode>& node, EntryState& state) = 0;
  virtual bool GetFeatureEntryState(const UloRef<QNxNode>& node, EntryState& state) = 0;

  virtual EntryType GetBrowserEntryType(const UloRef<LHxEntry>& entry) = 0;
  // A feature gets the icon of its kind back.
  virtual void ResetFeatureEntryIcon(const UloRef<QNxNode>& node) = 0;
  // The entry knows from which other document its object comes.
  virtual bool HasValidCrossRefCache(const UloRef<LHxEntry>& entry) = 0;
  // The row that holds the design views of a part; without one, of the document's part.
  virtual UloRef<LHxEntry> GetDesignViewFolderEntry(const UloRef<QNxPart>& part) = 0;
};

// The answers that are the same for documents of all kinds.
class JUxIFxBrowserUtil : public UloInterfaceOf<IFxBrowserUtil> {
 public:
  explicit JUxIFxBrowserUtil(GZxSceneDoc* document) : UloInterfaceOf(HWxGuidForIFxBrowserUtil()), document_(document) {}

  std::wstring GetBrowserName(const UloRef<QNxObject>& object) override;
  UloRef<LHxEntry> GetBrowserEntry(const UloRef<UloIDed>& object) override;
  EntryType GetBrowserEntryType(const UloRef<LHxEntry>&) override { return E_Other; }

 protected:
  GZxSceneDoc* Document() const { return document_; }

 private:
  GZxSceneDoc* document_;
};
