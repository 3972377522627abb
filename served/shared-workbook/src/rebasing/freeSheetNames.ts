import {
  type AddWorksheet,
  type EditInstruction,
  isSheetChange,
  isTaken,
  nameOfCopy,
  SheetOp,
  sheetIndexAfter,
  type UpdateElement,
} from "@zorvy/instructions";
import { nextFreeNumberedName } from "@zorvy/utils";
import { namesAfter, renamingOf } from "./Reason.ts";
import { rebaseFormulas } from "./rebaseFormulas.ts";

type Bundle = readonly EditInstruction[];
type Names = readonly string[];

/** Lets the sheets that a bundle adds, or brings back, have free names where other users have taken theirs. Its formulas follow. */
export function withFreeSheetNames(bundle: Bundle, names: Names): Bundle {
  let renamed: readonly { readonly sheet: number; readonly old: string; readonly name: string }[] = [];
  return bundle.map((own) => {
    let step = renamed.reduce(
      (next, { sheet, old, name }) =>
        rebaseFormulas(next, renaming(sheet, name), namesAfter(names, renaming(sheet, old))),
      own,
    );
    renamed = renamed.flatMap((other) => {
      const sheet = isSheetChange(step) ? sheetIndexAfter(other.sheet, step) : other.sheet;
      return sheet === undefined || renamingOf(step)?.sheet === sheet ? [] : { ...other, sheet };
    });
    if (step.t === SheetOp.AddWorksheet && isTaken(step.name, names)) {
      const [sheet, old, name] = [step.path[0], step.name, freeNameFor(step, names)];
      renamed = [...renamed, { sheet, old, name }];
      step = { ...(rebaseFormulas(step, renaming(sheet, name), names.toSpliced(sheet, 0, old)) as AddWorksheet), name };
    }
    names = namesAfter(names, step);
    return step;
  });
}

/** What gives sheets new names, without changing anything else in their list. */
export function renamingsBetween(old: Names, names: Names): Bundle {
  return names.flatMap((name, sheet) => (name === old[sheet] ? [] : renaming(sheet, name)));
}

function renaming(sheet: number, v: string): UpdateElement {
  return { t: SheetOp.UpdateElement, path: ["workbook", "sheets", "sheet", sheet], prop: "name", v, sideEffect: true };
}

/** A new sheet is counted like all others. One with cells is named like a copy. */
function freeNameFor({ name, copyIndex, rollbackData }: AddWorksheet, names: Names): string {
  const prefix = name.replace(/\d+$/, "");
  const isNew = copyIndex === undefined && !rollbackData?.entry && !rollbackData?.content && prefix !== name;
  return isNew ? nextFreeNumberedName(prefix, names) : nameOfCopy(name, names);
}
