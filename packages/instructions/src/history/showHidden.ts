import {
  fromSqref,
  intersectRanges,
  limitRangeToGrid,
  type Range,
  type RangePath,
  rangeOf,
  WHOLE_SHEET,
} from "@zorvy/ranges";
import type { SpreadsheetModel, WorkbookDraft, WorksheetNode } from "@zorvy/workbook";
import { cellsAfterStep, movesCells } from "../instruction/cellsAfterStep.ts";
import type { EditInstruction } from "../instruction/EditInstruction.ts";
import { SheetOp } from "../instruction/SheetOp.ts";
import { belowFirst, hiddenBy } from "../rebasing/hiddenCells.ts";
import { hasContent } from "../rebasing/overCells.ts";
import { sheetsBehind } from "./joinNotes.ts";

/**
 * Takes apart merged ranges below which the edits of several users have brought something, since it would count in formulas where nobody can
 * see it. What a file has hidden there stays.
 */
export function* showHidden(
  [before, former]: readonly SpreadsheetModel[],
  draft: WorkbookDraft,
  steps: readonly EditInstruction[],
  onHidden?: () => void,
): Generator<EditInstruction> {
  const written = steps.some(movesCells) ? undefined : steps.flatMap(writtenBy);
  for (const [at, now, old] of sheetsBehind(before!, draft)) {
    if (!now.mergeCells.mergeCell.length || (now.sheetData === old?.sheetData && now.mergeCells === old.mergeCells))
      continue;
    const hiding = hidingIn(
      now,
      written?.filter(([sheet]) => sheet === at),
    );
    if (!hiding.length) continue;
    const follow = ({ range }: Hiding) => {
      const path: RangePath = [before!.worksheet.indexOf(old), ...range];
      return `${steps.reduce((place: RangePath | null, step) => place && cellsAfterStep(place, step), path)}`;
    };
    const known = new Set((old ? hidingIn(old) : []).map(follow));
    for (const { range } of former?.worksheet[at] ? hidingIn(former.worksheet[at]) : []) known.add(`${[at, ...range]}`);
    const mergedCellsToDelete = hiding.flatMap(({ ref, range }) => (known.has(`${[at, ...range]}`) ? [] : { ref }));
    if (!mergedCellsToDelete.length) continue;
    onHidden?.();
    yield { t: SheetOp.UpdateCells, path: [at, ...WHOLE_SHEET], rows: [], sparse: true, mergedCellsToDelete };
  }
}

interface Hiding {
  readonly ref: string;
  readonly range: Range;
}

/** The merged ranges of a sheet that hide anything, of those that meet the given cells. */
function hidingIn({ mergeCells, sheetData }: WorksheetNode, cells?: readonly RangePath[]): Hiding[] {
  return mergeCells.mergeCell.flatMap(({ ref }) =>
    fromSqref(ref).flatMap((range) => {
      const isMet = !cells || cells.some((path) => intersectRanges(limitRangeToGrid(rangeOf(path)), range));
      return isMet && belowFirst(range).some((hidden) => hasContent(sheetData, hidden)) ? { ref: ref!, range } : [];
    }),
  );
}

/** Where a step puts anything into cells, or hides some. */
function writtenBy(step: EditInstruction): readonly RangePath[] {
  const hidden = hiddenBy(step).map(({ path }) => path);
  return step.t === SheetOp.UpdateCells && !step.sideEffect && !hidden.length ? [step.path] : hidden;
}
