#pragma once

#include <optional>
#include <string>
#include <vector>

#include "Main/ShrinkWrap/ShrinkWrapOptions.h"
#include "gz/GZxBorrowedDocument.h"
#include "zo/handles/ZOxENTITY.h"

class QNxAssembly;
class QNxDerivedAssembly;
class QNxPart;

// Inputs of a shrink-wrap: the assembly that becomes simple bodies of a part, and how it does. Made for one command.
class KVxRootDANode {
 public:
  // Begins a new shrink-wrap. False when the file is no assembly. It stays open as long as the node lives.
  bool Initialize(const std::wstring& assembly, const UloRef<QNxPart>& target);
  // Begins to give an existing shrink-wrap other options. False when it has none, or its assembly is missing.
  bool Initialize(const UloRef<QNxDerivedAssembly>& shrinkWrap);

  const std::wstring& GetSrcPath() const { return path_; }
  const UloRef<QNxAssembly>& GetSrcRoot() const { return source_; }
  const UloRef<QNxPart>& GetTrgPart() const { return target_; }
  const UloRef<QNxDerivedAssembly>& GetDA() const { return shrinkWrap_; }  // null for a new one
  ShrinkWrapOptions& Options() { return options_; }
  const ShrinkWrapOptions& Options() const { return options_; }

  void Exclude(const QNxPassiveOccPath& occurrence, bool excluded);
  void ShowAsBox(const QNxPassiveOccPath& occurrence, bool isBox);
  void Keep(const KeptFace& face, bool kept);
  bool Keeps(const KeptFace& face) const;

  // The bodies as they would become; none unless they were asked for.
  const std::vector<ZOxBODY>& GetPreviewBodies() const { return preview_; }
  void SetPreviewBodies(std::vector<ZOxBODY> bodies) { preview_ = std::move(bodies); }

 private:
  std::optional<GZxBorrowedDocument> document_;
  std::wstring path_;
  UloRef<QNxAssembly> source_;
  UloRef<QNxPart> target_;
  UloRef<QNxDerivedAssembly> shrinkWrap_;
  ShrinkWrapOptions options_;
  std::vector<ZOxBODY> preview_;
};
