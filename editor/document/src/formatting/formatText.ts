import { pickDefined } from "@zorvy/utils";
import {
  ComplexFieldHyperlinkIdentity,
  findRenderStyleWith,
  getOwnRunProps,
  isHiddenByRevision,
  isTextNodeBase,
  type ModelTreeNode,
  type Range,
  type RunProps,
  type Snapshot,
  UnsupportedRunChildIdentity,
} from "@zorvy/zizove";
import { command } from "../editing/command.ts";
import { splitTextAtRangeEdges } from "../editing/splitText.ts";
import { edit } from "../editing/TrackingSwitch.ts";
import { createRemoval, toData } from "../instructions/snapshots.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { isAtEndOfParagraph, paragraphOf, startOf, toCaretPosition } from "../positions/positions.ts";
import { compareCursors } from "../positions/rangeBetween.ts";
import { leavesIn, paragraphsToFormat } from "../positions/selectedNodes.ts";
import { commonValues } from "../selection/SelectionSummary.ts";
import { typingProps } from "../typing/insertion.ts";
import { type FontStyle, fontStyleOf, toRunProps } from "./FontStyle.ts";
import { selectedFontStyles } from "./SelectionFontStyleStore.ts";

/** Run properties that don't count as formatting. */
const notFormatting = new Set(["_typeName", "lang", "noProof", "rtl", "vanish"]);

/** Paragraph properties that clearing the formatting preserves. */
const notLook = new Set("_typeName styleId numPr outlineLvl pageBreakBefore framePr unsupported".split(" "));

/** Changes the formatting of the selected text or, at a caret, of the text typed next. */
export const formatText = command({ actionName: "formatText" }, (change: Partial<FontStyle>) => {
  changeRunProps((run, own) => {
    const inherited = fontStyleOf(findRenderStyleWith(run, { styleId: own?.styleId }));
    return toRunProps(change, inherited, own);
  });
});

/** Sets a value for the whole selection, or removes it if the whole selection has it already. */
export function toggleFontStyle<Key extends keyof FontStyle>(key: Key, on: FontStyle[Key], off: FontStyle[Key]): void {
  formatText({ [key]: commonValues(selectedFontStyles())[key] === on ? off : on });
}

/**
 * Removes the direct formatting of the selected text, and of paragraphs that are completely selected or contain the
 * caret.
 */
export const clearFormatting = command({ actionName: "clearFormatting" }, () => {
  const runs = new Set(changeRunProps((run, own) => createRemoval(Object.keys(removableFormattingOf(run, own)))));
  for (const paragraph of paragraphsToFormat()) {
    if (!editorSelection.caret && !runs.has(paragraph.effectiveGlyphNode)) continue;
    const own = Object.keys(toData(paragraph.styles.ownStyles.getPPr()) ?? {}).filter((key) => !notLook.has(key));
    if (own.length) edit().updateParagraphStyles(paragraph, createRemoval(own), false);
  }
});

/**
 * Returns the run properties that clearing the formatting removes. Links and note references keep their character
 * style.
 */
export function removableFormattingOf(run: ModelTreeNode, own: unknown = getOwnRunProps(run)): Snapshot {
  const isLink = run.hasAnchorMeta && run.anchorMeta.findRef(ComplexFieldHyperlinkIdentity.is);
  const keepsStyle = isLink || !isTextNodeBase(run);
  const entries = Object.entries(toData(own) ?? {});
  return Object.fromEntries(entries.filter(([key]) => !notFormatting.has(key) && !(keepsStyle && key === "styleId")));
}

/** Whether a node is displayed in a font: text, a paragraph mark or a note reference. */
export function isFormattable(node: ModelTreeNode): boolean {
  return (isTextNodeBase(node) || (UnsupportedRunChildIdentity.is(node) && !node.figure)) && !isHiddenByRevision(node);
}

/** Returns the changed nodes. */
function changeRunProps(changeOf: (run: ModelTreeNode, own: RunProps | undefined) => Snapshot): ModelTreeNode[] {
  const { caret, ranges, typingState: next } = editorSelection;
  if (caret) {
    const own = typingProps();
    editorSelection.typingState = { ...next, runProps: pickDefined({ ...own, ...changeOf(caret.node, own) }) };
  }
  // Each change invalidates the inherited properties of all runs, so all changes are computed before the first is
  // applied.
  const changes = ranges.flatMap(runsIn).map((run) => [run, changeOf(run, getOwnRunProps(run))] as const);
  for (const [run, rPr] of changes) edit().updateRunStyles(run, rPr, false);
  return changes.map(([run]) => run);
}

/**
 * Includes the paragraph mark if all of the paragraph's text is in the range, because list labels and empty paragraphs
 * have its formatting.
 */
function runsIn(range: Range): ModelTreeNode[] {
  if (range.isCellRange) return [...leavesIn(range)].filter(isFormattable);
  const last = paragraphOf(range.to);
  const hasAll = isAtEndOfParagraph(range.to) && compareCursors(toCaretPosition(range.from), startOf(last)) <= 0;
  const runs = new Set(range.isCaret ? [] : leavesIn(splitTextAtRangeEdges(range)));
  if (hasAll) runs.add(last.effectiveGlyphNode);
  return [...runs].filter(isFormattable);
}
