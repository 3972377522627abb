/*
 * Cuts, searches and replaces parts of text, with positions counted from 1 in formulas and from 0
 * inside. Positions and counts are truncated to whole numbers, and impossible ones give a value
 * error. Functions that can lengthen text pass their result through toResultText or check the
 * length themselves.
 */
import { VALUE_ERROR } from "../../values/FormulaError.ts";
import type { Value } from "../../values/Value.ts";
import { wildcardRegExp } from "../../values/wildcards.ts";
import type { FunctionGroup } from "../FunctionImplementation.ts";
import { MAX_CHARACTERS, toResultText } from "./toResultText.ts";

type TextBody = (...values: any[]) => Value;

const left: TextBody = (text: string, count = 1) => (count < 0 ? VALUE_ERROR : text.slice(0, count));

/**
 * Without the lower limit of 0, a count above the length would give a negative index, which slice
 * counts from the end: 5 characters of "abc" would be "bc".
 */
const right: TextBody = (text: string, count = 1) =>
  count < 0 ? VALUE_ERROR : text.slice(Math.max(0, text.length - Math.trunc(count)));

const middle: TextBody = (text: string, start: number, count: number) => {
  // For start 2 and count 3, "abcdef" is cut from index 1 to 4, giving "bcd".
  const from = Math.trunc(start) - 1;
  return from < 0 || count < 0 ? VALUE_ERROR : text.slice(from, from + Math.trunc(count));
};

const replace: TextBody = (old: string, start: number, count: number, text: string) => {
  const from = Math.trunc(start) - 1;
  if (from < 0 || count < 0) return VALUE_ERROR;
  return toResultText(old.slice(0, from) + text + old.slice(from + Math.trunc(count)));
};

/** Returns the implementation of a search function. Positions are counted from 1. */
const search =
  (indexOf: (sought: string, within: string) => number): TextBody =>
  (sought: string, within: string, start = 1) => {
    const from = Math.trunc(start) - 1;
    const at = from < 0 || from > within.length ? -1 : indexOf(sought, within.slice(from));
    // Adds back the part that was cut off: "b" in "abcb" from position 3 is at index 1 of "cb", so
    // the result is 2 + 1 + 1 = 4.
    return at < 0 ? VALUE_ERROR : from + at + 1;
  };

const find = search((sought, within) => within.indexOf(sought));
const findPattern = search((sought, within) => within.search(wildcardRegExp(sought, false)));
const length = (text: string) => text.length;

function substitute(text: string, old: string, replacement: string, instance?: number): Value {
  if (instance !== undefined && instance < 1) return VALUE_ERROR;
  // Replacing empty text would insert the replacement between all characters.
  if (old === "") return text;
  // The function keeps signs such as "$&" in the replacement literal.
  if (instance === undefined) return toResultText(text.replaceAll(old, () => replacement));
  // Lets the first search start at index 0. Later ones start after the previous match, so matches
  // do not overlap.
  let at = -old.length;
  for (let left = Math.trunc(instance); left > 0; left--) {
    at = text.indexOf(old, at + old.length);
    if (at < 0) return text;
  }
  return toResultText(text.slice(0, at) + replacement + text.slice(at + old.length));
}

/** The functions whose names end in "B" only differ from the others in languages with double-byte characters. */
export const substringFunctions: FunctionGroup = {
  plain: {
    EXACT: (first: string, second: string) => first === second,
    FIND: find,
    FINDB: find,
    LEFT: left,
    LEFTB: left,
    LEN: length,
    LENB: length,
    MID: middle,
    MIDB: middle,
    REPLACE: replace,
    REPLACEB: replace,
    // The length is checked before repeating, so an overlong text is never built.
    REPT: (text: string, times: number) =>
      times < 0 || text.length * Math.trunc(times) > MAX_CHARACTERS ? VALUE_ERROR : text.repeat(times),
    RIGHT: right,
    RIGHTB: right,
    SEARCH: findPattern,
    SEARCHB: findPattern,
    SUBSTITUTE: substitute,
    // The group is empty at both ends and one space in between, so "  a   b " becomes "a b".
    TRIM: (text: string) => text.replace(/^ +| +$|( ) +/g, "$1"),
  },
};
