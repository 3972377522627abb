import { applyBundle, type EditInstruction, SheetOp } from "@zorvy/instructions";
import { rangeOf } from "@zorvy/ranges";
import { isEqual, isPlainObject } from "@zorvy/utils";
import { CellStore, type SpreadsheetModel, StringList } from "@zorvy/workbook";

type Steps = readonly EditInstruction[];

/**
 * The same way through a workbook without the steps that lead back to where it has been. A way that goes over other users would grow with
 * each of them.
 */
export function withoutDetours(model: SpreadsheetModel, steps: Steps): Steps {
  const way: { readonly before: SpreadsheetModel; readonly step: EditInstruction }[] = [];
  for (const step of steps) {
    const applied = applyBundle(model, { bundle: [step] });
    if (!applied.ok) return steps;
    way.push({ before: model, step });
    ({ model } = applied.payload);
    // A step that changes nothing may still meet what other users do. Most states differ where it has just written, and comparing all
    // of many would take seconds.
    const written = firstWritten(model, step);
    const start = way
      .slice(0, -1)
      .findIndex(({ before }) => isEqual(firstWritten(before, step), written) && isSame(before, model));
    if (start >= 0) way.splice(start);
  }
  return way.map(({ step }) => step);
}

/** What is in the first cell that a step writes. */
function firstWritten({ worksheet }: SpreadsheetModel, step: EditInstruction): unknown {
  if (step.t !== SheetOp.UpdateCells) return undefined;
  const [row, col] = rangeOf(step.path);
  return worksheet[step.path[0]]?.sheetData.cell(Math.max(row, 0), Math.max(col, 0));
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
