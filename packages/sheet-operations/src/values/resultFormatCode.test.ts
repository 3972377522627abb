/*
 * Checks which number format the result of a formula gets, from the formula text alone, without a
 * workbook or a calculation. A table pairs formulas with expected format codes, where `undefined`
 * stands for no format. A callback supplies the format of a reference by its column, so row
 * numbers make no difference to it.
 */
import { expect, it } from "vitest";
import { resultFormatCode } from "./resultFormatCode.ts";

/**
 * `DAY` differs from "mm-dd-yy", which `TODAY()` implies, so a result shows whether its format
 * came from a cell or a function.
 */
const [RUBLES, DAY] = ['#,##0.00\\ "₽"', "dd.mm.yyyy"];
/**
 * Column A has dates, B and C currencies, D percentages, E plain numbers, F numbers with thousands separators, and G
 * times.
 */
const formats: readonly (string | undefined)[] = [DAY, RUBLES, RUBLES, "0%", undefined, "#,##0", "h:mm"];

// Currency factors count 1, or -1 after a division, and a sum of 0 or less gives no format: B1/C1
// has 1 - 1 = 0, but B1*C1/SUM(C1:C9) has 1 + 1 - 1 = 1 and stays in rubles.
it.each([
  ["B1+C1", RUBLES],
  ["B1/C1", undefined],
  ["1-E1/B1", undefined],
  ["SUM(B1:B9)/SUM(C1:C9)*100", undefined],
  ["(B1-C1)/C1", undefined],
  ["F1/F2-1", undefined],
  ["F1/E1", "#,##0"],
  ["IFERROR(B1/C1,0)", undefined],
  ["IFERROR(B1/C1,SUM(E1:E9))", undefined],
  ["IF(B1=0,0,C1/B1)", undefined],
  ["IF(A1>TODAY(),SUM(B1,C1),0)", RUBLES],
  ["IF(B1=0,,IF(C1=0,0,D1))", "0%"],
  ["_xlfn.IFS(B1=0,E1,C1=0,A1)", DAY],
  ["ROUND(B1/E1,D1)", RUBLES],
  ["B1*C1/SUM(C1:C9)", RUBLES],
  ["B1*(B2/B3)", RUBLES],
  ["B1/E1", RUBLES],
  ["B1+B2/C2", RUBLES],
  ["D1*B1", RUBLES],
  ["D1*E1", undefined],
  ["D1*2", "0%"],
  ["D1-D2", "0%"],
  ["B1*(1+D1)", RUBLES],
  ["A1+30", DAY],
  ["A2-A1+1", undefined],
  ["A3-(A2-A1)", DAY],
  ["TODAY()-A1", undefined],
  ["A1-TODAY()", undefined],
  ["TODAY()+E1", "mm-dd-yy"],
  ["COUNT(A1:A9)*B1", RUBLES],
  ["E1+1", undefined],
  ['SUMIFS(E1:E9,A1:A9,">="&A1,A1:A9,"<"&A2)', undefined],
  ["SUMIF(A1:A9,A1,B1:B9)+B1", RUBLES],
  ["AVERAGEIF(B1:B9,E1)", RUBLES],
  ["VLOOKUP(A1,A1:E9,5,FALSE)", undefined],
  ["INDEX(B1:B9,MATCH(A1,A1:A9,0))", RUBLES],
  ["PMT(D1/12,E1,B1)", RUBLES],
  ["IRR(B1:B9)", "0%"],
  ["SUMPRODUCT((A1:A9>=A1)*E1:E9)", undefined],
  ["SUMPRODUCT(D1:D9,B1:B9)", RUBLES],
  ["ISNUMBER(D1)", undefined],
  ["NOT(D1>1)", undefined],
  ['A1&" "&B1', undefined],
  ["_xlfn.TEXTJOIN(E1,TRUE,A1:A9)", undefined],
  ["VALUE(B1)", RUBLES],
  ["SUM(--ISNUMBER(A1:A9))", undefined],
  ["SUM(IF(A1:A9>A1,B1:B9))", RUBLES],
  ["SUBTOTAL(103,A1:A9)", undefined],
  ["SUBTOTAL(109,B1:B9)", RUBLES],
  ['_xlfn.SWITCH(A1,1,"a",2,E1,B1)', RUBLES],
  ["INT((TODAY()-A1)/365)", undefined],
  ["EDATE(TODAY(),E1)", "mm-dd-yy"],
  ["B1:INDEX(B1:B9,E1)", RUBLES],
  ["SUM(G1:G9)", "[h]:mm:ss"],
  ["SUMIF(A1:A9,A1,G1:G9)", "[h]:mm:ss"],
  ["SUBTOTAL(109,G1:G9)", "[h]:mm:ss"],
  ["AVERAGE(G1:G9)", "h:mm"],
  ["G1+G2", "h:mm"],
  ["G1*E1", "[h]:mm:ss"],
  ["G1/G2", undefined],
  ["(G2-G1)*24", undefined],
  ["SUM(G1:G9)*24*B1", RUBLES],
])("the result of %s gets the number format %s", (formula, code) => {
  // Index 1 of the path is the left column, so B1:B9 reads `formats[1]`. The empty string for
  // other references counts as no format.
  expect(resultFormatCode(formula, (reference) => (reference.kind === "range" ? formats[reference.path[1]] : ""))).toBe(
    code,
  );
});
