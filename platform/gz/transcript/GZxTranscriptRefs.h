#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "ulo/UloRef.h"

class UloDatabase;
class UloIDed;

// Objects that requests have made. Later lines know them by the number of the request and an index.
class GZxTranscriptRefs {
 public:
  using Ref = UloRef<UloIDed>;
  struct Name {
    int request = 0;
    int index = 0;
    bool operator==(const Name&) const = default;
  };

  void Register(const Name& name, const Ref& object);
  std::optional<Name> NameOf(const Ref& object) const;  // the latest one before the running request
  Ref Find(const Name& name) const;                     // null when nothing made it, or it is gone
  // A reference for an object that a line names and that can't be had; it keeps what the line says.
  Ref Lose(std::wstring_view text);
  std::wstring TextOf(const Ref& lost) const;
  void Clear();
  void Forget(const UloDatabase* database);  // it closes

  // The objects of a file that is opened again are others, but to a replay that never closed it they are still the ones
  // that the requests made.
  void Saved(const UloDatabase* database, const std::wstring& path);
  std::optional<Name> FormerNameOf(const Ref& object) const;

  // Begins a run: what it registers is taken back when it fails.
  void RunBegins() { registrations_.clear(); }
  void RequestEnds(int depth);  // the lines of others know its names from now on
  void RunFails();

 private:
  struct Hash {
    std::size_t operator()(const Name& name) const {
      return static_cast<std::size_t>(name.request) * 0x9E3779B97F4A7C15u + static_cast<std::size_t>(name.index);
    }
  };
  using Place = std::pair<std::wstring, std::uint32_t>;  // segment and id
  struct Registration {
    Name name;
    Ref object;
    std::optional<Ref> objectBefore;
    std::optional<Name> nameBefore;
    int depth;  // of the request that runs; 0 when it has ended
  };

  std::unordered_map<Name, Ref, Hash> objects_;
  std::unordered_map<Ref, Name> names_;
  std::unordered_map<const UloDatabase*, std::vector<std::pair<Name, Ref>>> ofDatabase_;
  std::map<std::wstring, std::map<Place, Name>> formerNames_;  // by the path of the file
  std::vector<Registration> registrations_;                    // of the running request
  std::vector<std::wstring> lost_;
};
