#pragma once

#include "support/TestFolder.h"
#include "ulo/Ulo.h"
#include "ulo/UloDatabase.h"
#include "ulo/UloTransaction.h"

// A small model that uses every kind of field.
class Thing : public UloIDed {
  ULO_PERSISTENT(Thing, UloIDed, 2)
 public:
  Thing() = default;
  explicit Thing(std::wstring name, int number = 0) : name(std::move(name)), number(number) {}

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<UloIDed>(this);
    a(name);
    a(number);
    a(friends);
    a.Since(2, weights, std::map<int, double>{{1, 1.0}});
  }

  UloField<std::wstring> name;
  UloField<int> number;
  UloField<std::vector<UloRef<Thing>>> friends;
  UloField<std::map<int, double>> weights;

  static inline int appeared = 0;

 protected:
  void Appeared() override { ++appeared; }
  void Vanished() override { --appeared; }
};

class Box : public Thing {
  ULO_PERSISTENT(Box, Thing, 0, L"{7F1C2B60-3D1B-4C1E-9C55-0A5B4C3D2E1F}")
 public:
  Box() = default;
  explicit Box(double size) : Thing(L"box"), size(size) {}

  template <class Archive>
  void Fields(Archive& a) {
    a.template Base<Thing>(this);
    a(size);
    a(owner);
    a.Shared(shared);
  }

  UloField<double> size;
  UloField<UloRef<Thing>> owner;
  UloField<UloRef<Thing>> shared;
};

// A class without fields of its own, and with a revision that says nothing about those of its base
class Crate : public Box {
  ULO_PERSISTENT(Crate, Box, 0)
};
class Sealed : public Crate {
  ULO_PERSISTENT(Sealed, Crate, 0)
};

// A class that makes another object before it is one itself
class Nest final : public Box {
  ULO_PERSISTENT(Nest, Box, 0)
 public:
  explicit Nest(UloSegment* segment) : Box(Ulo::New<Thing>(segment, L"egg", 3)->number) {}

 private:
  Nest() = default;
};

// A class that makes another object while it is made
class Hen final : public Box {
  ULO_PERSISTENT(Hen, Box, 0)
 public:
  explicit Hen(UloSegment* segment) { owner = UloRef<Thing>(Ulo::New<Thing>(segment, L"egg")); }

 private:
  Hen() = default;
};

// A class that can't be made of nothing, neither before its base is there nor after
class Picky final : public Box {
  ULO_PERSISTENT(Picky, Box, 0)
 public:
  explicit Picky(const UloRef<Thing>& needed) : Box(needed->number) {}
  Picky(double size, const UloRef<Thing>& needed) : Box(size) { owner = needed->friends->front(); }

 private:
  Picky() = default;
};

// A class that is never saved
class Ghost : public Thing {
  ULO_PERSISTENT(Ghost, Thing, 0)
 public:
  bool IsTransient() const override { return true; }
};
