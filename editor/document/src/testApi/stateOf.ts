import { isPlainObject } from "@zorvy/utils";
import type { DocumentNode } from "@zorvy/zizove";

/** All that a document says, in a form that doesn't depend on how it is held. */
export function stateOf(document: DocumentNode): unknown {
  return normalized(document.snap({ drawsIds: true }));
}

/** Data in a form that doesn't depend on how the model holds it: keys in order, and no records that say nothing. */
export function normalized(data: unknown): unknown {
  if (Array.isArray(data)) return data.map((entry) => [entry?._typeName, normalized(entry)]);
  if (!isPlainObject(data)) return data ?? undefined;
  const entries = Object.entries(data)
    .map(([key, value]) => [key, normalized(value)] as const)
    .filter(([key, value]) => key !== "_typeName" && value !== undefined)
    .sort(([a], [b]) => (a < b ? -1 : 1));
  return entries.length ? Object.fromEntries(entries) : undefined;
}
