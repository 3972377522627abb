import { readParagraphFormat, SINGLE_LINE } from "@zorvy/mapper";
import { roundToStep } from "@zorvy/utils";
import type { ParagraphNode, TabStop } from "@zorvy/zizove";

export type TextAlign = "start" | "center" | "end" | "both";

/** The distance of lines: how many lines with the rule "auto", otherwise pixels. */
export interface LineSpacing {
  readonly rule: "auto" | "exact" | "atLeast";
  readonly value: number;
}

/** The formatting of a paragraph as the controls show and set it. Lengths are pixels. */
export interface ParagraphSettings {
  readonly textAlign: TextAlign;
  readonly indentStart: number;
  readonly indentEnd: number;
  /** How far the first line is indented more than the others; less than 0 where it hangs out. */
  readonly firstLineHanging: number;
  readonly spacingBefore: number;
  readonly spacingAfter: number;
  readonly lineSpacing: LineSpacing;
  /** "#RRGGBB"; nothing for none. */
  readonly background: string | undefined;
  /** In the order of the line, with those of the styles. */
  readonly tabStops: readonly TabStop[];
}

/** The settings with which the page shows a paragraph. */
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
