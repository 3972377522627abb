/*
 * Times reading and writing of one generated worksheet of about 40 MB. The text is built in
 * `prepare`, and for the second benchmark also parsed there. The first benchmark then runs the
 * parser over it, and the second walks the deferred writer piece by piece and returns the longest
 * gap in milliseconds, which shows how long a caller would be blocked at a stretch.
 */
import type { Benchmark } from "../../../scripts/build/benchmark.ts";
import { type OOJSON, OoxmlTransformer } from "./index.ts";

const transformer = new OoxmlTransformer();

/** Returns the text of a worksheet part of 40 MB: a million cells with numbers, formulas and shared strings. */
function sheetText(): string {
  const rows: string[] = [];
  for (let size = 0, row = 1; size < 40_000_000; row++) {
    let cells = "";
    for (const column of "ABCDEFGHIJKLMNOPQRST") {
      // Twenty neighbouring columns give every row five shared strings, five formulas and ten
      // plain numbers. In row 1, `A` gives (1 + 65) % 4 = 2, a number, and `C` gives 0, a shared
      // string.
      const kind = (row + column.charCodeAt(0)) % 4;
      if (kind === 0) cells += `<c r="${column}${row}" s="${row % 20}" t="s"><v>${row % 5000}</v></c>`;
      else if (kind === 1)
        cells += `<c r="${column}${row}" s="2"><f>SUM(A${row}:D${row})</f><v>${Math.sin(row)}</v></c>`;
      else cells += `<c r="${column}${row}"><v>${row / 100}</v></c>`;
    }
    rows.push(`<row r="${row}" spans="1:20">${cells}</row>`);
    size += rows.at(-1)!.length;
  }
  return `<worksheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"><sheetData>${rows.join("")}</sheetData></worksheet>`;
}

/** Returns the longest time between two pauses while a tree is written. */
function longestHold(root: OOJSON): number {
  let longest = 0;
  let start = performance.now();
  // The generator works only while the loop asks for the next piece, so each gap is the time spent
  // on one piece.
  for (const _ of transformer.parseOOJSONDeferred(root)) {
    const now = performance.now();
    longest = Math.max(longest, now - start);
    start = now;
  }
  return longest;
}

export default [
  {
    name: "XML: read a sheet of 40 MB",
    limit: 3000,
    prepare: sheetText,
    run: (text) => transformer.parseXML(text),
  } satisfies Benchmark<string>,
  {
    name: "XML: longest hold while a sheet of 40 MB is written",
    limit: 50,
    prepare: () => transformer.parseXML(sheetText()),
    run: longestHold,
  } satisfies Benchmark<OOJSON>,
];
