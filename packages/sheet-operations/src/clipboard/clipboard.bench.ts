import { CellStore, type SpreadsheetModel } from "@zorvy/workbook";
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import { InstructionContext } from "../InstructionContext.ts";
import { testHost } from "../testing/runOperation.ts";
import { at, openSheet } from "../testing/sheetFixtures.ts";
import { buildClipboardRange } from "./buildClipboardRange.ts";

/** 50,000 rows of 20 cells, of which the last two are formulas. */
async function largeSheet(): Promise<SpreadsheetModel> {
  const model = await openSheet();
  const sheetData = new CellStore();
  for (let row = 0; row < 50_000; row++) {
    for (let col = 0; col < 20; col++) {
      const f = col < 18 ? undefined : { v_: `SUM(A${row + 1}:R${row + 1})*${col}` };
      sheetData.setCell(row, col, { v: { v_: `${row + col}` }, f });
    }
  }
  return { ...model, worksheet: [{ ...model.worksheet[0]!, sheetData }] };
}

const pasting = (name: string, from: string, to: string, cut = false): Benchmark<SpreadsheetModel> => ({
  name: `paste: ${name}`,
  limit: 1000,
  rounds: 3,
  prepare: largeSheet,
  run: (model) => buildClipboardRange(new InstructionContext(model, testHost), at(from), at(to), { cut }),
});

export default [
  pasting("copy 100,000 cells", "A1:T5000", "A20001"),
  pasting("copy two columns with 100,000 formulas", "S:T", "V:V"),
  pasting("one formula on 100,000 cells", "S1", "V1:W50000"),
  pasting("cut 100,000 cells", "A1:T5000", "A60001", true),
];
