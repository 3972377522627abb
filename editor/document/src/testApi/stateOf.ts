import { isPlainObject } from "@zorvy/utils";
import type { DocumentNode } from "@zorvy/zizove";

/** Returns all data of a document in a normalized form. */
export function stateOf(document: DocumentNode): unknown {
  return normalized(document.snap({ drawsIds: true }));
}

/** Normalizes data so that equal states have equal results: sorts keys, and removes empty records and type names. */
export function normalized(data: unknown): unknown {
  if (Array.isArray(data)) return data.map((entry) => [entry?._typeName, normalized(entry)]);
  if (!isPlainObject(data)) return data ?? undefined;
  const entries = Object.entries(data)
    .map(([key, value]) => [key, normalized(value)] as const)
    .filter(([key, value]) => key !== "_typeName" && value !== undefined)
    .sort(([a], [b]) => (a < b ? -1 : 1));
  return entries.length ? Object.fromEntries(entries) : undefined;
}
