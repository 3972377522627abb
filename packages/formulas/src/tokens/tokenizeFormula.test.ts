/*
 * Pins down how formula text becomes tokens and how tokens become the stored form.
 * `tokenizeFormula` is tested on its own with `immutable`, then `closeOpenRanges` on typed text,
 * then `normalizeFormula`, which tokenizes without `immutable`. The last test goes both ways, from
 * signs to calls and back.
 */
import { describe, expect, it } from "vitest";
import { closeOpenRanges } from "./closeOpenRanges.ts";
import { normalizeFormula } from "./normalizeFormula.ts";
import { tokenizeFormula } from "./tokenizeFormula.ts";

describe("tokenizeFormula", () => {
  // The size of a sheet decides between a cell and a name: `XFD1048576` is the last cell, so
  // `XFE1` and `A1048577` are names. In `"a""`, the doubled quote is an escaped one, which leaves
  // the text open.
  it.each([
    [
      "cell",
      ["a1", "$XFD$1048576", "@Лист1!B$2", "'It''s 1'!A1", "Jan:Mar!A1", "'[1]Q 1:Q 4'!A1", "[2]Data!A1", "!A1"],
    ],
    ["range", ["B3:A1", "$A:C", "2:$7", "2024!1:1", "Jan!A1:Jan!B2", "A1:Jan!B2", "'C:\\a b\\[x.xlsx]S'!A:A"]],
    ["named-range", ["XFE1", "A1048577", "A0", "A1_b", "_x.y", "\\a", "Итог?", "@Data!Total", "[1]!Rate", "[1]!'a b'"]],
    ["table-range", ["Sales[Q1]", "Sales[]", "[@Q1]", "Sales[[#This Row],[a'] \"b]:[c!]]", "[1]!Sales[#All]"]],
    ["error", ["#N/A", "#DIV/0!", "#NAME?", "#spill!", "Data!#REF!", "#REF!$A$1:$B$2", "#REF!#REF!"]],
    ["number", ["1", "1.5E+3", ".5", "-1", "2e-7"]],
    ["text", ['""', '"a ""A1"" b!"']],
    ["boolean", ["TRUE", "false"]],
    ["reference", ["Data!"]],
    ["not-defined", ['"open', '"a""', "~"]],
  ])("reads a single %s token", (type, texts) => {
    for (const value of texts) expect(tokenizeFormula(value, { immutable: true })).toEqual([{ type, value }]);
  });

  // A minus sign joins a number only if no operand ends before it: in `2-1 -1*-1`, the sign after
  // the space subtracts, and the one after `*` belongs to `-1`. A space is an intersection only
  // between two references, so the one after a comma isn't.
  it.each([
    ["", ""],
    ["LOG10(5)", "function open-bracket number close-bracket"],
    ["_xlfn.F.DIST.RT()", "function open-bracket close-bracket"],
    ["2-1 -1*-1", "number subtraction number space subtraction number multiplication number"],
    ["A1#", "cell spill-range"],
    ["A1:B2 Total,\r\n C1", "range intersection named-range comma space cell"],
    ["A1:IF(TRUE,B2)", "cell colon function open-bracket boolean comma cell close-bracket"],
    ["A1:B", "cell colon named-range"],
    ["F..X(1)", "named-range open-bracket number close-bracket"],
    ["F.(1)", "named-range open-bracket number close-bracket"],
    ["@!$'", "at exclamination dollar single-quote"],
  ])("splits %j", (formula, types) => {
    const tokens = tokenizeFormula(formula, { immutable: true });
    expect(tokens.map(({ type }) => type).join(" ")).toBe(types);
    expect(tokens.map(({ value }) => value).join("")).toBe(formula);
  });
});

// `tokenizeFormula` splits `A1:B`, but here the scanner is told to accept such ranges, and the
// last row or column is filled in. The comma is the decimal separator, so `1,5` is one number.
it.each([
  ["SUM(a2:B)+$A2:$5", "SUM(A2:B1048576)+$A2:XFD$5"],
  ["Data!B2:A*1,5", "Data!A2:B1048576*1,5"],
  ["SUM(A1:)+A1:B2+A:A", "SUM(A1:)+A1:B2+A:A"],
  ["{1;2:3}&A1:Total&A1:INDEX(B:B;1)", "{1;2:3}&A1:Total&A1:INDEX(B:B;1)"],
])("extends the ranges of the typed formula %s to the end of the sheet", (typed, stored) => {
  expect(closeOpenRanges(typed, ",")).toBe(stored);
});

describe("normalizeFormula", () => {
  // When corners are sorted, each `$` stays with its row or column: `$B3:a$1` becomes `A$1:$B3`.
  // In `Sheet1!A2:Sheet2!B1`, the typed corner A2 isn't the top left A1, so the sheets swap. The
  // `x` before `let` is outside its brackets and gets no prefix.
  it.each([
    ["=sum( a1 ,$B3:a$1,, true", "=SUM( A1 ,A$1:$B3,, TRUE)"],
    ["=Sheet1!B2:A1+2024!a1+'Plain'!Total", "=Sheet1!A1:B2+'2024'!A1+Plain!Total"],
    ["=Sheet1!A2:Sheet2!B1+Sheet1!A1:Sheet2!B2", "=Sheet2!A1:Sheet1!B2+Sheet1!A1:Sheet2!B2"],
    ["=007.50+.5e3+12345678901234567890", "=7.5+0.5E3+12345678901234567890"],
    ['=_xlfn.ifna(#n/a,{-1,"a";#REF!,FALSE})', '=_xlfn.IFNA(#N/A,{-1,"a";#REF!,FALSE})'],
    ["=sum((A1,B1:B2) C:C)<>-A1%", "=SUM((A1,B1:B2) C:C)<>-A1%"],
    ["=lambda(x,x>=1)(2)", "=_xlfn.LAMBDA(_xlpm.x,_xlpm.x>=1)(2)"],
    [
      "=x+let(x,2,F,lambda(y,x*y),f(x))",
      "=x+_xlfn.LET(_xlpm.x,2,_xlpm.F,_xlfn.LAMBDA(_xlpm.y,_xlpm.x*_xlpm.y),_xlpm.F(_xlpm.x))",
    ],
    ["=filter(a1:a2,b1:b2)+_xlfn.xlookup(1,a:a,b:b)", "=_xlfn._xlws.FILTER(A1:A2,B1:B2)+_xlfn.XLOOKUP(1,A:A,B:B)"],
    [
      "=sum(a1#)+Sales[@Q1]*[@[Q 2]]+[@]",
      "=SUM(_xlfn.ANCHORARRAY(A1))+Sales[[#This Row],[Q1]]*T[[#This Row],[Q 2]]+T[#This Row]",
    ],
  ])("converts %s to %s", (text, value) => {
    expect(normalizeFormula(text, "T")).toMatchObject({ value, valid: true, hadAtInOriginalFormula: false });
  });

  // Commas in inner brackets and braces don't count for the outer function, so
  // `SUM({1,2;3,4},(A1,B1),)` has three arguments. A wrong count doesn't make a formula invalid.
  it.each([
    [
      true,
      ["if()", "if(a1)", "sum( )", "ROUND(2.5)", "VLOOKUP(1,2)+1", "-(1+ROUND(2.567,1,3))", "SUMIFS(A:A,B:B)", "PI(1)"],
    ],
    [
      false,
      ["now()", "round(2.5,)", "SUM({1,2;3,4},(A1,B1),)", "IF(A1,ROUND(1,2))", "SUMIFS(A:A,B:B,1,C:C,2)", "other()"],
    ],
  ])("detects whether functions have the wrong number of arguments: %s", (isMiscounted, texts) => {
    for (const text of texts)
      expect([text, normalizeFormula(`=${text}`)]).toMatchObject([text, { valid: true, isMiscounted }]);
  });

  it("leaves an invalid formula unchanged", () => {
    const texts = [
      "a1",
      "=",
      "= ",
      "=sum(a1))",
      "=sum(a1)+",
      "=1 2",
      "=1,5",
      "=()",
      "=(1)(2)",
      "=1=<2",
      "=1<>=2",
      "=*1",
      "=[@Q1]*2",
    ];
    for (const text of [...texts, "={1,2;3}", "={A1}", "={1", "=1{1}", '="a', "=a1;b1", "=Data!", "=1:a1"]) {
      expect(normalizeFormula(text)).toMatchObject({ value: text, valid: false });
    }
  });

  it.each([
    ["@A1#+@Data!Total", "_xlfn.SINGLE(_xlfn.ANCHORARRAY(A1))+_xlfn.SINGLE(Data!Total)"],
    ["@INDEX(A1:A2,1)+@INDEX(@B1:B2,(2))", "_xlfn.SINGLE(INDEX(A1:A2,1))+_xlfn.SINGLE(INDEX(_xlfn.SINGLE(B1:B2),(2)))"],
    ["_xlfn.SINGLE(A1+1)", "_xlfn.SINGLE(A1+1)"],
  ])("converts the operators of %s to calls, and back", (signs, calls) => {
    expect(normalizeFormula(`=${signs}`)).toMatchObject({
      value: `=${calls}`,
      valid: true,
      hadAtInOriginalFormula: true,
    });
    // `_xlfn.SINGLE(A1+1)` remains a call in both directions, since its argument is a calculation
    // and not a reference.
    const tokens = tokenizeFormula(calls, { implicitIntersectionFormat: "@" });
    expect(tokens.map(({ value }) => value).join("")).toBe(signs);
  });
});
