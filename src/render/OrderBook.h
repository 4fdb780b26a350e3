/// Whose turn it is with a render order: each step that its state takes is one function here.
///
/// A step begins with one conditional write of the order's entry in the shared queue, which names the station that has
/// it. So of several machines only one makes an order, and one that its user has deleted does not come back. Each gives
/// false, and has changed nothing, where the order is not that station's (any more). They wait for the database as long
/// as it takes.
#pragma once
#include "core/records/Orders.h"
#include "engine/net/Database.h"

namespace order_book {

using Environment = engine::DatabaseReference;  ///< the node "Beta" or "Production"

engine::DatabaseReference Entry(const Environment& environment, const std::string& order);
/// Whether that station has it to work on.
bool IsWith(const engine::Snapshot& entry, const std::string& station);
/// Reads the order, and says whether that station still has it to work on.
Task<bool> IsStillWith(Environment environment, std::string order, std::string station);

/// Claims a waiting order, then gives it to that idle station.
Task<bool> HandOut(Environment environment, JsonTaskRender order, std::string station);
/// From here on files of it may be stored. Should its user withdraw it, only that station can remove them.
Task<> BeginUpload(Environment environment, std::string order, std::string station);
Task<bool> IsUploading(Environment environment, std::string order, std::string station);
/// With its results. The message is for its user; none where all went well.
Task<bool> Finish(Environment environment, JsonTaskRender order, std::string station, std::string message = {});
/// Without isForGood only this attempt has failed, and the order stays with its station until that is ended. A waiting
/// order has no station.
Task<bool> Fail(Environment environment, std::string order, std::string station, std::string reason, bool isForGood);
/// Lets its user know why it still waits; with an empty reason, that it does so no longer.
Task<> Explain(Environment environment, std::string order, std::string reason);
/// Its station has ended: it waits again, or has failed for good after `most` such times. None: it is not to blame, and
/// this time does not count.
Task<bool> PutBack(Environment environment, std::string order, std::string station, std::optional<int> most);

}  // namespace order_book
