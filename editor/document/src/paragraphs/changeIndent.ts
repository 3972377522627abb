import { clamp } from "@zorvy/utils";
import type { ParagraphNode } from "@zorvy/zizove";
import { command } from "../editing/command.ts";
import { changeListLevel } from "../lists/changeListLevel.ts";
import { indentStepOf, maxStartIndentOf } from "../lists/indentLimits.ts";
import { indentList, isFirstOfList } from "../lists/indentList.ts";
import { isListItem } from "../lists/listDefinitions.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { isAtStartOfParagraph } from "../positions/positions.ts";
import { paragraphsToFormat } from "../positions/selectedNodes.ts";
import { changeParagraphs } from "./formatParagraphs.ts";
import type { ParagraphSettings } from "./ParagraphSettings.ts";

/** 1 increases the indent, -1 decreases it. */
export type IndentDirection = 1 | -1;

type Indents = Partial<Pick<ParagraphSettings, "indentStart" | "firstLineHanging">>;

/**
 * Returns what indenting affects with the present selection: a whole list, the level of some items, or only the
 * paragraphs.
 */
export function findIndentTarget(): "list" | "level" | "paragraphs" {
  const { caret, first, kind } = editorSelection;
  if (kind === "cells" || kind === "picture") return "paragraphs";
  const isAtStart = isAtStartOfParagraph(first.from);
  if (caret && !isAtStart) return "paragraphs";
  const paragraphs = paragraphsToFormat();
  if (!paragraphs.every(isListItem)) return "paragraphs";
  return isAtStart && isFirstOfList(paragraphs[0]!) ? "list" : "level";
}

/** Changes the indent by one step. The Tab key can also change the first-line indent, unlike the buttons. */
export const changeIndent = command(
  { actionName: "changeIndent" },
  (direction: IndentDirection, source: "button" | "tab" = "button") => {
    const target = findIndentTarget();
    const paragraphs = paragraphsToFormat();
    if (target === "list") return indentList(paragraphs[0]!, direction);
    if (target === "level") return changeListLevel(paragraphs, direction);
    const shouldChangeFirstLineFirstly = paragraphs.length === 1 && isAtStartOfParagraph(editorSelection.first.from);
    changeParagraphs(paragraphs, (paragraph) => {
      const amount = direction * indentStepOf(paragraph);
      // The label of a list item occupies the space of the hanging indent.
      return source === "tab" && !isListItem(paragraph)
        ? indentsAfterTab(paragraph, amount, shouldChangeFirstLineFirstly)
        : indentsAfterShift(paragraph, amount);
    });
  },
);

function indentsAfterTab(paragraph: ParagraphNode, amount: number, shouldChangeFirstLineFirstly: boolean): Indents {
  const { start, firstLineHanging: firstLine } = paragraph.ind;
  if (firstLine > 0 ? amount <= firstLine : firstLine < 0 && amount <= 0) {
    return { indentStart: shifted(paragraph, amount, 0), firstLineHanging: 0 };
  }
  if (amount > 0 && shouldChangeFirstLineFirstly && !firstLine) {
    return { firstLineHanging: shifted(paragraph, amount, 0) - start };
  }
  return indentsAfterShift(paragraph, amount);
}

function indentsAfterShift(paragraph: ParagraphNode, amount: number): Indents {
  return { indentStart: shifted(paragraph, amount, paragraph.ind.firstLineHanging) };
}

/**
 * Returns the new left indent. It never moves a line out of the column, but one that is already outside isn't moved
 * back.
 */
function shifted(paragraph: ParagraphNode, amount: number, firstLine: number): number {
  const { start } = paragraph.ind;
  const [least, most] = [Math.max(0, -firstLine), maxStartIndentOf(paragraph) - Math.max(0, firstLine)];
  return clamp(start + amount, Math.min(start, least), Math.max(start, most));
}
