import { VError } from "@zorvy/utils";
import { stringNaturalCompare } from "./stringNaturalCompare.ts";

/** Digests a text. */
export type Digest = (text: string) => string;

/**
 * A text that is the same for equal plain values, whatever the order of their keys. Lists and records come as digests;
 * keys without a value and keys that begin with "__" don't count.
 */
export function valueHash(digest: Digest, value: unknown): string {
  return hashOf(digest, value, new Set());
}

function hashOf(digest: Digest, value: unknown, seen: Set<object>): string {
  switch (typeof value) {
    case "undefined":
      return "";
    case "string":
      return `"${value}"`;
    case "number":
      return value.toFixed(8);
    case "boolean":
      return String(value);
    case "object":
      return value ? digest(compositeText(digest, value, seen)) : "";
    default:
      throw new VError("Unsupported value type for hashing: typeof = {type}; constructor = {constructorName}", {
        additional: { type: typeof value, constructorName: value?.constructor?.name },
      });
  }
}

function compositeText(digest: Digest, value: object, seen: Set<object>): string {
  if (seen.has(value)) return "CIRCULAR";
  seen.add(value);
  if (Array.isArray(value)) return `[${value.map((item) => `${hashOf(digest, item, seen)},`).join("")}]`;
  let text = "{";
  for (const key of Object.keys(value).sort(stringNaturalCompare)) {
    if (key.startsWith("__")) continue;
    const member = (value as Record<string, unknown>)[key];
    if (member !== undefined && member !== null) text += `${key}:${hashOf(digest, member, seen)},`;
  }
  return `${text}}`;
}
