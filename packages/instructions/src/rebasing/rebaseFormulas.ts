/*
 * Rewrites the references in formulas that a step carries, so that they fit the workbook behind a
 * later step. rewriteFor picks one rewriting for that later step, either by sheet name or by the
 * motion of cells, and rebaseFormulas applies it to the formulas in the target's cell stores.
 */
import { type FormulaReference, isSameName, mapFormulaReferences } from "@zorvy/formulas";
import { type CellShift, transformRangeForCut } from "@zorvy/ranges";
import { CellStore, type FormulaNode } from "@zorvy/workbook";
import type { EditInstruction } from "../EditInstruction.ts";
import { FormulaMover, stay } from "../formulas/FormulaMover.ts";
import { motionOf } from "../formulas/followShift.ts";
import { SheetNames } from "../formulas/moveReferences.ts";
import { looseCellsOf } from "../formulas/sharedFormulas.ts";
import { mapFields } from "../mapFields.ts";
import { renamingOf } from "./Reason.ts";

type Rewrite = (formula: FormulaNode, sheet: number, row: number, col: number) => FormulaNode;

/** Does to the formulas that an instruction brings back what a later one would have done to them in the workbook. */
export function rebaseFormulas(
  target: EditInstruction,
  later: EditInstruction | undefined,
  names: readonly string[],
): EditInstruction {
  const rewrite = later && (target.t === "uc" || target.t === "ac" || target.t === "aw") && rewriteFor(later, names);
  if (!rewrite) return target;
  return mapFields(target, (_, value) => {
    if (!(value instanceof CellStore)) return value;
    const cells = looseCellsOf(value);
    cells.walkFormulas((row, col, old) => {
      const formula = rewrite(old, target.path[0], row, col);
      if (formula !== old) cells.setFormula(row, col, formula);
    });
    return cells;
  });
}

/**
 * `names` must list the sheets as they stand just before the step, since the old name is looked up
 * there by index. Cells written without a cut move no references and need no rewriting.
 */
function rewriteFor(step: EditInstruction, names: readonly string[]): Rewrite | undefined {
  if (step.t === "dw") return renamer(names[step.path[0]]!, undefined);
  const renaming = renamingOf(step);
  if (renaming) return renamer(names[renaming.sheet]!, renaming.name);
  const cut = step.t === "uc" && step.cutOptions;
  if (!cut && step.t !== "ac" && step.t !== "dc") return undefined;
  // For a cut, the references follow the cut cells, but the formula's own cell stays where it is.
  const mover = new FormulaMover(
    new SheetNames(names),
    cut ? { references: (path) => transformRangeForCut(path, cut), cells: stay } : motionOf(step as CellShift),
  );
  return (...place) => mover.move(...place);
}

/** Without a new name, the sheet is gone. */
function renamer(old: string, name: string | undefined): Rewrite {
  const rename = (sheet: string | undefined) => (sheet !== undefined && isSameName(sheet, old) ? name : sheet);
  const map = (found: FormulaReference) => {
    const [reference, reference2] = [rename(found.reference), rename(found.reference2)];
    // A sheet of another workbook can have the same name, so references with a workbook are left
    // alone.
    if (found.workbook !== undefined || (reference === found.reference && reference2 === found.reference2))
      return found;
    // One end on the lost sheet is enough to give up the whole reference.
    return name === undefined ? null : { ...found, reference, reference2 };
  };
  return (formula) => {
    const text = mapFormulaReferences(formula.v_, map);
    // Answers the same object if the text is unchanged, since the caller compares identity to
    // decide whether to set the formula.
    return text === formula.v_ ? formula : { ...formula, v_: text };
  };
}
