import { readParagraphFormat, SINGLE_LINE } from "@zorvy/mapper";
import { roundToStep } from "@zorvy/utils";
import type { ParagraphNode, TabStop } from "@zorvy/zizove";

export type TextAlign = "start" | "center" | "end" | "both";

/** The line spacing: a number of lines for the rule "auto", otherwise pixels. */
export interface LineSpacing {
  readonly rule: "auto" | "exact" | "atLeast";
  readonly value: number;
}

/** Paragraph formatting as controls display and set it. Lengths are in pixels. */
export interface ParagraphSettings {
  readonly textAlign: TextAlign;
  readonly indentStart: number;
  readonly indentEnd: number;
  /** The indent of the first line relative to the others; negative for a hanging indent. */
  readonly firstLineHanging: number;
  readonly spacingBefore: number;
  readonly spacingAfter: number;
  readonly lineSpacing: LineSpacing;
  /** "#RRGGBB", or `undefined` for no background. */
  readonly background: string | undefined;
  /** In order of position, including those defined by styles. */
  readonly tabStops: readonly TabStop[];
}

/** Returns the settings with which a paragraph is displayed. */
export function settingsOf(paragraph: ParagraphNode): ParagraphSettings {
  const format = readParagraphFormat(paragraph);
  return {
    textAlign: format.alignment === "distribute" ? "both" : format.alignment,
    indentStart: format.start,
    indentEnd: format.end,
    firstLineHanging: format.firstLine,
    spacingBefore: format.before,
    spacingAfter: format.after,
    lineSpacing: {
      rule: format.lineRule,
      value: format.lineRule === "auto" ? roundToStep(format.line / SINGLE_LINE, 0.01) : format.line,
    },
    background: format.fill?.toUpperCase(),
    tabStops: format.tabs,
  };
}
