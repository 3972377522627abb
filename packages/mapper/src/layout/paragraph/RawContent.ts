import type { FieldLockNode, FigureNode, ModelTreeNode } from "@zorvy/zizove";
import type { NoteMark } from "../document/NoteMarks.ts";
import type { FigureLayout } from "../PageLayout.ts";

/** Tells what shows of raw elements in a paragraph, and of fields that are to show another result than theirs. */
export interface RawContent {
  markOf(node: ModelTreeNode): NoteMark | undefined;
  resultOf(field: FieldLockNode): string | undefined;
  layOutFigure(figure: FigureNode): FigureLayout;
}
