import type { FormattedText, Segment } from "@zorvy/grid";
import type { NodeRecord, RichTextNode } from "@zorvy/workbook";

/** What the workbook holds of a text: only one with fonts of its own needs more than its letters. */
export function toCellText({ plainText, segments }: FormattedText): string | NodeRecord<RichTextNode> {
  if (segments.every((segment) => Object.keys(segment).length === 1)) return plainText;
  return {
    r: segments.map((segment) => ({ rPr: toFont(segment), t: { v_: segment.text } })),
  } as NodeRecord<RichTextNode>;
}

function toFont({ bold, italic, strikethrough, underline, fontFamily, fontSize, color, vertAlign }: Segment) {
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
