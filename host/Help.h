#pragma once

#include <iosfwd>
#include <string>

class GZxSceneDoc;

// Prints the names of all requests that a transcript can have.
void ListRequests(std::ostream& out);
// Prints what the line of a request can have; false when there is no such request.
bool ListKeys(const std::wstring& request, GZxSceneDoc* document, std::ostream& out);
