#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "gz/GZxDocManager.h"
#include "qn/node/QNxNode.h"
#include "wrg/WrgMatrix3d.h"
#include "yl/YLxChildRequest.h"

class QNxComponent;
class QNxPart;

// Something of a source part that can be derived, or a folder of such things. Made for one command.
class JUxBaseDerivedNode {
 public:
  enum EState : std::uint16_t { E_On = 1, E_Off = 2 };

  explicit JUxBaseDerivedNode(const UloRef<QNxNode>& source = {}) : source_(source) {}
  JUxBaseDerivedNode(const JUxBaseDerivedNode&) = delete;
  JUxBaseDerivedNode& operator=(const JUxBaseDerivedNode&) = delete;
  virtual ~JUxBaseDerivedNode() = default;

  const UloRef<QNxNode>& GetSource() const { return source_; }  // null for a folder
  bool IsOn() const { return state_ == E_On; }
  void SetState(std::uint16_t state, std::uint32_t kinds);  // with all that is below
  void SetOwnState(std::uint16_t state) { state_ = state; }
  JUxBaseDerivedNode* Add(const UloRef<QNxNode>& source);
  const std::vector<std::unique_ptr<JUxBaseDerivedNode>>& Children() const { return children_; }

 private:
  UloRef<QNxNode> source_;
  std::uint16_t state_ = E_On;
  std::vector<std::unique_ptr<JUxBaseDerivedNode>> children_;
};

// The choice of what a part takes over from another one, and how.
class KVxSrvRootDPNode : public JUxBaseDerivedNode {
 public:
  enum EFolder { E_Solids = 3, E_Surfaces = 5, E_LastFolder = 16 };
  enum EMirror { E_NoMirror = 0, E_XY, E_XZ, E_YZ };

  // Finds the source part by the path of its document and lists what it has.
  bool Initialize(const std::wstring& sourcePath, const UloRef<QNxFragment>& target);
  const UloRef<QNxPart>& GetSrcRoot() const { return source_; }
  const UloRef<QNxFragment>& GetTrgFragment() const { return target_; }
  void SetTrgFragment(const UloRef<QNxFragment>& fragment) { target_ = fragment; }

  void SetTrnScale(const std::wstring& scale) { scale_ = scale; }
  const std::wstring& GetTrnScale() const { return scale_; }  // an expression, which may name its parameter
  void SetMirrorPlane(std::int32_t plane) { mirror_ = plane; }
  void SetMergeFaces(bool merge) { mergeFaces_ = merge; }
  bool MergesFaces() const { return mergeFaces_; }
  void SetBoolean(bool boolean) { boolean_ = boolean; }
  // Each solid becomes a body of its own; else they are united.
  void SetAllSolids(bool all) { allSolids_ = all; }
  bool AreAllSolids() const { return allSolids_; }
  void SetTransformation(const WrgMatrix3d& matrix, bool, bool) { matrix_ = matrix; }
  // Settings of the dialog that lets the user choose; what is derived doesn't depend on them.
  void SetSyncViewData(bool) {}
  void SetAssocDV(bool, bool) {}
  void SetCanDeriveNonSharedNodes(bool) {}
  WrgMatrix3d GetPlace() const;  // mirror and placement, of what was scaled

  JUxBaseDerivedNode* GetFolder(int type) const;  // null for an unknown type
  JUxBaseDerivedNode* FindSrcKeyOf(const UloRef<QNxNode>& node, int = 0) const;

  // The options as fields of a transcript line
  bool Script(std::wstring& line);
  bool InitFromTranscript(const std::wstring& line);

 private:
  void Options(YLxLine& line);

  UloRef<QNxPart> source_;
  UloRef<QNxFragment> target_;
  std::wstring scale_ = L"1";
  std::int32_t mirror_ = E_NoMirror;
  bool mergeFaces_ = false;
  bool boolean_ = false;
  bool allSolids_ = true;
  WrgMatrix3d matrix_;
};

// The file of a new component
class FileInfo {
 public:
  const std::wstring& GetCompName() const { return name_; }
  void SetCompName(const std::wstring& name) { name_ = name; }
  const std::wstring& GetFileLocation() const { return location_; }
  void SetFileLocation(const std::wstring& folder) { location_ = folder; }
  const std::wstring& GetFileTemplate() const { return template_; }
  void SetFileTemplate(const std::wstring& path) { template_ = path; }
  std::uint32_t GetBomStructure() const { return bomStructure_; }
  void SetBomStructure(std::uint32_t structure) { bomStructure_ = structure; }

 private:
  std::wstring name_;
  std::wstring location_;
  std::wstring template_;
  std::uint32_t bomStructure_ = 0;
};

class KVxPushDeriveBaseReq {
 public:
  // The component of a new document of that name and kind; null when it can't be made.
  static UloRef<QNxComponent> MakeEmptyComponent(const FileInfo& file,
                                                 const HWxGUID& kind = GZxDocManager::kPartTemplate);
};
