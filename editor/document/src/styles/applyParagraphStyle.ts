import { assertIsDefined } from "@zorvy/utils";
import type { ModelTreeNode, ParagraphNode } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { isSameData } from "../editing/canJoinTexts.ts";
import { command } from "../editing/command.ts";
import { edit } from "../editing/TrackingSwitch.ts";
import { isFormattable, removableFormattingOf } from "../formatting/formatText.ts";
import { createRemoval } from "../instructions/snapshots.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { paragraphsToFormat } from "../positions/selectedNodes.ts";
import { importStyle } from "./importStyle.ts";

/**
 * Gives the selected paragraphs a style. Removes direct formatting that all text of a paragraph has in common, because
 * it would override the style. If the paragraph has the style already, removes all direct formatting. The level in the
 * outline always comes from the style.
 */
export const applyParagraphStyle = command({ actionName: "applyParagraphStyle" }, (key: string) => {
  const { styles } = commandManager.document;
  const named = styles.getById(key);
  const style = named?.type === "paragraph" ? named : importStyle("paragraph", key);
  assertIsDefined(style, "Attempt to apply not existing style");
  const styleId = style === styles.getDefault("paragraph") ? undefined : style.styleId;
  for (const paragraph of paragraphsToFormat()) {
    const runs = formattableNodesOf(paragraph);
    const shared = paragraph.styleId === style.styleId ? undefined : commonFormattingKeysOf(paragraph);
    for (const run of runs) {
      const keys = Object.keys(removableFormattingOf(run)).filter((key) => shared?.includes(key) ?? true);
      if (keys.length) edit().updateRunStyles(run, createRemoval(keys), false);
    }
    // A paragraph that was removed from the list of its old style can join the list of the new one.
    const hasLeftList = paragraph.styles.ownStyles.getOwnParagraphStyle("numPr.numId") === 0;
    const changes = { styleId, outlineLvl: undefined, ...(hasLeftList && { numPr: undefined }) };
    edit().updateParagraphStyles(paragraph, changes);
  }
  editorSelection.typingState = { ...editorSelection.typingState, runProps: undefined };
});

/** Returns the nodes of a paragraph that are displayed in a font, including the paragraph mark. */
export function formattableNodesOf(paragraph: ParagraphNode): Set<ModelTreeNode> {
  return new Set([...paragraph.effectiveChildren, paragraph.glyphNode].filter(isFormattable));
}

/** Returns the properties that are equal in all runs of a paragraph, or those of the paragraph mark if it is empty. */
export function commonFormattingKeysOf(paragraph: ParagraphNode): string[] {
  const texts = [...formattableNodesOf(paragraph)].filter((run) => !run.isSentinel && run.length > 0);
  const [first = removableFormattingOf(paragraph.glyphNode), ...others] = texts.map((run) =>
    removableFormattingOf(run),
  );
  return Object.keys(first).filter((key) => others.every((other) => isSameData(other[key], first[key])));
}
