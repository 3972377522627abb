import {
  type AppliedBundle,
  applyBundle,
  cellsOf,
  type EditInstruction,
  type EditMark,
  executeInstruction,
  hasContent,
  type InstructionCommand,
  indexedListAt,
  isSheetChange,
  movesCells,
  removalOfNames,
  reverseMoves,
  SheetNames,
  SheetOp,
  type ShiftCells,
  type UpdateElement,
} from "@zorvy/instructions";
import { type CellShift, containsRange, limitRangeToGrid, rangeOf, reverseShift } from "@zorvy/ranges";
import { isEqual, unwrap } from "@zorvy/utils";
import { type SheetNode, type SpreadsheetModel, WorkbookDraft } from "@zorvy/workbook";
import { ALL_PARTS } from "./CellFormats.ts";
import { cellMovesIn, isCellMove, returningWith, reverseMove } from "./cellMoves.ts";
import { asLineMove, lineMovesIn, reverseCut } from "./cutCells.ts";
import { withHeaders } from "./filteredColumns.ts";
import { onlyFollows, withPlaceOf } from "./followedFields.ts";
import { isNaming, reverseNaming, withFormerNames } from "./formerName.ts";
import { asGivingBack, givesBack, saysMore } from "./givenBack.ts";
import { areHidden, hiddenBy, shownBy } from "./hiddenCells.ts";
import { hasInserted, insertedBy } from "./insertedCells.ts";
import { givesStyle } from "./lineFormats.ts";
import { changesIn, withChanged } from "./newerCells.ts";
import { withOtherNames } from "./newNames.ts";
import { withGrowth } from "./newRows.ts";
import { isMergePath } from "./overCells.ts";
import { isIndexStep } from "./overElements.ts";
import { isSorting, withOpenSides } from "./overSorting.ts";
import { shiftsFirst } from "./shiftsFirst.ts";

/** Instructions after which references elsewhere name other cells, or none. */
const MOVING: readonly EditInstruction["t"][] = [SheetOp.InsertCells, SheetOp.DeleteCells, SheetOp.DeleteWorksheet];

/** What another user's command has moved and written, and the names of the sheets that it was applied to. */
export interface Reason {
  readonly bundle: readonly EditInstruction[];
  readonly names: readonly string[];
  /** None of what was done before edits had one. */
  readonly mark?: EditMark;
  /** The command itself, for an edit that was made for the same workbook and comes behind it. Nothing if none would come of it. */
  readonly getMade?: () => MadeEdit | undefined;
}

/** A command with the workbooks before and after it. */
export interface MadeEdit extends AppliedBundle {
  readonly before: SpreadsheetModel;
}

/** A deletion of cells that a user has inserted and takes back. */
export type DeletionOfInserted = ShiftCells<typeof SheetOp.DeleteCells> & { readonly isOfInserted: true };

/** The reason to rebase for, of a command that has been applied to this workbook. */
export function reasonOf(model: SpreadsheetModel, { bundle }: InstructionCommand): Reason {
  const isCut = cutsCells(bundle);
  const rearrangesCells = isCut || bundle.some((step) => step.t === SheetOp.UpdateCells && step.movedRows);
  const hasFollowers = movesReferences(bundle);
  const isShifting = bundle.some(movesCells);
  const insertions: CellShift[] = [];
  const newItems = new Set<string>();
  const isInNewItem = ({ path }: UpdateElement) =>
    newItems.size > 0 && path.some((_, at) => newItems.has(path.slice(0, at + 1).join()));
  const addsCells = !rearrangesCells && !bundle.some(({ t }) => t === SheetOp.DeleteCells);
  // A table gets a blank row from a user who deletes all of its rows, also if other users have done so before.
  const wouldDelete = !!bundle[0]?.mark?.withheld?.some(({ steps }) =>
    steps.some(({ t }) => t === SheetOp.DeleteCells),
  );
  const inserted = addsCells && !wouldDelete ? insertedBy(bundle) : [];
  const changesOf = changesIn(model);
  const lineMoves = lineMovesIn(bundle);
  const cellMoves = lineMoves.size ? undefined : cellMovesIn(bundle);
  const movedLines = [...lineMoves.values()].flatMap(({ srcPath, dstPath }) => [srcPath, dstPath]);
  // Rows take their formats and sizes along, also those that other users are giving them.
  const isOfLineMove = (step: EditInstruction) =>
    step.t === SheetOp.UpdateRows
      ? movedLines.some((path) => containsRange(limitRangeToGrid(rangeOf(path)), limitRangeToGrid(rangeOf(step.path))))
      : step.t === SheetOp.UpdateCells && movedLines.some((path) => isEqual(path, step.path));
  // What reads cut cells may have come to others that another user moves at that moment.
  const landed: EditInstruction[] = [];
  const getMade = () => ({ before: model, ...unwrap(applyBundle(model, { bundle }), (error) => error) });
  const named = withFormerNames(model, spelledOut(model, bundle));
  const spelled = named.map((step) => withHeaders(step, () => getMade().model));
  const steps = spelled.flatMap((step): EditInstruction | EditInstruction[] => {
    const changed = step.sideEffect ? ALL_PARTS : changesOf(step);
    const lineMove = lineMoves.get(step);
    if (lineMove) return asLineMove(lineMove);
    const cellMove = cellMoves?.get(step);
    if (cellMove) return [...cellMove];
    if (isOfLineMove(step)) return [];
    if (isSorting(step))
      return withOpenSides({ ...step, rows: cellsOf(step.rows) }, model.worksheet[step.path[0]]?.sheetData);
    if (givesStyle(step)) return withChanged(step, changed);
    if (step.t === SheetOp.UpdateCells) return withChanged({ ...step, rows: cellsOf(step.rows) }, changed);
    if (step.t === SheetOp.InsertCells) {
      const { t, path, md, within } = step;
      const insertion = { t, path, md, ...(within && { within }) };
      insertions.push(insertion);
      return insertion;
    }
    if (step.t === SheetOp.DeleteCells) {
      // Redo of a deletion takes cells back, too, but these have something in them.
      const cells = step.rollback && model.worksheet[step.path[0]]?.sheetData;
      const isOfInserted = cells && !hasContent(cells, limitRangeToGrid(rangeOf(step.path)));
      const deleted = { t: step.t, path: step.path, md: step.md, ...(isOfInserted && { isOfInserted }) };
      // To take a move back is another one.
      const isMove = step.options?.rowsColumnsMoveData ?? step.options?.skipFormulasTransform;
      const inserted = insertions.at(-1);
      if (!isMove || !inserted) return deleted;
      // For formulas, moved rows or columns are cut into the room that was made for them.
      return [asLineMove({ srcPath: step.path, dstPath: inserted.path }), deleted];
    }
    if (step.t === SheetOp.InsertElement) newItems.add(step.path.join());
    if (step.t !== SheetOp.UpdateElement) return withOtherNames(step, model);
    // It has only followed its cells or sheets, as what the user brings back will.
    if (hasFollowers && !isInNewItem(step) && onlyFollows(step, isCut)) {
      if (cellMoves?.size) landed.push(asGivingBack(step));
      const bringsMore = !!bundle[0]?.mark?.takesBack && addsCells && saysMore(model, step, insertions);
      return bringsMore || hasInserted(model, step, inserted) ? asGivingBack(step) : [];
    }
    const isRemoval = (step.v ?? undefined) === undefined && isIndexStep(step.prop);
    if (isRemoval) return { t: SheetOp.DeleteElement, path: [...step.path, step.prop] };
    const grown = isShifting ? step : withGrowth(step, model);
    if (rearrangesCells) return withPlaceOf(grown, isCut ? "cells" : "row");
    return grown;
  });
  const mark = bundle[0]?.mark;
  return {
    bundle: shiftsFirst([...steps, ...landed, ...bundle.flatMap(hiddenBy)].filter(concernsOthers)).map(withoutId),
    names: SheetNames.of(model).names,
    ...(mark && { mark }),
    getMade,
  };
}

export function cutsCells(bundle: readonly EditInstruction[]): boolean {
  return bundle.some((step) => step.t === SheetOp.UpdateCells && !!(step.cutOptions ?? step.cutBack));
}

/** Whether an edit makes all follow that names cells or sheets. */
export function movesReferences(bundle: readonly EditInstruction[]): boolean {
  return cutsCells(bundle) || bundle.some((step) => MOVING.includes(step.t) || renamingOf(step));
}

/** Undo may bring back a step of another user's edit, and is none of that one. */
function withoutId(step: EditInstruction): EditInstruction {
  const { mark, ...rest } = step;
  return mark ? rest : step;
}

/** Says what changes of the sheets do without saying it: where a new one ends up, and which names go with a deleted one. */
function spelledOut(model: SpreadsheetModel, bundle: readonly EditInstruction[]): readonly EditInstruction[] {
  if (!bundle.some(isSheetChange)) return bundle;
  const draft = new WorkbookDraft(model);
  return bundle.flatMap((step): EditInstruction | EditInstruction[] => {
    const removal = step.t === SheetOp.DeleteWorksheet ? removalOfNames(draft.model, step.path[0]) : [];
    const count = draft.model.worksheet.length;
    executeInstruction(draft, step);
    return step.t === SheetOp.AddWorksheet ? { ...step, path: [Math.min(step.path[0], count)] } : [...removal, step];
  });
}

/** Strings and formats are found by what they are, merged ranges by their cells, and calculated values and filtered rows are nobody's work. */
export function concernsOthers(step: EditInstruction): boolean {
  if (step.t === SheetOp.UpdateRows) return !step.byFilter;
  if (step.t === SheetOp.UpdateCells) return !step.sideEffect;
  return (
    (step.t !== SheetOp.InsertElement && step.t !== SheetOp.DeleteElement) ||
    !(indexedListAt(step.path) || isMergePath(step.path))
  );
}

/** The sheet that an instruction gives a name, and that name. */
export function renamingOf(step: EditInstruction): { sheet: number; name: string } | undefined {
  if (step.t !== SheetOp.UpdateElement || step.path[0] !== "workbook" || step.path[1] !== "sheets") return undefined;
  const [, , , sheet, field] = [...step.path, step.prop];
  const name = field === "name" ? step.v : field === undefined && (step.v as SheetNode | undefined)?.name;
  return typeof name === "string" ? { sheet: Number(sheet), name } : undefined;
}

export function namesAfter(names: readonly string[], step: EditInstruction): readonly string[] {
  const at = Number(step.path[0]);
  if (step.t === SheetOp.AddWorksheet) return names.toSpliced(at, 0, step.name);
  if (step.t === SheetOp.DeleteWorksheet) return names.toSpliced(at, 1);
  if (step.t === SheetOp.MoveWorksheet) return names.toSpliced(at, 1).toSpliced(step.newId, 0, names[at]!);
  const renaming = renamingOf(step);
  // What takes back an edit that was made anew may already count sheets that other users add only later.
  return renaming && renaming.sheet < names.length ? names.with(renaming.sheet, renaming.name) : names;
}

/** To the steps behind it, an instruction that is never going to run is as if another user had reversed it. */
export function reasonToSkip(step: EditInstruction, names: readonly string[]): EditInstruction[] {
  // The merged range that it would have taken apart stays.
  const hidden = shownBy(step);
  if (!concernsOthers(step) || givesBack(step) || areHidden(step)) return [...hidden];
  return [...hidden, ...(isCellMove(step) ? returningWith(step) : []), reverseOf(step, names)];
}

function reverseOf(step: EditInstruction, names: readonly string[]): EditInstruction {
  switch (step.t) {
    case SheetOp.InsertElement:
      return { t: SheetOp.DeleteElement, path: step.path };
    case SheetOp.DeleteElement:
      return { t: SheetOp.InsertElement, path: step.path, content: step.content };
    case SheetOp.MoveElement:
      return { t: SheetOp.MoveElement, path: step.newPath, newPath: step.path };
    case SheetOp.InsertCells:
      return { ...reverseShift(step), isOfInserted: true } as DeletionOfInserted;
    case SheetOp.DeleteCells:
      return reverseShift(step);
    case SheetOp.UpdateCells:
      if (isCellMove(step)) return reverseMove(step);
      return step.movedRows ? { ...step, movedRows: reverseMoves(step.movedRows) } : reverseCut(step);
    case SheetOp.AddWorksheet:
      return { t: SheetOp.DeleteWorksheet, path: step.path };
    case SheetOp.DeleteWorksheet:
      return { t: SheetOp.AddWorksheet, path: step.path, name: names[step.path[0]]! };
    case SheetOp.MoveWorksheet:
      return { t: SheetOp.MoveWorksheet, path: [step.newId], newId: step.path[0] };
    default: {
      if (isNaming(step)) return reverseNaming(step);
      const sheet = renamingOf(step)?.sheet;
      if (sheet === undefined) return step;
      return { t: SheetOp.UpdateElement, path: ["workbook", "sheets", "sheet", sheet], prop: "name", v: names[sheet] };
    }
  }
}
