import { assertIsDefined } from "@zorvy/utils";
import type { ModelTreeNode, ParagraphNode } from "@zorvy/zizove";
import { commandManager } from "../editing/CommandManager.ts";
import { isSameData } from "../editing/canJoin.ts";
import { command } from "../editing/command.ts";
import { edit } from "../editing/TrackingSwitch.ts";
import { formattingIn, isFormattable } from "../formatting/formatText.ts";
import { removalOf } from "../instructions/snapshots.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { paragraphsToFormat } from "../places/selectedNodes.ts";
import { importStyle } from "./importStyle.ts";

/**
 * Gives the selected paragraphs a style. What all of a paragraph's text says itself would hide the style, and goes;
 * single words keep their look, unless the paragraph has the style already.
 */
export const applyParagraphStyle = command({ actionName: "applyParagraphStyle" }, (key: string) => {
  const { styles } = commandManager.document;
  const named = styles.getById(key);
  const style = named?.type === "paragraph" ? named : importStyle("paragraph", key);
  assertIsDefined(style, "Attempt to apply not existing style");
  const styleId = style === styles.getDefault("paragraph") ? undefined : style.styleId;
  for (const paragraph of paragraphsToFormat()) {
    const runs = formattableIn(paragraph);
    const shared = paragraph.styleId === style.styleId ? undefined : sharedKeysOf(paragraph);
    for (const run of runs) {
      const keys = Object.keys(formattingIn(run)).filter((key) => shared?.includes(key) ?? true);
      if (keys.length) edit().updateRunStyles(run, removalOf(keys), false);
    }
    // A paragraph that was taken out of its style's list may come into that of the new one.
    const hasLeftList = paragraph.styles.ownStyles.getOwnParagraphStyle("numPr.numId") === 0;
    edit().updateParagraphStyles(paragraph, { styleId, ...(hasLeftList && { numPr: undefined }) });
  }
  editorSelection.next = { ...editorSelection.next, look: undefined };
});

/** What shows in a font in a paragraph, with its mark. */
export function formattableIn(paragraph: ParagraphNode): Set<ModelTreeNode> {
  return new Set([...paragraph.effectiveChildren, paragraph.glyphNode].filter(isFormattable));
}

/** The properties in which all runs of a paragraph agree. Of an empty paragraph, those of its mark. */
export function sharedKeysOf(paragraph: ParagraphNode): string[] {
  const texts = [...formattableIn(paragraph)].filter((run) => !run.isSentinel && run.length > 0);
  const [first = formattingIn(paragraph.glyphNode), ...others] = texts.map((run) => formattingIn(run));
  return Object.keys(first).filter((key) => others.every((other) => isSameData(other[key], first[key])));
}
