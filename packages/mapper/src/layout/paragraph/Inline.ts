import type { BreakType, FontString, ModelTreeNode, TabNode } from "@zorvy/zizove";
import type { EquationLayout, FigureLayout } from "../PageLayout.ts";

/** The content of a paragraph's lines, in text order. */
export type Inline = TextInline | TabInline | BreakInline | PictureInline | EquationInline;

interface InlineBase {
  /** The position in the text of the paragraph. */
  readonly from: number;
  readonly to: number;
  readonly node: ModelTreeNode | undefined;
  readonly formatting: FontString;
}

/** Text with uniform formatting. */
export interface TextInline extends InlineBase {
  readonly kind: "text";
  /** Whether the text differs from the value of the node, as for the result of a field or a hyphen. */
  readonly isComputed: boolean;
  /**
   * The displayed text if it replaces a single character. This keeps positions in the paragraph the same if the number
   * of a note depends on the page.
   */
  readonly displayedText?: string;
}

export interface TabInline extends InlineBase {
  readonly kind: "tab";
  /** The tab position if it is set on the tab itself. */
  readonly stop: TabNode["stop"];
}

export interface BreakInline extends InlineBase {
  readonly kind: "break";
  readonly type: BreakType;
}

/** A picture that is part of a line like a character. */
export interface PictureInline extends InlineBase {
  readonly kind: "picture";
  readonly width: number;
  readonly height: number;
  readonly figure?: FigureLayout;
}

export interface EquationInline extends InlineBase {
  readonly kind: "equation";
  readonly equation: EquationLayout;
}
