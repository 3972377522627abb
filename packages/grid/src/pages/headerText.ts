import type { WorksheetNode } from "@zorvy/workbook";
import type { CellFontStyle } from "../text/CellFont.ts";

/** Consecutive text of a header in one font. Missing properties are those of the default font. */
export interface HeaderRun extends Partial<CellFontStyle> {
  readonly text: string;
}

export interface HeaderSections {
  readonly left: readonly HeaderRun[];
  readonly center: readonly HeaderRun[];
  readonly right: readonly HeaderRun[];
}

/** The values of the fields that headers can contain. */
export interface HeaderFields {
  readonly page: number;
  readonly pageCount: number;
  readonly date: string;
  readonly time: string;
  readonly fileName: string;
  readonly sheetName: string;
}

const NO_FIELDS: HeaderFields = { page: 0, pageCount: 0, date: "", time: "", fileName: "", sheetName: "" };
const SECTIONS = { L: "left", C: "center", R: "right" } as const;
const CODE =
  /&(?:"(?<font>[^"]*)"|K(?<color>[\dA-F]{6}|\d\d[+-]\d{3})|(?<size>\d+)|P(?<shift>[+-]\d+)?|(?<code>.))|[^&]+|&/gis;

/** Returns the headers and footers for all kinds of pages. */
export function headerTextsOf(worksheet: WorksheetNode | undefined): string[] {
  const { oddHeader, oddFooter, evenHeader, evenFooter, firstHeader, firstFooter } = worksheet?.headerFooter ?? {};
  return [oddHeader, oddFooter, evenHeader, evenFooter, firstHeader, firstFooter].flatMap((text) => text?.v_ ?? []);
}

/** Parses the text of a header or footer, in which codes after "&" mark sections, fonts and fields. */
export function readHeaderText(source: string, fields = NO_FIELDS): HeaderSections {
  const sections = { left: [] as HeaderRun[], center: [] as HeaderRun[], right: [] as HeaderRun[] };
  let section: keyof HeaderSections = "center";
  let style: Partial<CellFontStyle> = {};
  const write = (text: string) => text && sections[section].push({ ...style, text });
  for (const { 0: token, groups = {} } of source.matchAll(CODE)) {
    const { font, color, size, shift, code } = groups;
    if (!token.startsWith("&")) write(token);
    else if (font !== undefined) style = { ...style, ...readFont(font) };
    // Theme colours are rare and nearly black, so they are ignored.
    else if (color) style = /[+-]/.test(color) ? style : { ...style, color: `#${color}` };
    else if (size) style = { ...style, fontSize: Number(size) };
    else if (!code) write(`${fields.page + Number(shift ?? 0)}`);
    else if (code.toUpperCase() in SECTIONS) {
      section = SECTIONS[code.toUpperCase() as keyof typeof SECTIONS];
      style = {};
    } else {
      const change = readStyle(code, style);
      if (change) style = { ...style, ...change };
      else write(fieldText(code, fields));
    }
  }
  return sections;
}

/** Parses a font such as `Arial,Bold Italic`. A hyphen keeps the font family. */
function readFont(font: string): Partial<CellFontStyle> {
  const [family = "", format = ""] = font.split(",");
  const hasFamily = family && family !== "-";
  return {
    ...(hasFamily && { fontFamily: family }),
    isBold: /bold/i.test(format),
    isItalic: /italic|oblique/i.test(format),
  };
}

/** Applies a formatting code, such as "B" for bold text. Each code switches a property on or off. */
function readStyle(code: string, style: Partial<CellFontStyle>): Partial<CellFontStyle> | undefined {
  const underline = (kind: "single" | "double") => ({ underline: style.underline === kind ? ("none" as const) : kind });
  const raise = (kind: "superscript" | "subscript") => ({
    vertAlign: style.vertAlign === kind ? ("baseline" as const) : kind,
  });
  switch (code.toUpperCase()) {
    case "B":
      return { isBold: !style.isBold };
    case "I":
      return { isItalic: !style.isItalic };
    case "S":
      return { isStruck: !style.isStruck };
    case "U":
      return underline("single");
    case "E":
      return underline("double");
    case "X":
      return raise("superscript");
    case "Y":
      return raise("subscript");
    default:
      return undefined;
  }
}

/** The folder of the file and pictures aren't supported. */
function fieldText(code: string, { pageCount, date, time, fileName, sheetName }: HeaderFields): string {
  const texts: Readonly<Record<string, string>> = {
    "&": "&",
    N: `${pageCount}`,
    D: date,
    T: time,
    F: fileName,
    A: sheetName,
  };
  return texts[code.toUpperCase()] ?? "";
}
