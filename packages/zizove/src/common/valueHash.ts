import { isPlainObject, VError } from "@zorvy/utils";

/** Returns the digest of a string. */
export type DigestFunction = (text: string) => string;

/** Compares keys: numbers first, by value, then all others by their characters. */
export function stringNaturalCompare(a: string, b: string): number {
  const aIsNumber = isNumeric(a);
  if (aIsNumber !== isNumeric(b)) return aIsNumber ? -1 : 1;
  const difference = aIsNumber ? Number(a) - Number(b) : 0;
  return difference || (a === b ? 0 : a < b ? -1 : 1);
}

function isNumeric(text: string): boolean {
  // Most keys are names, and no number starts with a lowercase letter or an underscore.
  const first = text.charCodeAt(0);
  return !(first >= 95 && first <= 122) && !Number.isNaN(Number(text));
}

/**
 * Returns a canonical string for plain data, in which every array and record is replaced by its digest. Ignores the
 * order of keys, `undefined` and `null`, and keys that start with two underscores.
 */
export function valueHash(digest: DigestFunction, value: unknown, seen = new Set<object>()): string {
  if (value === undefined || value === null) return "";
  if (typeof value === "string") return `"${value}"`;
  if (typeof value === "number") return value.toFixed(8);
  if (typeof value === "boolean") return String(value);
  if (!Array.isArray(value) && !isPlainObject(value)) {
    throw new VError(
      `Unsupported value type for hashing: typeof = ${typeof value}; constructor = ${(value as object).constructor?.name}`,
    );
  }
  if (seen.has(value)) return digest("CIRCULAR");
  seen.add(value);
  let text = "";
  if (Array.isArray(value)) {
    for (const entry of value) text += `${valueHash(digest, entry, seen)},`;
    return digest(`[${text}]`);
  }
  const record = value as Record<string, unknown>;
  for (const key of Object.keys(record).sort(stringNaturalCompare)) {
    if (key.startsWith("__") || record[key] === undefined || record[key] === null) continue;
    text += `${key}:${valueHash(digest, record[key], seen)},`;
  }
  return digest(`{${text}}`);
}
