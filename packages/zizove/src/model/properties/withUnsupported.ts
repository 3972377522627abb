import type { Snapshot } from "../../common/SnapshotOptions.ts";

/** Puts what the model has no member for under `unsupported`, as the node that is made of the data has it. */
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
