import type { FormattedText, SegmentFont } from "@zorvy/grid";
import type { setFont } from "@zorvy/sheet-operations";
import type { NodeRecord, RichTextNode } from "@zorvy/workbook";

/** Converts edited text to the value of a cell: a plain string, or rich text if parts of it have their own fonts. */
export function toCellText({ plainText, segments }: FormattedText): string | NodeRecord<RichTextNode> {
  if (segments.every((segment) => Object.keys(segment).length === 1)) return plainText;
  return {
    r: segments.map((segment) => ({ rPr: toFont(segment), t: { v_: segment.text } })),
  } as NodeRecord<RichTextNode>;
}

/** Returns the font properties for formatting a whole cell. */
export function toCellFont(font: SegmentFont): Parameters<typeof setFont>[2] {
  const { rFont: name, b = false, i = false, strike = false, u = false, color = false, ...size } = toFont(font) ?? {};
  return { ...size, ...(name && { name }), b, i, strike, u, color };
}

function toFont({ bold, italic, strikethrough, underline, fontFamily, fontSize, color, vertAlign }: SegmentFont) {
  const font = {
    ...(bold && { b: true }),
    ...(italic && { i: true }),
    ...(strikethrough && { strike: true }),
    ...(underline && underline !== "none" && { u: underline }),
    ...(fontFamily && { rFont: fontFamily }),
    ...(fontSize && { sz: fontSize }),
    ...(color && { color: { rgb: `FF${color.slice(1).toUpperCase()}` } }),
    ...(vertAlign && { vertAlign }),
  };
  return Object.keys(font).length ? font : undefined;
}
