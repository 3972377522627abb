/*
 * Times edits of a large workbook, such as typing, formatting, merging and clearing, and gives
 * each a limit. In nearly every entry, prepare builds the input and run commits a single operation
 * on it, so that building the workbook stays out of the measured step. The last but one entry
 * returns megabytes instead.
 */
import { applyBundle } from "@zorvy/instructions";
import { type CellPath, type RangePath, WHOLE_SHEET } from "@zorvy/ranges";
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import { applyBorders } from "../borders/applyBorders.ts";
import { writeCalculatedCells } from "../calculated/writeCalculatedCells.ts";
import { clearAll, clearContents } from "../clearing/clearCells.ts";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { setFont } from "../formats/setFont.ts";
import { mergeSelections } from "../merges/mergeSelections.ts";
import { buildLargeWorkbook, commit, LARGE_ROWS, largeWorkbook } from "../testing/largeWorkbook.ts";
import { setCellValues, setCellValueWithType } from "./setCellValues.ts";

const SHEET: RangePath = [0, ...WHOLE_SHEET];
const thin = { style: "thin" };
/**
 * Shared by the benchmarks that write texts and counted up on each use, so no two of their writes
 * use the same text.
 */
let texts = 0;

function timed(name: string, limit: number, operate: (context: InstructionContext) => unknown): Benchmark {
  return { name: `values: ${name}`, limit, prepare: largeWorkbook, run: (model) => commit(model, operate) };
}

const typeText = (context: InstructionContext) => setCellValueWithType(context, [0, 25_000, 2], `New ${texts++}`);

/** Measures an operation that gets a value for each cell of the last two columns. */
function timedOnMany(
  name: string,
  limit: number,
  write: (context: InstructionContext, cells: { path: CellPath; value: string }[]) => unknown,
  valueAt: (at: number) => string,
): Benchmark {
  // Two entries share a row: positions 0 and 1 give row 0, columns 18 and 19, and position 5 gives
  // row 2, column 19.
  const toCell = (_: unknown, at: number) => ({ path: [0, at >> 1, 18 + (at % 2)], value: valueAt(at) });
  return {
    name: `values: ${name}`,
    limit,
    prepare: async () => ({ model: await largeWorkbook(), cells: Array.from({ length: 2 * LARGE_ROWS }, toCell) }),
    run: ({ model, cells }) => commit(model, (context) => write(context, cells)),
  };
}

/**
 * Measures the memory that undoing needs. The undo history keeps the old cells of the sheet, so they are only counted
 * correctly if nothing else refers to the workbook.
 */
async function megabytesForUndo(): Promise<number> {
  // The contents of array buffers lie outside the JavaScript heap, so they are added. Without
  // exposed garbage collection the calls do nothing, and garbage is counted too.
  const used = () => {
    for (const _ of [1, 2]) globalThis.gc?.();
    return process.memoryUsage().heapUsed + process.memoryUsage().arrayBuffers;
  };
  const before = used();
  // The workbook gets no variable of its own, because that would keep it in memory.
  const cleared = commit(await buildLargeWorkbook(), (context) => clearContents(context, [SHEET]));
  // Reading the rollback after measuring keeps it reachable until then. An empty rollback gives
  // NaN rather than a number that looks good.
  return (used() - before) / 1e6 + (cleared.rollback.bundle.length ? 0 : Number.NaN);
}

export default [
  timed("type a new text", 2, typeText),
  {
    name: "values: undo a new text",
    limit: 2,
    // The text is typed here, so that only the rollback is timed.
    prepare: async () => commit(await largeWorkbook(), typeText),
    run: ({ model, rollback }) => applyBundle(model, rollback),
  },
  timed("type a formula", 2, (context) => setCellValueWithType(context, [0, 7, 22], { formula: "=SUM(F1:F9)" })),
  timedOnMany("100,000 new texts in one bundle", 1000, setCellValues, () => `New ${texts++}`),
  timed("bold on a column", 100, (context) => setFont(context, [[0, -1, 2, -1, 2]], { b: true })),
  timed("bold on the sheet", 1000, (context) => setFont(context, [SHEET], { b: true })),
  timed("a grid of lines on 100,000 cells", 200, (context) =>
    applyBorders(context, [[0, 0, 0, 4999, 19]], { top: thin, left: thin, innerHorizontal: thin, innerVertical: thin }),
  ),
  timed("merge two cells", 100, (context) => mergeSelections(context, 0, [[0, 0, 0, 1]])),
  timed("merge 2,000 rows across", 1000, (context) => mergeSelections(context, 0, [[0, 0, 1999, 1]], { across: true })),
  timed("clear the contents of the sheet", 300, (context) => clearContents(context, [SHEET])),
  timed("clear the sheet of all", 300, (context) => clearAll(context, [SHEET])),
  { name: "values: kept for undoing that", limit: 50, unit: "MB", rounds: 1, run: megabytesForUndo },
  timedOnMany("write 100,000 results back", 200, writeCalculatedCells, (at) => `${at / 3}`),
] satisfies Benchmark[];
