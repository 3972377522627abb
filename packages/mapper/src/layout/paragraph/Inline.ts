import type { BreakType, FontString, ModelTreeNode, TabNode } from "@zorvy/zizove";
import type { EquationLayout, FigureLayout } from "../PageLayout.ts";

/** What stands in a paragraph's lines, in the order of the text. */
export type Inline = TextInline | TabInline | BreakInline | PictureInline | EquationInline;

interface InlineBase {
  /** The place in the paragraph's text. */
  readonly from: number;
  readonly to: number;
  readonly node: ModelTreeNode | undefined;
  readonly look: FontString;
}

/** Text in one formatting. */
export interface TextInline extends InlineBase {
  readonly kind: "text";
  /** Whether the text is not the node's own value: a field's result, a hyphen. */
  readonly isComputed: boolean;
  /** What shows in place of its one character. Places in the text then hold whatever number a note has on a page. */
  readonly shown?: string;
}

export interface TabInline extends InlineBase {
  readonly kind: "tab";
  /** Where it leads, if it says so itself. */
  readonly stop: TabNode["stop"];
}

export interface BreakInline extends InlineBase {
  readonly kind: "break";
  readonly type: BreakType;
}

/** A picture that stands in the line like a character. */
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
