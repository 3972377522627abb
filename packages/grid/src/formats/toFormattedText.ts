import { hexOfColor } from "@zorvy/sheet-operations";
import type { RichTextNode } from "@zorvy/workbook";
import { FormattedText, type TextSegment } from "../text/FormattedText.ts";
import type { ColorSource } from "./ResolvedCellFormat.ts";

/**
 * Converts rich text of a cell. A run with its own font only inherits the family, size and colour of the cell's font.
 */
export function toFormattedText(source: ColorSource, { t, r }: RichTextNode): FormattedText {
  if (!r.length) return new FormattedText(t?.v_ ? [{ text: t.v_ }] : []);
  return new FormattedText(
    r.map(({ rPr, t }): TextSegment => {
      const text = t.v_ ?? "";
      if (!rPr) return { text };
      const { b = false, i = false, strike = false, u = "none", rFont, sz, color, vertAlign } = rPr;
      const hex = hexOfColor(source, color);
      return {
        text,
        bold: b,
        italic: i,
        strikethrough: strike,
        underline: u === "none" ? u : u.startsWith("double") ? "double" : "single",
        ...(rFont && { fontFamily: rFont }),
        ...(sz && { fontSize: sz }),
        ...(hex && { color: `#${hex}` }),
        ...((vertAlign === "superscript" || vertAlign === "subscript") && { vertAlign }),
      };
    }),
  );
}
