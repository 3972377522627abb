import { type FormulaReference, isSameName, mapFormulaReferences, type ReferenceMap } from "@zorvy/formulas";
import {
  type EditInstruction,
  FormulaMover,
  looseCellsOf,
  type Motion,
  mapContent,
  mapFields,
  motionOf,
  moveReference,
  returning,
  SheetNames,
  SheetOp,
  stay,
  type UpdateCells,
} from "@zorvy/instructions";
import {
  type CellShift,
  containsRange,
  fromA1Text,
  type RangeTransform,
  rangeOf,
  reverseShift,
  toA1Text,
  transformRangeForCut,
} from "@zorvy/ranges";
import { CellStore, type FormulaNode } from "@zorvy/workbook";
import { isCellMove } from "./cellMoves.ts";
import { isCutting, limitedMove, movesOf, sheetOverCut } from "./cutCells.ts";
import { isFormulaField, isSource } from "./followedFields.ts";
import { followNaming, isNaming } from "./formerName.ts";
import { isElementInstruction } from "./overElements.ts";
import { type DeletionOfInserted, renamingOf } from "./Reason.ts";

export interface Rewriter {
  /** For a formula that stands on the given sheet, or on none for -1. */
  readonly reference: (reference: FormulaReference, sheet: number, newSheet?: number) => FormulaReference | null;
  readonly cell: (formula: FormulaNode, sheet: number, row: number, col: number) => FormulaNode;
}

/** Does to the formulas that an instruction brings back what a later one would have done to them in the workbook. */
export function rebaseFormulas(
  target: EditInstruction,
  later: EditInstruction | undefined,
  names: readonly string[],
): EditInstruction {
  const isElement = target.t === SheetOp.InsertElement || target.t === SheetOp.UpdateElement;
  const bringsCells =
    target.t === SheetOp.UpdateCells || target.t === SheetOp.InsertCells || target.t === SheetOp.AddWorksheet;
  const cut = target.t === SheetOp.UpdateCells && (target.cutOptions ?? (isCutting(target) && target.taken.followed));
  const goesAlong = target.t === SheetOp.UpdateCells && !cut && !target.cutBack && !isCutting(target);
  const rewriter = later && (isElement || bringsCells) && rewriterFor(later, names, goesAlong);
  if (!rewriter) return target;
  // Cut formulas read as they did at their old place.
  const sheet = cut
    ? cut.srcPath[0]
    : bringsCells
      ? target.path[0]
      : target.path[0] === "worksheet"
        ? Number(target.path[1])
        : -1;
  const seenOn = isCutting(target) ? (target.taken.moves[0]?.srcPath[0] ?? sheet) : sheet;
  const followed = isElement && later?.t === SheetOp.UpdateCells && (later.cutOptions ?? later.cutBack);
  const newSheet = followed ? sheetOverCut(target, [limitedMove(followed)]) : sheet;
  const namesOnly = later.t === SheetOp.DeleteWorksheet || isElementInstruction(later);
  const map = (_: string, value: unknown, trail: string) => {
    if (value instanceof CellStore) return rewriteCells(value, trail.endsWith("taken.seen") ? seenOn : sheet, rewriter);
    if (isFormulaField(trail, value)) {
      // A name's relative rows and columns count from the cell that uses it, wherever cells go.
      const staysIn = trail.endsWith("definedName") && !namesOnly ? isRelative : () => false;
      return mapFormulaReferences(value, (old) => (staysIn(old) ? old : rewriter.reference(old, sheet, newSheet)));
    }
    return isSource(trail, value) ? rewriteSource(value, (old) => rewriter.reference(old, sheet)) : value;
  };
  return isElement ? mapContent(target, map) : mapFields(target, map);
}

function rewriteCells(cells: CellStore, sheet: number, { cell }: Rewriter): CellStore {
  const loose = looseCellsOf(cells);
  loose.walkFormulas((row, col, old) => {
    const formula = cell(old, sheet, row, col);
    if (formula !== old) loose.setFormula(row, col, formula);
  });
  return loose;
}

/** Where its cells are gone, it goes on naming them. */
function rewriteSource<Source extends { sheet?: string; ref?: string }>(source: Source, map: ReferenceMap): Source {
  const path = fromA1Text(source.ref ?? "");
  const next = path && map({ kind: "range", reference: source.sheet, path, absMap: ["$", "$", "$", "$"] });
  if (next?.kind !== "range" || (next.path === path && next.reference === source.sheet)) return source;
  return { ...source, ref: toA1Text(next.path), ...(source.sheet !== undefined && { sheet: next.reference }) };
}

/** A formula that `goesAlong` with its cut cell, maybe to another sheet, still reads from the sheet that it was written on. */
export function rewriterFor(step: EditInstruction, names: readonly string[], goesAlong: boolean): Rewriter | undefined {
  if (step.t === SheetOp.DeleteWorksheet) return renamer(names[step.path[0]]!, undefined);
  const renaming = renamingOf(step);
  if (renaming) return renamer(names[renaming.sheet]!, renaming.name);
  if (isNaming(step)) return inPlace(followNaming(step));
  const cut = step.t === SheetOp.UpdateCells && (step.cutOptions ?? step.cutBack);
  if (!cut && step.t !== SheetOp.InsertCells && step.t !== SheetOp.DeleteCells) return undefined;
  const sheets = new SheetNames(names);
  const motion: Motion = cut
    ? {
        references: step.cutOptions
          ? (path) => transformRangeForCut(path, cut)
          : returning(isCellMove(step) ? step.moves : [cut]),
        cells: goesAlong ? toSheetOf(step) : stay,
        sparesOwn: !!step.cutOptions,
      }
    : "isOfInserted" in step
      ? withoutInserted(step as DeletionOfInserted)
      : motionOf(step as CellShift);
  const mover = new FormulaMover(sheets, motion);
  return {
    reference: (old, sheet, newSheet) => moveReference(old, sheet, sheets, motion.references, newSheet),
    cell: (...place) => mover.move(...place),
  };
}

/** A range that has stayed as it is when cells were inserted does so too when these are gone again. */
function withoutInserted(deletion: DeletionOfInserted): Motion {
  const [back, forth] = [motionOf(deletion), motionOf(reverseShift(deletion))];
  return { ...back, references: (path) => (forth.references(path) === path ? path : back.references(path)) };
}

/** Only the sheet on which a cell is behind a cut. Its row and column follow when the cell itself does. */
function toSheetOf(step: UpdateCells): RangeTransform {
  const moves = isCellMove(step) ? step.moves : movesOf(step);
  return (path) => {
    const move = moves.find(({ srcPath }) => srcPath[0] === path[0] && containsRange(rangeOf(srcPath), rangeOf(path)));
    return move ? [move.dstPath[0], ...rangeOf(path)] : path;
  };
}

/** Without a new name, the sheet is gone. */
function renamer(old: string, name: string | undefined): Rewriter {
  const rename = (sheet: string | undefined) => (sheet !== undefined && isSameName(sheet, old) ? name : sheet);
  const map = (found: FormulaReference) => {
    const [reference, reference2] = [rename(found.reference), rename(found.reference2)];
    if (found.workbook !== undefined || (reference === found.reference && reference2 === found.reference2))
      return found;
    return name === undefined ? null : { ...found, reference, reference2 };
  };
  return inPlace(map);
}

/** What does the same to references wherever they stand. */
function inPlace(map: ReferenceMap): Rewriter {
  return {
    reference: map,
    cell(formula) {
      const text = mapFormulaReferences(formula.v_, map);
      return text === formula.v_ ? formula : { ...formula, v_: text };
    },
  };
}

function isRelative(reference: FormulaReference): boolean {
  return reference.kind === "range" && reference.path.some((line, at) => line >= 0 && !reference.absMap[at]);
}
