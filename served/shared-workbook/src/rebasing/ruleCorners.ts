import { shiftRuleFormula } from "@zorvy/formulas";
import { type EditInstruction, isWithin, mapContent, type UpdateElement } from "@zorvy/instructions";
import { boundingRange } from "@zorvy/ranges";
import { isFormulaField, rangesIn } from "./followedFields.ts";
import { isElementInstruction, placeOf } from "./overElements.ts";

type Cell = readonly [row: number, col: number];

/** Says where a conditional format or a validation lies, which has begun in another cell. */
type Begun = UpdateElement & { readonly beganAt: Cell };

/** Says that a rule, or whatever else it is, lies there. */
export function lyingOn(step: UpdateElement, value: unknown): UpdateElement {
  const [old, next] = [cornerOf(step.v), cornerOf(value)];
  const isMoved = old && next && (old[0] !== next[0] || old[1] !== next[1]);
  return { ...step, v: value, ...(isMoved && { beganAt: old }) };
}

/** The formulas of a rule are written as they read from its first cell. */
export function readFromCorners(steps: readonly EditInstruction[]): readonly EditInstruction[] {
  const begun = steps.filter((step): step is Begun => "beganAt" in step);
  if (!begun.length) return steps;
  return steps.map((step) => {
    if ("beganAt" in step) {
      const { beganAt: _, ...plain } = step as Begun;
      return plain;
    }
    const rule = isElementInstruction(step) && begun.find((other) => isWithin(placeOf(step), ruleOf(other)));
    if (!rule) return step;
    const corner = cornerOf(rule.v)!;
    return mapContent(step, (_, value, trail) =>
      isFormulaField(trail, value) ? shiftRuleFormula(value, rule.beganAt, corner) : value,
    );
  });
}

function ruleOf(step: Begun) {
  const place = placeOf(step);
  return place.slice(0, place.indexOf("sqref"));
}

function cornerOf(sqref: unknown): Cell | undefined {
  const range = boundingRange(rangesIn("sqref", sqref));
  return range && [range[0], range[1]];
}
