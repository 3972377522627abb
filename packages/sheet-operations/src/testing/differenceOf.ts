/*
 * Walks two values in step, depth first, and stops at the first mismatch, which it reports as a
 * slash-separated path with both values cut to 300 characters.
 */
import { CellStore, StringList } from "@zorvy/workbook";

/**
 * Describes the first difference between two workbooks or nodes, or returns `undefined`. Fields whose names match
 * `ignored` aren't compared.
 */
export function differenceOf(actual: any, expected: any, ignored?: RegExp, place = ""): string | undefined {
  if (actual === expected) return undefined;
  if (actual instanceof CellStore && expected instanceof CellStore) {
    // A store that fails this quick test can still yield undefined, when the differences lie in
    // ignored fields.
    return actual.equals(expected) ? undefined : differenceOf(actual.toJSON(), expected.toJSON(), ignored, place);
  }
  if (actual instanceof StringList && expected instanceof StringList) {
    return differenceOf(actual.toJSON(), expected.toJSON(), ignored, place);
  }
  if (!isObject(actual) || !isObject(expected))
    return `${place} is ${shortly(actual)} in place of ${shortly(expected)}`;
  // Names from both sides are needed to notice a field that only one has; an absent field equals
  // an undefined one.
  for (const name of new Set([...Object.keys(expected), ...Object.keys(actual)])) {
    const found = !ignored?.test(name) && differenceOf(actual[name], expected[name], ignored, `${place}/${name}`);
    if (found) return found;
  }
  return undefined;
}

const isObject = (value: unknown): value is Record<string, unknown> => typeof value === "object" && value !== null;
const shortly = (value: unknown) => JSON.stringify(value)?.slice(0, 300);
