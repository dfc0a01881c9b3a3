#pragma once

#include <cstdint>

#include "hwx/IFxInterface.h"
#include "ulo/UloRef.h"

class OWxPath;
class TQxToleranceList;
class UFRxCompSettings;
class UloSegment;
class XJxBOM;

// Small questions about a part document, for those who don't know its class.

class IFxDocSegment : public IFxInterface {
 public:
  enum EKind : uint32_t { E_DesignCore = 1, E_Graphics = 2, E_Application = 3, E_Browser = 4, E_Other = 6 };

  virtual UloSegment* GetSegment(uint32_t kind) = 0;  // null for another kind
  virtual uint32_t GetSegmentKind(const UloSegment* segment) = 0;
};

// Tells whether the document stands for one that is elsewhere.
class IFxProxyDocument : public IFxInterface {
 public:
  virtual bool SetProxyDocFlag() = 0;
  virtual bool IsProxyDoc() = 0;
};

class IFxLevelsOfDetail : public IFxInterface {
 public:
  virtual void GetTolerancesToSave(TQxToleranceList& tolerances) = 0;
  virtual void SetSavedLODs(uint32_t mask) = 0;
};

class IFxBOM : public IFxInterface {
 public:
  virtual UloRef<XJxBOM> GetBOM() = 0;
  // How the part is listed where it is used. 0, and not to be set, for a document without settings.
  virtual uint32_t GetDefaultBOMStructure() = 0;
  virtual void SetDefaultBOMStructure(uint32_t structure) = 0;
  virtual UFRxCompSettings* GetBOMSettings() = 0;
};

class IFxUFRxRoots : public IFxInterface {
 public:
  enum ERoot : uint32_t { E_PartNode = 1, E_BrowserEntry, E_PrimaryPart, E_Bodies, E_BOM, E_Notebook };

  virtual UloRef<UloIDed> GetRoot(uint32_t kind) = 0;  // null for another kind
};

class IFxSelectionRoot : public IFxInterface {
 public:
  // The way through the scene to the part, where all that can be selected begins.
  virtual bool GetSelectionRoot(OWxPath& path) = 0;
};

// Tells whether bodies are shown in the styles of an analysis.
class IFxAnalysisKVUtil : public IFxInterface {
 public:
  virtual void SetAnalysisStylesSwitch(bool on) = 0;
  virtual bool GetAnalysisStylesSwitch() = 0;
};
