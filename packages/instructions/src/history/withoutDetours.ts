import { isPlainObject } from "@zorvy/utils";
import { CellStore, type SpreadsheetModel, StringList } from "@zorvy/workbook";
import { applyBundle } from "../execution/applyBundle.ts";
import type { EditInstruction } from "../instruction/EditInstruction.ts";

type Steps = readonly EditInstruction[];

/** The same way through a workbook without the steps that lead back to where it has been. A way that goes over others would grow with each of them. */
export function withoutDetours(model: SpreadsheetModel, steps: Steps): Steps {
  const way: { readonly before: SpreadsheetModel; readonly step: EditInstruction }[] = [];
  for (const step of steps) {
    const applied = applyBundle(model, { bundle: [step] });
    if (!applied.ok) return steps;
    way.push({ before: model, step });
    ({ model } = applied.payload);
    const start = way.findIndex(({ before }) => isSame(before, model));
    if (start >= 0) way.splice(start);
  }
  return way.map(({ step }) => step);
}

function isSame(one: unknown, other: unknown): boolean {
  if (one === other) return true;
  if (one instanceof CellStore) return other instanceof CellStore && one.equals(other);
  if (one instanceof StringList) return other instanceof StringList && one.equals(other);
  if (Array.isArray(one))
    return Array.isArray(other) && one.length === other.length && one.every((item, at) => isSame(item, other[at]));
  if (!isPlainObject(one) || !isPlainObject(other)) return false;
  return Object.keys({ ...one, ...other }).every((name) => isSame(one[name], other[name]));
}
