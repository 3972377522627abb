import { isSameName } from "@zorvy/formulas";
import { type EditInstruction, SheetOp } from "@zorvy/instructions";
import { nextFreeNumberedName } from "@zorvy/utils";
import type { Naming } from "./formerName.ts";
import { isNewName } from "./newNames.ts";
import type { Reason } from "./Reason.ts";
import { rebaseFormulas } from "./rebaseFormulas.ts";

type Bundle = readonly EditInstruction[];

/**
 * Lets new defined names be called otherwise where another user has just given theirs to something else. Also returns what lets the formulas
 * follow that which the own user goes on to write.
 */
export function withFreeDefinedNames(own: Bundle, { bundle, names }: Reason): readonly [own: Bundle, namings: Bundle] {
  const theirs = bundle.filter(isNewName);
  const namings: Naming[] = [];
  if (!theirs.length) return [own, namings];
  const named = own.map((step) => {
    if (!isNewName(step)) return step;
    const { content, others, path } = step;
    const { name = "", localSheetId, v_ } = content;
    const isTaken = theirs.some(
      (other) =>
        isSameName(other.content.name, name) && other.content.localSheetId === localSheetId && other.content.v_ !== v_,
    );
    if (!isTaken) return step;
    const all = [...others, ...theirs.flatMap((other) => [...other.others, other.content.name])];
    // Without the line, some would read as a cell.
    const free = nextFreeNumberedName(`${name}_`, [...all, `${name}_1`]);
    namings.push({ t: SheetOp.UpdateElement, path, prop: "name", v: free, former: name, sideEffect: true });
    return { ...step, content: { ...content, name: free } };
  });
  const follow = (step: EditInstruction) => namings.reduce((next, naming) => rebaseFormulas(next, naming, names), step);
  return [namings.length ? named.map(follow) : own, namings];
}
