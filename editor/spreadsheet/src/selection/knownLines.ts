import { type EditInstruction, movesCells, SheetOp } from "@zorvy/instructions";
import { MAX_COLUMNS, MAX_ROWS, type RangePath } from "@zorvy/ranges";
import { hiddenRuns } from "@zorvy/sheet-operations";
import { isEqual } from "@zorvy/utils";
import type { WorksheetNode } from "@zorvy/workbook";
import type { CommittedChange } from "../editing/CommandManager.ts";
import { cellsAfterSteps, stepsOf } from "../editing/cellsAfter.ts";
import type { KnownLines, SheetSelection } from "../grid/fileView.ts";

/** On either side of the user. */
const MOST_LINES = 200;

/** Stands for a line that others have deleted. */
const GONE = -1;

/** Whether another line may be the next one after a step. Whoever cuts cells leaves their lines there. */
export function changesLines(step: EditInstruction): boolean {
  if (step.t === SheetOp.UpdateCells) return !!step.movedRows;
  if (step.t === SheetOp.UpdateRows || step.t === SheetOp.UpdateColumns)
    return step.props.some(([name]) => name === "hidden");
  return movesCells(step);
}

/**
 * Whoever enters one thing after the other doesn't look where that is, and means the same rows and columns as before wherever others
 * insert, delete, hide or sort some. Nothing if these still follow each other.
 */
export function knownLinesAfter(
  { activeCell, knownLines }: SheetSelection,
  sheet: number,
  change: CommittedChange,
  now: WorksheetNode,
): KnownLines | undefined {
  // What a filter hides isn't said among what others have done.
  if (!change.cmd.bundle.some(changesLines)) return knownLines;
  const steps = stepsOf(change).filter(changesLines);
  const [row, column] = activeCell;
  const lineAfter = (axis: 0 | 1, line: number): number => {
    const path: RangePath = axis ? [sheet, row, line, row, line] : [sheet, line, column, line, column];
    return cellsAfterSteps(path, steps)?.[1 + axis] ?? GONE;
  };
  const linesAlong = (axis: 0 | 1): readonly number[] => {
    const own = activeCell[axis];
    const before = change.before.worksheet[sheet]!;
    const known = knownLines?.[axis] ?? shownLines(before, axis, own - MOST_LINES, own + MOST_LINES);
    const lines = known.map((line) => (line === GONE ? GONE : lineAfter(axis, line)));
    return change.reasons.some(({ mark }) => mark?.takesBack) ? withReturned(lines) : lines;
  };
  const lines = [linesAlong(0), linesAlong(1)] as const;
  const isPlain = (axis: 0 | 1) =>
    isEqual(lines[axis], shownLines(now, axis, lines[axis][0] ?? 0, lines[axis].at(-1) ?? GONE));
  return isPlain(0) && isPlain(1) ? undefined : lines;
}

/** Whoever takes back a deletion fills the gap again. */
function withReturned(lines: readonly number[]): readonly number[] {
  return lines.map((line, at) => {
    if (line !== GONE) return line;
    const before = lines.findLastIndex((other, index) => index < at && other !== GONE);
    const behind = lines.findIndex((other, index) => index > at && other !== GONE);
    const isFilled = lines[behind]! - lines[before]! === behind - before;
    return isFilled ? lines[before]! + at - before : GONE;
  });
}

/** The line that somebody knows behind another one or, with a step of -1, before it: a negative one if it is gone. */
export function knownBeside(
  lines: KnownLines | undefined,
  axis: 0 | 1,
  line: number,
  step: 1 | -1,
): number | undefined {
  const at = lines?.[axis].indexOf(line) ?? -1;
  return at < 0 ? undefined : lines?.[axis][at + step];
}

function shownLines(worksheet: WorksheetNode, axis: 0 | 1, from: number, to: number): readonly number[] {
  const hidden = hiddenRuns(worksheet, axis ? "columns" : "rows");
  const lines: number[] = [];
  for (let line = Math.max(from, 0); line <= Math.min(to, (axis ? MAX_COLUMNS : MAX_ROWS) - 1); line++)
    if (!hidden.some(([first, last]) => line >= first && line <= last)) lines.push(line);
  return lines;
}
