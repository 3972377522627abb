import { isEqual } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import { applyBundle } from "../execution/applyBundle.ts";
import type { EditInstruction } from "../instruction/EditInstruction.ts";

type Steps = readonly EditInstruction[];

/** The same way through a workbook without the steps that the next ones take back. A way that goes over others would grow with each of them. */
export function withoutDetours(model: SpreadsheetModel, steps: Steps): Steps {
  const way: { readonly step: EditInstruction; readonly back: Steps }[] = [];
  for (const step of steps) {
    const applied = applyBundle(model, { bundle: [step] });
    if (!applied.ok) return steps;
    ({ model } = applied.payload);
    way.push({ step, back: applied.payload.rollback.bundle });
    const start = way.findLastIndex(({ back }, at) => back.length === way.length - at - 1);
    if (start >= 0 && way[start]!.back.every((other, at) => isSame(other, way[start + 1 + at]!.step)))
      way.splice(start);
  }
  return way.map(({ step }) => step);
}

function isSame(one: EditInstruction, other: EditInstruction): boolean {
  // Most differ in their place, and what they write can be long.
  return one.t === other.t && isEqual(one.path, other.path) && textOf(one) === textOf(other);
}

/** What marks a step doesn't change what that does. */
function textOf(step: EditInstruction): string {
  return JSON.stringify({ ...step, mark: undefined, rollback: undefined });
}
