/*
 * Stores a text key as one path, table and key joined by a slash, and splits it again when
 * reading.
 */
#include "app/text_key.h"

#include "host/data/record.h"

void DescribeValue(host::Fields& fields, TextKey& text)
{
    std::string path = text.Table.empty() ? text.Key : text.Table + "/" + text.Key;
    fields.Value(path);
    if (!fields.isReading()) return;
    // Only the first slash divides: "A/B/C" is key "B/C" in table "A".
    const size_t slash = path.find('/');
    text = slash == path.npos ? TextKey{{}, path} : TextKey{path.substr(0, slash), path.substr(slash + 1)};
}
