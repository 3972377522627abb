/*
 * Makes a copy of a paragraph in which font sizes, letter spacing, baseline shifts and the label
 * are multiplied by a scale, while the original stays as it is. `fillAt` installs this as the
 * `rescale` hook for a single attempt.
 */
import { fontStyleResolver } from "@zorvy/graphics";
import type { FontString } from "@zorvy/zizove";
import type { ParagraphText } from "../paragraph/ParagraphText.ts";

/** Returns a paragraph with scaled text. Indents, spacing above and below, and pictures keep their size. */
export function scaleText(text: ParagraphText, scale: number): ParagraphText {
  const { format, inlines, markFormatting, label } = text;
  // Only a fixed baseline step is an absolute height to scale here: 12 becomes 24 at scale 2.
  const { lineLayout } = format;
  const formats = new Map<FontString, FontString>();
  // Each distinct formatting object is scaled once, so inlines that shared one still share its
  // copy.
  const scaled = (formatting: FontString) =>
    formats.get(formatting) ?? formats.set(formatting, scaleFormatting(formatting, scale)).get(formatting)!;
  return {
    ...text,
    format:
      lineLayout?.type === "fixed-baseline"
        ? { ...format, lineLayout: { ...lineLayout, baselineStep: lineLayout.baselineStep * scale } }
        : format,
    inlines: inlines.map((inline) => ({ ...inline, formatting: scaled(inline.formatting) })),
    markFormatting: scaled(markFormatting),
    label: label && {
      ...label,
      formatting: scaled(label.formatting),
      width: label.width * scale,
      spaceWidth: label.spaceWidth * scale,
    },
  };
}

function scaleFormatting(formatting: FontString, scale: number): FontString {
  const { fontSize, spacing, position } = formatting;
  const sized = {
    ...formatting,
    fontSize: fontSize * scale,
    spacing: spacing && spacing * scale,
    position: position * scale,
  };
  // The font strings must be derived from the scaled values, since those copied from `formatting`
  // belong to the old size.
  return {
    ...sized,
    fontString: fontStyleResolver.getByStyle(sized),
    fontStringWithoutVertAlign: fontStyleResolver.getByStyle(sized, { excludeVertAlign: true }),
  };
}
