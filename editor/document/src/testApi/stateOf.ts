import { isPlainObject } from "@zorvy/utils";
import type { DocumentNode } from "@zorvy/zizove";

/** Returns all data of a document in a normalized form. */
export function stateOf(document: DocumentNode): unknown {
  return normalizeState(document.snap({ drawsIds: true }));
}

/** Normalizes data so that equal states have equal results: sorts keys, and removes empty records and type names. */
export function normalizeState(data: unknown): unknown {
  if (Array.isArray(data)) return data.map((entry) => [entry?._typeName, normalizeState(entry)]);
  if (!isPlainObject(data)) return data ?? undefined;
  const entries = Object.entries(data)
    .map(([key, value]) => [key, normalizeState(value)] as const)
    .filter(([key, value]) => key !== "_typeName" && value !== undefined)
    .sort(([a], [b]) => (a < b ? -1 : 1));
  return entries.length ? Object.fromEntries(entries) : undefined;
}
