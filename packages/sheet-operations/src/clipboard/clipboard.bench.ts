/*
 * Measures how long pasting takes on a large workbook, for copies, a cut, a repeated formula and a
 * blank formatted cell. The helper builds the plain cases, which differ in their ranges and the
 * cut flag.
 */
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import { InstructionContext } from "../context/InstructionContext.ts";
import { setFont } from "../formats/setFont.ts";
import { commit, largeWorkbook } from "../testing/largeWorkbook.ts";
import { testHost } from "../testing/runOperation.ts";
import { at } from "../testing/sheetFixtures.ts";
import { buildClipboardRange } from "./buildClipboardRange.ts";

const pasting = (name: string, from: string, to: string, cut = false): Benchmark<SpreadsheetModel> => ({
  name: `paste: ${name}`,
  limit: 1000,
  rounds: 3,
  prepare: largeWorkbook,
  // Nothing is committed here, so the time covers building the instructions.
  run: (model) => buildClipboardRange(new InstructionContext(model, testHost), at(from), at(to), { cut }),
});

/**
 * A1:T5000 is 20 columns by 5,000 rows, and V1:W50000 is 2 by 50,000, so both give 100,000 cells.
 */
export default [
  pasting("copy 100,000 cells", "A1:T5000", "A20001"),
  pasting("copy two columns with 100,000 formulas", "S:T", "V:V"),
  pasting("one formula on 100,000 cells", "S1", "V1:W50000"),
  pasting("cut 100,000 cells", "A1:T5000", "A60001", true),
  {
    name: "paste: a blank bold cell on 200 rows and 5 columns",
    limit: 500,
    rounds: 3,
    prepare: largeWorkbook,
    run: (model: SpreadsheetModel) =>
      commit(model, (context) => {
        // Must come before the pastes, which copy this format.
        setFont(context, [at("Z1")], { b: true });
        for (const target of ["60001:60200", "AA:AE"]) buildClipboardRange(context, at("Z1"), at(target));
      }),
  },
];
