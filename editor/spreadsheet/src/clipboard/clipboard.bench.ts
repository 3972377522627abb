/*
 * Measures how long copying, pasting and undoing take for 100,000 cells of a large workbook. The
 * benchmarks share the workbook in commandManager, so each one loads it again in its preparation.
 */
import { AppLoadingState, appStore } from "@zorvy/editor-shared";
import { fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import type { RangePath } from "@zorvy/ranges";
import { buildClipboardRange } from "@zorvy/sheet-operations";
import { largeWorkbook } from "@zorvy/sheet-operations/testing";
import { service } from "@zorvy/signals";
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { exportCells } from "./copy/exportCells.ts";

service.override(fontRuler, FileRuler);

/** 100,000 cells of a million, and a target below them. */
const [SOURCE, TARGET]: RangePath[] = [
  [0, 0, 0, 4999, 19],
  [0, 60_000, 0, 60_000, 0],
];

async function open(): Promise<void> {
  commandManager.load(await largeWorkbook());
  appStore.appLoadingState = AppLoadingState.Complete;
}

/**
 * SOURCE has rows 0 to 4999 and columns 0 to 19, so 5,000 × 20 cells. TARGET names just one cell,
 * in row 60,000.
 */
const paste = () => commandManager.change({}, (context) => buildClipboardRange(context, SOURCE!, TARGET!));

export default [
  {
    name: "clipboard: copying 100,000 cells",
    limit: 1000,
    rounds: 3,
    prepare: open,
    run: () => exportCells(commandManager.model, [SOURCE!]),
  },
  { name: "clipboard: pasting 100,000 cells", limit: 2000, rounds: 3, prepare: open, run: paste },
  {
    name: "clipboard: undoing that",
    limit: 1000,
    rounds: 3,
    // The paste is part of the preparation, so that there is a step to undo and the limit covers
    // the undo alone.
    prepare: () => open().then(paste),
    run: () => commandManager.undo(),
  },
] satisfies Benchmark[];
