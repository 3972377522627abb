import type { FontString, ModelTreeNode } from "@zorvy/zizove";
import type { FigureLayout } from "../PageLayout.ts";
import type { Inline } from "./Inline.ts";
import type { ParagraphFormat } from "./ParagraphFormat.ts";

/** The data of a paragraph that layout needs, independent of its width and position. */
export interface ParagraphText {
  readonly format: ParagraphFormat;
  /** Contains one character for each position in the lines, including tabs, breaks and pictures. */
  readonly text: string;
  readonly inlines: readonly Inline[];
  readonly mark: ModelTreeNode;
  /** The formatting of the paragraph mark, which determines the height of an empty line. */
  readonly markFormatting: FontString;
  readonly label: ListLabel | undefined;
  /** Floating pictures with their positions in the text. */
  readonly anchors: readonly FloatAnchor[];
  /** Whether the text differs on each page. */
  readonly isPerPage: boolean;
}

export interface ListLabel {
  readonly text: string;
  readonly formatting: FontString;
  readonly width: number;
  readonly spaceWidth: number;
  /** The separator between the label and the text: "tab", "space" or "nothing". */
  readonly suffix: string;
  readonly alignment: string;
}

export interface FloatAnchor {
  readonly at: number;
  readonly node: ModelTreeNode;
  readonly figure?: FigureLayout;
}
