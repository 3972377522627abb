import { addressText, orderCorners, parseAddressEnd, type ReferenceAddress } from "../syntax/address.ts";
import { sheetPrefixText } from "../syntax/sheetPrefix.ts";
import { withSpecifierColumns } from "../syntax/tableSpecifier.ts";
import { extractFormulaPaths, type PlacedReference } from "./extractFormulaPaths.ts";
import type { FormulaReference, RangeReference } from "./FormulaReference.ts";

/** Replaces a reference whose cells were deleted. */
export const LOST_REFERENCE = "#REF!";

/** Returns the new reference, the same object to keep it, or `null` if its cells were deleted. */
export type ReferenceMap = (reference: FormulaReference) => FormulaReference | null;

/**
 * The references of formulas that haven't changed, by text. Every insertion or deletion checks all formulas of a
 * workbook, and most of them stay the same.
 */
const known = new Map<string, readonly PlacedReference[]>();
const MAX_CACHED = 200_000;
/** A cache for a single formula, because filling cells copies the same one many times. */
let latest: { formula: string; references: readonly PlacedReference[] } | undefined;

/** Returns a formula without its "=" with other references. Text outside the changed references stays as it is. */
export function mapFormulaReferences(formula: string, map: ReferenceMap): string {
  const remembered = known.get(formula);
  const references = remembered ?? (latest?.formula === formula ? latest.references : extractFormulaPaths(formula));
  latest = { formula, references };
  let text = "";
  let copied = 0;
  for (const old of references) {
    const next = map(old);
    if (next === old || (next && isUnchanged(old, next))) continue;
    text += formula.slice(copied, old.start) + (next ? referenceText(formula, old, next) : LOST_REFERENCE);
    // The spill operator after the reference is removed as well.
    copied = !next && formula[old.end] === "#" ? old.end + 1 : old.end;
  }
  if (copied > 0) return text + formula.slice(copied);
  if (!remembered) {
    if (known.size >= MAX_CACHED) known.clear();
    known.set(formula, references);
  }
  return formula;
}

function hasSameSheets(old: FormulaReference, next: FormulaReference): boolean {
  return old.workbook === next.workbook && old.reference === next.reference && old.reference2 === next.reference2;
}

function isUnchanged(old: FormulaReference, next: FormulaReference): boolean {
  if (old.kind !== "range" || next.kind !== "range" || !hasSameSheets(old, next)) return false;
  return old.path.every((number, index) => number === next.path[index] && old.absMap[index] === next.absMap[index]);
}

function referenceText(formula: string, old: PlacedReference, next: FormulaReference): string {
  const body = formula.slice(old.bodyStart, old.end);
  const namesSheetTwice = old.kind === "range" && old.reference2 !== undefined && body.includes("!");
  const head = hasSameSheets(old, next)
    ? formula.slice(old.start, old.bodyStart)
    : (formula[old.start] === "@" ? "@" : "") +
      sheetPrefixText(namesSheetTwice ? { ...next, reference2: undefined } : next);
  switch (next.kind) {
    case "range": {
      const second = namesSheetTwice ? sheetPrefixText({ workbook: next.workbook, reference: next.reference2 }) : "";
      return head + addressText(inOrderOf(body, old, next), !body.includes(":"), second);
    }
    case "name":
      return head + next.name;
    case "table":
      return head + (next.table ?? "") + withSpecifierColumns(body.slice(body.indexOf("[")), next.columns);
    case "lost":
      return head + body;
  }
}

/** Returns the address with its corners in the same order as before: `O2:O1` moves to `O3:O2`. */
function inOrderOf(body: string, old: PlacedReference, next: RangeReference): ReferenceAddress {
  const { path, absMap } = orderCorners(next);
  const first = old.kind === "range" ? parseAddressEnd(body, 0) : undefined;
  if (old.kind !== "range" || !first) return { path, absMap };
  const [top, bottom] = first.row > old.path[0] ? ([2, 0] as const) : ([0, 2] as const);
  const [left, right] = first.column > old.path[1] ? ([3, 1] as const) : ([1, 3] as const);
  return {
    path: [path[top], path[left], path[bottom], path[right]],
    absMap: [absMap[top], absMap[left], absMap[bottom], absMap[right]],
  };
}
