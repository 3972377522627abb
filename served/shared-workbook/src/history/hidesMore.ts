import {
  cellsAfterStep,
  cellsOf,
  type EditInstruction,
  hasContent,
  type Merge,
  mergeIndexOf,
  movesCells,
  SheetOp,
} from "@zorvy/instructions";
import { type Range, type RangePath, rangeOf, WHOLE_SHEET } from "@zorvy/ranges";
import type { SpreadsheetModel, WorkbookDraft, WorksheetNode } from "@zorvy/workbook";
import { belowFirst, hiddenBy } from "../rebasing/hiddenCells.ts";
import { isMergesOnly } from "../rebasing/overCells.ts";
import { writesCells } from "./Covers.ts";
import { sheetsBehind } from "./joinNotes.ts";

/**
 * Whether steps have brought something below merged ranges, where it would count in formulas though nobody can see it. What a file has hidden
 * there stays, and what was hidden in the `former` workbook.
 */
export function hidesMore(
  before: SpreadsheetModel,
  draft: WorkbookDraft,
  steps: readonly EditInstruction[],
  former: SpreadsheetModel | undefined,
): boolean {
  const written = steps.reduce(writtenAfter, []);
  return [...sheetsBehind(before, draft)].some(([at, now, old]) => {
    if (!now.mergeCells.mergeCell.length || (now.sheetData === old?.sheetData && now.mergeCells === old.mergeCells))
      return false;
    const areas = written.flatMap((path) => (path[0] === at ? [rangeOf(path)] : []));
    const hiding = areas.length ? hidingIn(now, areas) : [];
    if (!hiding.length) return false;
    const follow = ({ range }: Merge) => {
      const path: RangePath = [before.worksheet.indexOf(old), ...range];
      return `${steps.reduce((place: RangePath | null, step) => place && cellsAfterStep(place, step), path)}`;
    };
    const known = new Set((old ? hidingIn(old) : []).map(follow));
    for (const { range } of former?.worksheet[at] ? hidingIn(former.worksheet[at]) : []) known.add(`${[at, ...range]}`);
    return hiding.some(({ range }) => !known.has(`${[at, ...range]}`));
  });
}

/** The merged ranges of a sheet that hide anything, of those that meet the given cells. */
function hidingIn(sheet: WorksheetNode, areas: readonly Range[] = [WHOLE_SHEET]): readonly Merge[] {
  const merges = new Set(areas.flatMap((area) => mergeIndexOf(sheet).search(area)));
  return [...merges].filter(({ range }) => belowFirst(range).some((hidden) => hasContent(sheet.sheetData, hidden)));
}

/** Where steps have put anything into cells, or hidden some, behind the next one. What this moves stays below its merged range. */
function writtenAfter(written: readonly RangePath[], step: EditInstruction): readonly RangePath[] {
  const moved = movesCells(step)
    ? written.map((path) => cellsAfterStep(path, step)).filter((path) => path !== null)
    : written;
  return [...moved, ...writtenBy(step)];
}

function writtenBy(step: EditInstruction): readonly RangePath[] {
  if (step.t === SheetOp.InsertCells) return step.rows ? [step.path] : [];
  if (step.t !== SheetOp.UpdateCells) return [];
  if (isMergesOnly(step)) return hiddenBy(step).map(({ path }) => path);
  const areEmptied = writesCells(step) && !hasContent(cellsOf(step.rows), rangeOf(step.path));
  return step.sideEffect || areEmptied ? [] : [step.path];
}
