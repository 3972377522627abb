import { fontStyleResolver } from "@zorvy/graphics";
import type { FontString } from "@zorvy/zizove";
import type { ParagraphText } from "../paragraph/ParagraphText.ts";

/** Returns a paragraph with scaled text. Indents, spacing above and below, and pictures keep their size. */
export function scaleText(text: ParagraphText, scale: number): ParagraphText {
  const { format, inlines, markLook, label } = text;
  const { lineLayout } = format;
  const looks = new Map<FontString, FontString>();
  const scaled = (look: FontString) => looks.get(look) ?? looks.set(look, scaleLook(look, scale)).get(look)!;
  return {
    ...text,
    format:
      lineLayout?.type === "fixed-baseline"
        ? { ...format, lineLayout: { ...lineLayout, baselineStep: lineLayout.baselineStep * scale } }
        : format,
    inlines: inlines.map((inline) => ({ ...inline, look: scaled(inline.look) })),
    markLook: scaled(markLook),
    label: label && {
      ...label,
      look: scaled(label.look),
      width: label.width * scale,
      spaceWidth: label.spaceWidth * scale,
    },
  };
}

function scaleLook(look: FontString, scale: number): FontString {
  const { fontSize, spacing, position } = look;
  const sized = {
    ...look,
    fontSize: fontSize * scale,
    spacing: spacing && spacing * scale,
    position: position * scale,
  };
  return {
    ...sized,
    fontString: fontStyleResolver.getByStyle(sized),
    fontStringWithoutVertAlign: fontStyleResolver.getByStyle(sized, { excludeVertAlign: true }),
  };
}
