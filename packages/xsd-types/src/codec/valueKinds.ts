import { runToEnd, type Task, VError } from "@zorvy/utils";
import type { ValueKind, ValueType } from "../types/TypeConfig.ts";

/**
 * A typed value of an attribute or text: lengths in pixels at 96 per inch, font sizes in points, percentages as
 * fractions.
 */
export type Value = string | number | boolean;

/** Thrown by a strict conversion for a string that isn't a valid value of its type. */
export class PrimitiveParseError extends VError {
  override name = "PrimitiveParseError";
}

interface Kind {
  /** Returns the typed value, or `undefined` if the string isn't of this kind. */
  read(text: string): Value | undefined;
  write(value: number): string;
}

const PIXELS_PER_POINT = 4 / 3;
const POINTS_PER_MILLIMETRE = 72 / 25.4;
const POINTS_PER_UNIT: Record<string, number> = {
  pt: 1,
  mm: POINTS_PER_MILLIMETRE,
  cm: POINTS_PER_MILLIMETRE * 10,
  in: 72,
  pc: 12,
  pi: 12,
};
const TRUE = new Set(["1", "true", "on", "t"]);
const FALSE = new Set(["0", "false", "off", "f"]);

const text = { read: (value: string) => value, write: formatNumber };

/** In the order in which they are tried for a value that can have several kinds. */
const valueKinds: Record<ValueKind, Kind> = {
  eightPoint: measure(6, PIXELS_PER_POINT),
  fracPr: fraction(100),
  fracPrth: fraction(100_000),
  coordPx: measure(9525, PIXELS_PER_POINT),
  jc: { read: replaceLeftRightWithStartEnd, write: formatNumber },
  twipPx: measure(15, PIXELS_PER_POINT),
  pctPx: { read: readWidthPercent, write: (value) => formatWhole(value * 15) },
  hpsPt: measure(2, 1),
  boolean: { read: readBoolean, write: (value) => (value ? "1" : "0") },
  // VML only allows the words "true" and "false", not digits.
  trueFalse: { read: readBoolean, write: (value) => (value ? "true" : "false") },
  number: { read: readNumber, write: formatNumber },
  string: text,
  rawString: text,
};
const ORDER = Object.keys(valueKinds) as ValueKind[];

/** Returns the `typeof` of the values of a kind. */
export function typeOfKind(kind: ValueKind): "string" | "number" | "boolean" {
  if (kind === "boolean" || kind === "trueFalse") return "boolean";
  return kind === "string" || kind === "rawString" || kind === "jc" ? "string" : "number";
}

/** Whether a value is valid for a type. */
export function isValue(value: unknown, { kinds, list }: ValueType): boolean {
  if (list) return Array.isArray(value) && value.every((item) => isValue(item, { kinds, list: false }));
  return (
    kinds.some((kind) => typeOfKind(kind) === typeof value) && (typeof value !== "number" || Number.isFinite(value))
  );
}

/** Strings longer than this are read and written with pauses. */
export const LONG_TEXT = 16384;

/** Returns the typed value of a string, or `undefined` if it isn't of this kind. */
export function parsePrimitive(text: string, kind: ValueKind): Value | undefined {
  return valueKinds[kind].read(text);
}

export function formatPrimitive(value: number, kind: ValueKind): string {
  return valueKinds[kind].write(value);
}

/** Returns the typed value of a string, or `undefined` if it isn't of any of the kinds. */
export function parseValue(text: string, type: ValueType): Value | Value[] | undefined {
  return type.list ? runToEnd(parseValueDeferred(text, type)) : tryPrimitiveTypes(text, type.kinds);
}

/** Like `parseValue`, with a pause for each item of a list. */
export function* parseValueDeferred(text: string, type: ValueType): Task<Value | Value[] | undefined> {
  if (!type.list) return tryPrimitiveTypes(text, type.kinds);
  const values: Value[] = [];
  for (const item of splitValueList(text)) {
    const value = tryPrimitiveTypes(item, type.kinds);
    if (value === undefined) return undefined;
    values.push(value);
    yield;
  }
  return values;
}

/** Returns the items of a list, which are separated by spaces or commas. */
function* splitValueList(text: string): Generator<string> {
  for (const [item] of text.matchAll(/[^\s,]+/g)) yield item;
}

function tryPrimitiveTypes(text: string, kinds: readonly ValueKind[]): Value | undefined {
  if (kinds.length === 1) return parsePrimitive(text, kinds[0]!);
  for (const kind of ORDER) {
    if (!kinds.includes(kind)) continue;
    // If other kinds are allowed, only "true" and "false" are booleans: "t" may mean "top", and "1" is a number.
    const value = kind === "boolean" ? readWord(text) : parsePrimitive(text, kind);
    if (value !== undefined) return value;
  }
  return undefined;
}

/**
 * Returns the written form of a typed value, or `undefined` if it can't be written. Strings are written unchanged,
 * except for sides, because an invalid value is kept as a string.
 */
export function formatValue(value: unknown, type: ValueType): string | undefined {
  const { kinds } = type;
  if (typeof value === "string") return kinds[0] === "jc" ? writeJustification(value) : value;
  if (typeof value === "number") {
    if (!Number.isFinite(value)) return undefined;
    if (kinds.length === 1) return formatPrimitive(value, kinds[0]!);
    const kind = ORDER.find((kind) => kind !== "boolean" && kinds.includes(kind));
    return formatPrimitive(value, kind ?? "number");
  }
  if (typeof value === "boolean")
    return kinds.length === 1 && kinds[0] === "boolean" ? (value ? "1" : "0") : `${value}`;
  return Array.isArray(value) ? runToEnd(formatValueDeferred(value, type)) : undefined;
}

/** Like `formatValue`, with a pause for each item of a list. */
export function* formatValueDeferred(value: unknown, type: ValueType): Task<string | undefined> {
  if (!Array.isArray(value)) return formatValue(value, type);
  const texts: string[] = [];
  for (const item of value) {
    const text = formatValue(item, type);
    if (text !== undefined) texts.push(text);
    yield;
  }
  return texts.length ? texts.join(" ") : undefined;
}

function replaceLeftRightWithStartEnd(value: string): string {
  return value === "left" ? "start" : value === "right" ? "end" : value;
}

/** Both pairs of names mean the same sides, but older programs only support these. */
function writeJustification(value: string): string {
  return value === "start" ? "left" : value === "end" ? "right" : value;
}

/** Returns a kind for lengths: `unitsPerValue` units in the file are one unit of the typed value. */
function measure(unitsPerValue: number, valuesPerPoint: number): Kind {
  return {
    read(text) {
      const number = readPlainNumber(text);
      if (number !== undefined) return number / unitsPerValue;
      const [, amount, unit] = /^([-+]?\d+(?:\.\d+)?)(mm|cm|in|pt|pc|pi)$/.exec(text) ?? [];
      return unit && Number(amount) * POINTS_PER_UNIT[unit]! * valuesPerPoint;
    },
    write: (value) => formatWhole(value * unitsPerValue),
  };
}

function fraction(unitsPerOne: number): Kind {
  return {
    read(text) {
      if (text.endsWith("%")) {
        const percent = readPlainNumber(text.slice(0, -1));
        return percent === undefined ? undefined : percent / 100;
      }
      const number = readPlainNumber(text);
      return number === undefined ? undefined : number / unitsPerOne;
    },
    write: (value) => formatWhole(value * unitsPerOne),
  };
}

function readPlainNumber(text: string): number | undefined {
  return /^[-+]?\d+(\.\d*)?$/.test(text) ? Number(text) : undefined;
}

/** Widths in percent are stored in fiftieths of a percent, and then converted like all other widths. */
function readWidthPercent(text: string): number | undefined {
  const percent = text.endsWith("%") ? readPlainNumber(text.slice(0, -1)) : undefined;
  return percent === undefined ? undefined : (percent * 50) / 15;
}

function readNumber(text: string): number | undefined {
  if (!/^\s*[-+]?(\d+([.,]\d*)?|[.,]\d+)([eE][-+]?\d+)?\s*$/.test(text)) return undefined;
  const number = Number(text.replace(",", "."));
  // An integer that a double can't represent exactly stays a string.
  const exact = Number.isSafeInteger(number) || !/^\s*[-+]?\d+\s*$/.test(text);
  return exact && Number.isFinite(number) ? number : undefined;
}

function readBoolean(text: string): boolean | undefined {
  if (TRUE.has(text)) return true;
  if (FALSE.has(text)) return false;
  const lower = text.toLowerCase();
  return TRUE.has(lower) ? true : FALSE.has(lower) ? false : undefined;
}

function readWord(text: string): boolean | undefined {
  return text === "true" ? true : text === "false" ? false : undefined;
}

function formatWhole(value: number): string {
  return String(Math.round(value) || 0);
}

/** Returns the shortest string for a number. Removes rounding errors from whole numbers. */
function formatNumber(value: number): string {
  const whole = Math.round(value);
  return String(Math.abs(value - whole) < Math.abs(value) * 1e-14 ? whole : value);
}
