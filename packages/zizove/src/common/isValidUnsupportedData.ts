import { isPlainObject } from "@zorvy/utils";
import { get, type TypeName } from "@zorvy/xsd-types";
import type { DataPath } from "./dataPaths.ts";
import type { Snapshot } from "./SnapshotOptions.ts";

type Check = (value: unknown) => boolean;

const listOf =
  (check: Check): Check =>
  (value) =>
    Array.isArray(value) && value.every(check);
const isText: Check = (value) => typeof value === "string" && value !== "";
const isElement: Check = (value) => isPlainObject(value) && "__tag" in value;
const isWrapper: Check = (value) => isPlainObject(value) && isElement(value.element);
const isRaw: Check = (value) =>
  isPlainObject(value) && isText(value.t_) && (!("c_" in value) || listOf(isRaw)(value.c_));

/** The checks for members with these names, at any depth. */
const checks: Readonly<Record<string, Check>> = {
  children: listOf(isElement),
  // A wrapper holds an element here, a smart tag a name.
  element: (value) => isText(value) || isElement(value),
  __tag: isText,
  __type: (value) => isText(value) && isDeclared(value as string),
  __source: isRaw,
  __before: listOf(isElement),
  __closes: isText,
  __element: isElement,
  __grid: listOf((value) => typeof value === "number"),
  __lastParagraph: isElement,
  __opens: isWrapper,
  __runs: listOf(isElement),
  __tags: listOf(isWrapper),
};

/** Members that can't be removed from an element, a wrapper or a list. */
const NEEDED = /^(__tag|element|t_|\d+)$/;

/**
 * Whether a value is valid as `unsupported` data of a node: elements with their attributes as in the file, and our
 * records of how other content was written. Other data would make saving fail.
 */
export function isValidUnsupportedData(value: unknown): value is Snapshot | null | undefined {
  return (value ?? undefined) === undefined || (isPlainObject(value) && isKept(value));
}

/** Like `isValidUnsupportedData`, for a new value at a path within such data. */
export function isValidUnsupportedValue(path: DataPath, value: unknown): boolean {
  const [key, holder = ""] = [...path].reverse();
  if (key === undefined) return isValidUnsupportedData(value);
  if ((value ?? undefined) === undefined) return path.length === 1 || !NEEDED.test(key);
  return isKept(/^\d+$/.test(key) ? { [holder]: [value] } : { [key]: value });
}

function isKept(value: unknown): boolean {
  if (Array.isArray(value)) return value.every(isKept);
  if (!isPlainObject(value)) return true;
  return Object.entries(value).every(([key, member]) => {
    const isAbsent = (member ?? undefined) === undefined;
    return isAbsent || ((!Object.hasOwn(checks, key) || checks[key]!(member)) && isKept(member));
  });
}

function isDeclared(type: string): boolean {
  try {
    return !type.includes(":") || get(type as TypeName) !== undefined;
  } catch {
    return false;
  }
}
