import type { FigureNode, ModelTreeNode } from "@zorvy/zizove";
import type { NoteMark } from "../document/NoteMarks.ts";
import type { FigureLayout } from "../PageLayout.ts";

/** Returns the displayed content of unsupported elements in a paragraph. */
export interface UnsupportedContentReader {
  markOf(node: ModelTreeNode): NoteMark | undefined;
  layOutFigure(figure: FigureNode): FigureLayout;
}
