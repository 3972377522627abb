/*
 * Rewrites references inside formulas so that they still point at the same cells after a rename, a
 * cut or a shift of cells. A step is first turned into a rewriter, or into nothing if it is none
 * of these. The rewriter then maps either one formula text or the cell stores and formula fields
 * found in an instruction. Sheet indexes and names are read as they were before the step, so a
 * caller that walks through several steps has to advance both after each one.
 */
import { isSameName, mapFormulaReferences, type ReferenceMap } from "@zorvy/formulas";
import {
  type CellMotion,
  cellMotionOf,
  type EditInstruction,
  expandSharedFormulas,
  FormulaMover,
  isSheetChange,
  keepRange,
  mapContent,
  mapFields,
  moveReference,
  SheetNames,
  SheetOp,
  sheetIndexAfter,
} from "@zorvy/instructions";
import { transformRangeForCut } from "@zorvy/ranges";
import { CellStore, type FormulaNode } from "@zorvy/workbook";
import { type RemoteChanges, renamingOf, sheetNamesAfter } from "./RemoteChanges.ts";
import { isElementInstruction } from "./rebaseOnListChange.ts";

/** Trails of `mapFields` with formulas outside of cells. */
const FORMULAS =
  /(^|\.)(definedName|f|formula\w*|\w+Formula|location|textlink|fmla\w+|linkedCell|listFillRange|(cfvo|conditionalFormattingValueObject)\.val)$/i;

/** Adjusts a formula on a sheet to the changes of other users. */
export function rebaseFormula(formula: string, sheet: number, { steps, names }: RemoteChanges): string {
  // Each step counts sheets as they stood just before it, so the index and the names move on only
  // after the formula is mapped. If sheet 0 is deleted, a formula on sheet 2 is on sheet 1 for the
  // steps that follow.
  for (const step of steps) {
    const rewriter = rewriterFor(step, names);
    if (rewriter) formula = mapFormulaReferences(formula, rewriter.reference(sheet));
    // A deleted sheet has no next index. The old one is kept so that the remaining steps still
    // have a number to work with.
    if (isSheetChange(step)) sheet = sheetIndexAfter(sheet, step) ?? sheet;
    names = sheetNamesAfter(names, step);
  }
  return formula;
}

interface Rewriter {
  readonly reference: (sheet: number) => ReferenceMap;
  readonly cell: (formula: FormulaNode, sheet: number, row: number, col: number) => FormulaNode;
}

/**
 * Adjusts the formulas in an instruction after `reason`, so that they refer to the same cells. `names` are the sheet
 * names before `reason`.
 */
export function rebaseFormulasIn(
  target: EditInstruction,
  reason: EditInstruction,
  names: readonly string[],
): EditInstruction {
  const brings = "rows" in target || "rollbackData" in target || "content" in target || "v" in target;
  const rewriter = brings ? rewriterFor(reason, names) : undefined;
  if (!rewriter) return target;
  const isElement = isElementInstruction(target);
  // Cell instructions start their path with the sheet index, elements of a worksheet have it
  // second. Other elements stand on no sheet, hence -1.
  const sheet = !isElement ? target.path[0] : target.path[0] === "worksheet" ? Number(target.path[1]) : -1;
  const map = (_: string, value: unknown, trail: string) => {
    if (value instanceof CellStore) return rewriteCells(value, sheet, rewriter);
    const isFormula = typeof value === "string" && FORMULAS.test(trail);
    return isFormula ? mapFormulaReferences(value, rewriter.reference(sheet)) : value;
  };
  return isElement ? mapContent(target, map) : mapFields(target, map);
}

function rewriteCells(cells: CellStore, sheet: number, { cell }: Rewriter): CellStore {
  const loose = expandSharedFormulas(cells);
  let isChanged = false;
  loose.walkFormulas((row, col, old) => {
    const formula = cell(old, sheet, row, col);
    // Compared by identity, so a rewriter has to hand back the same node when nothing in it
    // changes. Otherwise the store would count as changed.
    if (formula === old) return;
    loose.setFormula(row, col, formula);
    isChanged = true;
  });
  return isChanged ? loose : cells;
}

function rewriterFor(step: EditInstruction, names: readonly string[]): Rewriter | undefined {
  const renaming = renamingOf(step);
  if (renaming) return renamer(names[renaming.sheet]!, renaming.name);
  const cut = step.t === SheetOp.UpdateCells && (step.cutOptions ?? step.cutBack);
  if (!cut && step.t !== SheetOp.InsertCells && step.t !== SheetOp.DeleteCells) return undefined;
  const sheets = new SheetNames(names);
  const motion: CellMotion = cut
    ? { references: (path) => transformRangeForCut(path, cut), cells: keepRange }
    : cellMotionOf(step as never);
  const mover = new FormulaMover(sheets, motion);
  return {
    reference: (sheet) => (old) => moveReference(old, sheet, sheets, motion.references),
    cell: (...place) => mover.move(...place),
  };
}

function renamer(old: string, name: string): Rewriter {
  const rename = (sheet: string | undefined) => (sheet !== undefined && isSameName(sheet, old) ? name : sheet);
  // References into another workbook stay, since a sheet of the same name there is a different
  // one.
  const map: ReferenceMap = (found) => {
    const [reference, reference2] = [rename(found.reference), rename(found.reference2)];
    const stays = found.workbook !== undefined || (reference === found.reference && reference2 === found.reference2);
    return stays ? found : { ...found, reference, reference2 };
  };
  return {
    reference: () => map,
    cell(formula) {
      const text = mapFormulaReferences(formula.v_, map);
      return text === formula.v_ ? formula : { ...formula, v_: text };
    },
  };
}
