import { ok, type Result } from "@zorvy/utils";
import { memoizeByObject, type StyleSheetNode } from "@zorvy/workbook";
import type { InstructionContext } from "../context/InstructionContext.ts";
import { refuse } from "../context/refuse.ts";

export const GENERAL = "General";

const FIRST_CUSTOM_ID = 164;
const MAX_CUSTOM_FORMATS = 206;

/** The formats that files refer to by id only. */
export const builtInNumberFormats: Readonly<Record<number, string>> = {
  0: GENERAL,
  1: "0",
  2: "0.00",
  3: "#,##0",
  4: "#,##0.00",
  5: '"$"#,##0_);\\("$"#,##0\\)',
  6: '"$"#,##0_);[Red]\\("$"#,##0\\)',
  7: '"$"#,##0.00_);\\("$"#,##0.00\\)',
  8: '"$"#,##0.00_);[Red]\\("$"#,##0.00\\)',
  9: "0%",
  10: "0.00%",
  11: "0.00E+00",
  12: "# ?/?",
  13: "# ??/??",
  14: "mm-dd-yy",
  15: "d-mmm-yy",
  16: "d-mmm",
  17: "mmm-yy",
  18: "h:mm AM/PM",
  19: "h:mm:ss AM/PM",
  20: "h:mm",
  21: "h:mm:ss",
  22: "m/d/yy h:mm",
  37: "#,##0 ;(#,##0)",
  38: "#,##0 ;[Red](#,##0)",
  39: "#,##0.00;(#,##0.00)",
  40: "#,##0.00;[Red](#,##0.00)",
  41: '_(* #,##0_);_(* \\(#,##0\\);_(* "-"_);_(@_)',
  42: '_("$"* #,##0_);_("$"* \\(#,##0\\);_("$"* "-"_);_(@_)',
  43: '_(* #,##0.00_);_(* \\(#,##0.00\\);_(* "-"??_);_(@_)',
  44: '_("$"* #,##0.00_);_("$"* \\(#,##0.00\\);_("$"* "-"??_);_(@_)',
  45: "mm:ss",
  46: "[h]:mm:ss",
  47: "mmss.0",
  48: "##0.0E+0",
  49: "@",
};

const formatsOf = memoizeByObject((custom: StyleSheetNode["numFmts"]["numFmt"]) => {
  const codes = new Map(Object.entries(builtInNumberFormats).map(([id, code]) => [Number(id), code]));
  // Other programs show a built-in currency format in the user's currency, so a code with dollars is never stored as
  // one.
  const isLocal = new Set([5, 6, 7, 8, 42, 44]);
  for (const { numFmtId = -1, formatCode = GENERAL } of custom) {
    codes.set(numFmtId, formatCode);
    isLocal.delete(numFmtId);
  }
  const ids = new Map<string, number>();
  for (const [id, code] of codes) if (id >= 0 && !isLocal.has(id) && !ids.has(code)) ids.set(code, id);
  return { codes, ids };
});

/**
 * Returns the code of a number format. A format of the workbook takes precedence over the built-in one with the same
 * id.
 */
export function formatCodeOf({ numFmts }: StyleSheetNode, numFmtId: number): string {
  return formatsOf(numFmts.numFmt).codes.get(numFmtId) ?? GENERAL;
}

/** Returns the id of a number format. A new one gets the lowest free id. */
export function findOrAddNumberFormat(
  context: InstructionContext,
  formatCode: string,
): Result<number, "too-many-number-formats"> {
  const { numFmts, dxfs } = context.model.styleSheet;
  const { codes, ids } = formatsOf(numFmts.numFmt);
  const known = ids.get(formatCode.toLowerCase() === "general" ? GENERAL : formatCode);
  if (known !== undefined) return ok(known);
  if (numFmts.numFmt.length >= MAX_CUSTOM_FORMATS) return refuse("too-many-number-formats");

  const ofRules = new Set(dxfs.dxf.map(({ numFmt }) => numFmt?.numFmtId));
  let numFmtId = FIRST_CUSTOM_ID;
  while (codes.has(numFmtId) || ofRules.has(numFmtId)) numFmtId++;
  context.append(["styleSheet", "numFmts", "numFmt"], { numFmtId, formatCode });
  return ok(numFmtId);
}

/** Matches literal parts of a format code: quoted text, brackets, and escaped, repeated or skipped characters. */
const LITERAL = /"[^"]*"|\[[^\]]*\]|[\\_*]./g;

/** Sets the number of decimal places in all sections of a code. Sections for dates, fractions and text don't change. */
export function setNumberFormatDecimals(formatCode: string, decimals: number): string {
  const code = formatCode.toLowerCase() === "general" ? "0" : formatCode;
  const places = decimals > 0 ? `.${"0".repeat(decimals)}` : "";
  let end = -1;
  const sections = code
    .replace(LITERAL, (literal) => " ".repeat(literal.length))
    .split(";")
    .map((bare) => {
      const section = code.slice(end + 1, (end += bare.length + 1));
      const number = /[dmyhs/]/i.test(bare) ? null : /^([^Ee.]*[0#])(\.[0#?]*)?|^([^Ee.]*)\.[0#?]+/.exec(bare);
      if (!number) return section;
      const whole = section.slice(0, (number[1] ?? number[3]!).length);
      return whole + (places || (number[1] ? "" : "0")) + section.slice(number[0].length);
    });
  return sections.join(";");
}
