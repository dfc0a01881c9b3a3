#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "hwx/IFxInterface.h"
#include "ulo/UloRef.h"
#include "zo/handles/ZOxENTITY.h"

class HWxGUID;
class QNxBody;
class QNxNode;
class QNxPart;
class UloKernelEntityContainer;
class UloKernelEntityWrapper;
class UloSegment;

// The modeler's bodies of a part document, by their node ids. An unknown one is empty; lists are appended to.
class IFxBody : public IFxInterface {
 public:
  using Ids = std::vector<uint32_t>;
  using Bodies = std::vector<ZOxBODY>;
  using Wrappers = std::vector<UloRef<UloKernelEntityWrapper>>;
  using BodiesById = std::map<uint32_t, ZOxBODY>;

  // Whether the bodies were read from the file; that happens when they are first asked for.
  virtual bool IsLoaded() = 0;
  virtual UloRef<UloKernelEntityWrapper> GetEntityWrapper(uint32_t body) = 0;
  virtual ZOxBODY GetCurrentBody(uint32_t body) = 0;
  virtual ZOxBODY GetCurrentSolidBody() = 0;  // the one that every part begins with
  virtual void GetCurrentBodies(Bodies& bodies) = 0;
  virtual void GetSolidBodies(Bodies& bodies) = 0;
  virtual void GetRolledPartBodies(const UloRef<QNxPart>& rolledPart, BodiesById& bodies) = 0;
  virtual UloSegment* GetBodySegment() = 0;

  // The bodies of the flat pattern, and the segments that hold and show them; null without one.
  virtual UloSegment* GetFlatPatternBrepSegment() = 0;
  virtual UloSegment* GetFlatPatternGraphicsSegment() = 0;
  virtual UloRef<UloKernelEntityContainer> GetFlatPatternContainer() = 0;
  virtual ZOxBODY GetFlatPatternBody(uint32_t body, bool onlyVisible) = 0;
  virtual ZOxBODY GetFlatPatternSolidBody() = 0;          // the first
  virtual void GetFlatPatternBodies(Bodies& bodies) = 0;  // that are visible

  // The node ids of the bodies that are shown. A composite stands for its members.
  virtual void GetSolidBodyIds(Ids& bodies) = 0;
  virtual void GetBodyNodeIds(Ids& bodies) = 0;
  virtual void GetFlatPatternBodyNodeIds(Ids& bodies) = 0;
  virtual uint32_t GetFlatPatternFirstBodyNodeId() = 0;                  // of a solid; 0 for none
  virtual uint32_t FindBodyNodeId(uint32_t body, bool flatPattern) = 0;  // of the node that shows it; 0 for none
  virtual void SyncBodyNode(const UloRef<QNxBody>& body) = 0;            // what shows it learns its use and type

  // The body as a representation has it; no id: its solid body. A null GUID becomes that of the active representation.
  virtual ZOxBODY GetBodyForRepresentation(HWxGUID* representation, const uint32_t* body) = 0;
  // Whether a body has no volume. That of a solid that lost faces is open, and counts as empty when it is asked for.
  virtual bool IsBodyEmpty(const ZOxBODY& body, bool acceptOpenSolid) = 0;

  // The stored bodies, in the order of the part's nodes
  virtual void GetPartBodyWrappers(const UloRef<QNxNode>& part, Wrappers& wrappers) = 0;
  virtual void GetTSplineInputBodyWrappers(const UloRef<QNxNode>& part, Wrappers& wrappers) = 0;

  // The document has made a new container for its bodies.
  virtual void SetEntityContainer(const UloRef<UloKernelEntityContainer>& bodies) = 0;

  // The same bodies for those who don't want to wait for a file: none as long as they are not loaded.
  ZOxBODY GetCurrentBodyIfLoaded(uint32_t body) { return IsLoaded() ? GetCurrentBody(body) : ZOxBODY(); }
  ZOxBODY GetCurrentSolidBodyIfLoaded() { return IsLoaded() ? GetCurrentSolidBody() : ZOxBODY(); }
  ZOxBODY GetFlatPatternBodyIfLoaded(uint32_t body) { return IsLoaded() ? GetFlatPatternBody(body, false) : ZOxBODY(); }
  ZOxBODY GetFlatPatternSolidBodyIfLoaded() { return IsLoaded() ? GetFlatPatternSolidBody() : ZOxBODY(); }
  void GetCurrentBodiesIfLoaded(Bodies& bodies) {
    if (IsLoaded()) GetCurrentBodies(bodies);
  }
  void GetSolidBodiesIfLoaded(Bodies& bodies) {
    if (IsLoaded()) GetSolidBodies(bodies);
  }
  void GetFlatPatternBodiesIfLoaded(Bodies& bodies) {
    if (IsLoaded()) GetFlatPatternBodies(bodies);
  }
};
