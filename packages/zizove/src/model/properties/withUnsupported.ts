import type { Snapshot } from "../../common/SnapshotOptions.ts";

/** Moves everything that isn't in `members` to `unsupported`, like the node that will be created from the data. */
export function withUnsupported(values: Snapshot, members: ReadonlySet<string>): Snapshot {
  const record: Snapshot = {};
  let unsupported: Snapshot | undefined = values.unsupported;
  for (const name in values) {
    if (members.has(name)) record[name] = values[name];
    else if (name !== "unsupported") (unsupported ??= {})[name] = values[name];
  }
  if (unsupported) record.unsupported = unsupported;
  return record;
}
