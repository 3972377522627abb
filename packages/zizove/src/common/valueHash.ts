import { isPlainObject, VError } from "@zorvy/utils";

/** Turns a text into its digest. */
export type Digest = (text: string) => string;

/** Orders keys: those that read as numbers first, by their value, then the others by their characters. */
export function stringNaturalCompare(a: string, b: string): number {
  const aIsNumber = isNumeric(a);
  if (aIsNumber !== isNumeric(b)) return aIsNumber ? -1 : 1;
  const difference = aIsNumber ? Number(a) - Number(b) : 0;
  return difference || (a === b ? 0 : a < b ? -1 : 1);
}

function isNumeric(text: string): boolean {
  // Most keys are names: no number begins with a small letter or an underscore.
  const first = text.charCodeAt(0);
  return !(first >= 95 && first <= 122) && !Number.isNaN(Number(text));
}

/**
 * The canonical text of plain data, with every array and record replaced by its digest. The order of keys doesn't
 * matter, and neither do absent values or keys that begin with two underscores.
 */
export function valueHash(digest: Digest, value: unknown, seen = new Set<object>()): string {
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
