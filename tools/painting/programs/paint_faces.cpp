// Paints the pictures of people's faces into assets/faces, and tells the table of faces where each lies on the head.
#include <algorithm>
#include <cmath>
#include <filesystem>

#include "core/arguments.h"
#include "core/files.h"
#include "core/json.h"
#include "core/log.h"
#include "painting/face_parts.h"

namespace {

// Widens to double before rounding, so that the table shows three clean decimals and not the tail
// of a float: 0.12345 becomes 123.45, then 123, then 0.123.
Value rounded(float value) { return std::round(static_cast<double>(value) * 1000) / 1000; }

// Looks the part up by group and id, and adds the group or the row where it is not there yet. The
// reference points into the table's own array, so use it before the next call, which may add a row
// and move the others.
Value& row_of(Value& table, const FacePart& part) {
    Value* const group = table.entries().find(part.group);
    Value::Array& rows = (group ? *group : table.set(part.group, Value::array())).items();
    const auto known =
        std::find_if(rows.begin(), rows.end(), [&](const Value& row) { return text_of(row, "id") == part.id; });
    if (known != rows.end()) return *known;
    rows.push_back(Value::object({{"id", part.id}}));
    return rows.back();
}

}  // namespace

int main(int count, char** texts) {
    const Arguments arguments(count, texts);
    const std::string folder = arguments.get("to", "assets/faces") + "/",
                      table_file = arguments.get("table", "assets/ui/data/faces.json");
    std::optional<Value> table = Json::read(NativeFiles::read(table_file).content);
    if (!table) {
        Log::error("%s is no table", table_file);
        return 1;
    }
    std::error_code fault;
    std::filesystem::create_directories(folder, fault);
    bool written = true;
    for (const FacePart& part : paint_face_parts()) {
        const std::string file = part.group + "-" + part.id + ".png";
        // After one failed write the && skips the remaining pictures. The loop still changes rows,
        // but in memory alone, since the table is saved only if all pictures were.
        written = written && NativeFiles::write(folder + file, part.picture.to_png());
        Value& row = row_of(*table, part);
        // Sets these four fields and leaves whatever else the row holds as it was.
        row.set("file", file);
        row.set("cx", rounded(part.centre.x));
        row.set("cy", rounded(part.centre.y));
        row.set("w", rounded(part.width));
    }
    if (written && NativeFiles::write(table_file, Json::write_pretty(*table) + "\n")) return 0;
    Log::error("can't write %s and %s", folder, table_file);
    return 1;
}
