/*
 * Checks which id a format code gets, and how a code changes with its number of decimals. The id
 * tests open a workbook with given custom ids and send codes through one context, so each lookup
 * sees the formats that earlier ones added.
 */
import { openWorkbook } from "@zorvy/workbook/testing";
import { expect, test } from "vitest";
import { InstructionContext } from "../context/InstructionContext.ts";
import { testHost } from "../testing/runOperation.ts";
import { builtInNumberFormats, findOrAddNumberFormat, setNumberFormatDecimals } from "./numberFormats.ts";

async function withFormats(ids: number[]): Promise<(code: string) => unknown> {
  const formats = ids.map((id) => `<numFmt numFmtId="${id}" formatCode="0 x${id}"/>`).join("");
  const context = new InstructionContext(await openWorkbook({ styles: `<numFmts>${formats}</numFmts>` }), testHost);
  return (code) => {
    const id = findOrAddNumberFormat(context, code);
    return id.ok ? id.payload : id.error;
  };
}

test("a code gets its built-in id, an existing id of the workbook, or the lowest free one", async () => {
  const idOf = await withFormats([164, 165, 167, 9]);
  const codes = ["general", "0.00", "0 x167", "0.000", "0.000", "0%", builtInNumberFormats[44]!];
  // The workbook redefines id 9, so "0%" no longer has a built-in id and gets 168, as 166 went to
  // "0.000". The dollar format 44 is also stored anew, at 169.
  expect(codes.map(idOf)).toEqual([0, 2, 167, 166, 166, 168, 169]);
});

test("a workbook can have 206 custom formats", async () => {
  const idOf = await withFormats(Array.from({ length: 205 }, (_, at) => 164 + at));
  // Ids 164 to 368 are taken, which leaves room for 369 only. A known code is still found when the
  // list is full.
  expect(["0.000", "0.0000", "0.000"].map(idOf)).toEqual([369, "too-many-number-formats", 369]);
});

test.each([
  ["0.00", 0, "0"],
  ["General", 2, "0.00"],
  ["0%", 1, "0.0%"],
  ["0E+00", 2, "0.00E+00"],
  ["##0.0E+0", 0, "##0E+0"],
  [".00", 0, "0"],
  ['#,##0 "руб."', 2, '#,##0.00 "руб."'],
  ['[$€-407]#,##0.0_);[Red]\\(#,##0.0\\);"0;"', 3, '[$€-407]#,##0.000_);[Red]\\(#,##0.000\\);"0;"'],
  ["dd.mm.yyyy", 1, "dd.mm.yyyy"],
  ["# ?/?", 1, "# ?/?"],
])("%s with %i decimals is %s", (code, decimals, changed) => {
  expect(setNumberFormatDecimals(code, decimals)).toBe(changed);
});
