#pragma once
// Copies of elements and objects.
#include "drawing/document/object.hpp"

namespace kv {

class tdocument;

// Puts the elements first to last of the source at position `at` of the destination and behind it, over those that
// stand there; empty elements are left out, but keep their place. False when the memory does not suffice.
bool copy_elements(const tdrawing_object& source, int first, int last, tdrawing_object& destination, int at);
// Everything but name, id and elements; of the links only the ids.
void copy_object_data(tdrawing_object& destination, const tdrawing_object& source);

// Moves the elements into the construction object and deletes the object with its chain. False, and the object stays,
// when the memory does not suffice.
bool explode_to_construction(tdocument& document, tdrawing_object& object);

}  // namespace kv
