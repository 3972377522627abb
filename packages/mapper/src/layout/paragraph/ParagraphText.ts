import type { FontString, ModelTreeNode } from "@zorvy/zizove";
import type { FigureLayout } from "../PageLayout.ts";
import type { Inline } from "./Inline.ts";
import type { ParagraphFormat } from "./ParagraphFormat.ts";

/** What the layout knows of a paragraph, whatever its width and its place: read once. */
export interface ParagraphText {
  readonly format: ParagraphFormat;
  /** One character for everything that stands in the lines; tabs, breaks and pictures have characters of their own. */
  readonly text: string;
  readonly inlines: readonly Inline[];
  readonly mark: ModelTreeNode;
  /** How the mark is formatted, which decides the height of an empty line. */
  readonly markLook: FontString;
  /** The label of a list paragraph. */
  readonly label: LabelText | undefined;
  /** Floating pictures with their places in the text. */
  readonly anchors: readonly Anchor[];
  /** Whether the text is another on each page. */
  readonly isPerPage: boolean;
}

export interface LabelText {
  readonly text: string;
  readonly look: FontString;
  readonly width: number;
  readonly spaceWidth: number;
  /** What stands between the label and the text: "tab", "space" or "nothing". */
  readonly suffix: string;
  readonly alignment: string;
}

export interface Anchor {
  readonly at: number;
  readonly node: ModelTreeNode;
  readonly figure?: FigureLayout;
}
