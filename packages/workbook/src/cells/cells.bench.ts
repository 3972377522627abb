/*
 * Measures the duration, the longest single step and the memory use of cell operations on a
 * generated sheet of 50,000 rows and 20 columns. Apart from the benchmark for reading, those that
 * need the filled sheet share one parsed result and get a fork of its cells, the packed bytes of a
 * fork, or its XML pieces. `prepare` makes the input that `run` receives, which keeps the setup
 * apart from the operation itself.
 */
import { namespaceByPrefix, OoxmlTransformer } from "@zorvy/ooxml-transformer";
import { columnName, WHOLE_SHEET } from "@zorvy/ranges";
import { runToEnd } from "@zorvy/utils";
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import { packCells, unpackCells } from "../packing/packCells.ts";
import { readWorksheetXml } from "../xml/readWorksheetXml.ts";
import { writeWorksheetXml } from "../xml/writeWorksheetXml.ts";
import { CellStore } from "./CellStore.ts";

const [ROWS, COLUMNS] = [50_000, 20];
const transformer = new OoxmlTransformer();

/** Returns the XML of a sheet with a million cells, including 100,000 formulas and 250,000 shared strings. */
function sheetText(): string {
  const rows = Array.from({ length: ROWS }, (_, row) => {
    const cells = Array.from({ length: COLUMNS }, (_, col) => {
      const start = `<c r="${columnName(col)}${row + 1}" s="${col}"`;
      // As 7 and 50,000 have no common factor, each of these columns goes through all 50,000
      // indexes once, so every string is used by five cells.
      if (col < 5) return `${start} t="s"><v>${(row * 7 + col) % ROWS}</v></c>`;
      // In the first row, these are SUM(F1:R1) and SUM(F1:S1), which start after the five columns
      // of strings.
      const formula = col < 18 ? "" : `<f>SUM(F${row + 1}:${columnName(col - 1)}${row + 1})</f>`;
      return `${start}>${formula}<v>${(row * col) / (formula ? 7 : 100)}</v></c>`;
    });
    return `<row r="${row + 1}" spans="1:20" x14ac:dyDescent="0.25">${cells.join("")}</row>`;
  });
  const namespaces = `xmlns="${namespaceByPrefix.get("s")}" xmlns:x14ac="${namespaceByPrefix.get("x14ac")}"`;
  return Buffer.from(`<worksheet ${namespaces}><sheetData>${rows.join("")}</sheetData></worksheet>`).toString();
}

let read: ReturnType<typeof readWorksheetXml> | undefined;
const sheet = () => (read ??= readWorksheetXml(sheetText(), transformer));
/**
 * The benchmarks for insertion change the store they receive, so the parsed cells are not handed
 * out directly.
 */
const cells = () => CellStore.fork(sheet().cells);
const packed = () => runToEnd(packCells(cells()));
const writing = () => writeWorksheetXml(sheet().root, cells(), transformer);

function longestStep(steps: Iterable<unknown>): number {
  let [longest, start] = [0, performance.now()];
  // The right side is evaluated from left to right, so the old `start` is still used before it is
  // replaced. Items that arrive after 10, 35 and 40 ms give steps of 10, 25 and 5, and the result
  // is 25.
  for (const _ of steps) [longest, start] = [Math.max(longest, performance.now() - start), performance.now()];
  return longest;
}

function megabytesOf(make: () => CellStore): number {
  const used = () => {
    // The memory of buffers is only freed by the second garbage collection.
    for (const _ of [1, 2]) globalThis.gc?.();
    // `heapUsed` doesn't include the contents of typed arrays, which are counted in
    // `arrayBuffers`.
    return process.memoryUsage().heapUsed + process.memoryUsage().arrayBuffers;
  };
  const [before, store] = [used(), make()];
  // Reading `usedArea` after the second measurement keeps the store reachable during garbage
  // collection. An empty store gives NaN instead of a low number.
  return (used() - before) / 1e6 + (store.usedArea ? 0 : Number.NaN);
}

function styled(firstCol: number): CellStore {
  const store = new CellStore();
  for (let col = firstCol; col < 16_384; col++) store.setStyle(1_048_575, col, 1);
  return store;
}

function readAll(store: CellStore, byColumns: boolean): void {
  let sum = 0;
  for (let at = 0; at < ROWS * COLUMNS; at++) {
    const row = byColumns ? at % ROWS : Math.floor(at / COLUMNS);
    const col = byColumns ? Math.floor(at / ROWS) : at % COLUMNS;
    sum += store.kindAt(row, col) + store.numberAt(row, col);
  }
  // Existing cells have a kind of at least 1, and no number here is negative, so a sum of 0 means
  // that no cell was found.
  if (sum === 0) throw new Error("No cell was read");
}

export default [
  {
    name: "cells: read a million from XML",
    limit: 1200,
    prepare: sheetText,
    run: (text) => readWorksheetXml(text, transformer),
  },
  { name: "cells: write a million as XML", limit: 1500, prepare: writing, run: (pieces) => [...pieces] },
  { name: "cells: longest hold while a million are written", limit: 50, prepare: writing, run: longestStep },
  {
    name: "cells: send a million",
    limit: 400,
    prepare: cells,
    run: (store) => runToEnd(unpackCells(runToEnd(packCells(store)))),
  },
  {
    name: "cells: longest hold while a million arrive",
    limit: 50,
    prepare: packed,
    run: (bytes) => longestStep(unpackCells(bytes)),
  },
  {
    name: "cells: memory of a million",
    limit: 40,
    unit: "MB",
    prepare: packed,
    run: (bytes) => megabytesOf(() => runToEnd(unpackCells(bytes))),
  },
  {
    name: "cells: memory of the last one of a sheet",
    limit: 1,
    unit: "MB",
    run: () => megabytesOf(() => styled(16_383)),
  },
  {
    name: "cells: memory of a whole row with a format",
    limit: 10,
    unit: "MB",
    run: () => megabytesOf(() => styled(0)),
  },
  { name: "cells: a million reads down the columns", limit: 100, prepare: cells, run: (store) => readAll(store, true) },
  { name: "cells: a million reads along the rows", limit: 100, prepare: cells, run: (store) => readAll(store, false) },
  {
    name: "cells: walk a million along the rows",
    limit: 50,
    prepare: cells,
    run: (store) => store.walk(WHOLE_SHEET, () => {}),
  },
  {
    name: "cells: a row above a million",
    limit: 30,
    prepare: cells,
    // Inserts one whole row at index 1, so 49,999 rows move down together with their properties.
    run: (store) => store.insert([1, -1, 1, -1], "down"),
  },
  {
    name: "cells: a million one to the right",
    limit: 30,
    prepare: cells,
    run: (store) => store.insert([1, 0, ROWS, 0], "right"),
  },
] satisfies Benchmark[];
