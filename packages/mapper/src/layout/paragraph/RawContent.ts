import type { FigureNode, ModelTreeNode } from "@zorvy/zizove";
import type { NoteMark } from "../document/NoteMarks.ts";
import type { FigureLayout } from "../PageLayout.ts";

/** Tells what shows of the elements in a paragraph that the model keeps raw. */
export interface RawContent {
  markOf(node: ModelTreeNode): NoteMark | undefined;
  layOutFigure(figure: FigureNode): FigureLayout;
}
