import type { Snapshot } from "../../common/SnapshotOptions.ts";

/**
 * Returns the data with all values that aren't in `members`, the fields of a node class, moved to `unsupported`. A node
 * that is created from the data stores them there, too.
 */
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
