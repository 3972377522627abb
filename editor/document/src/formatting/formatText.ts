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
import { removalOf, toData } from "../instructions/snapshots.ts";
import { editorSelection } from "../places/EditorSelection.ts";
import { isAtEndOfParagraph, paragraphOf, startOf, toCaret } from "../places/places.ts";
import { comparePlaces } from "../places/rangeBetween.ts";
import { leavesIn, paragraphsToFormat } from "../places/selectedNodes.ts";
import { commonValues } from "../selection/SelectionSummary.ts";
import { typingProps } from "../typing/insertion.ts";
import { type FontStyle, fontStyleOf, toRunProps } from "./FontStyle.ts";
import { selectedFontStyles } from "./SelectionFontStyleStore.ts";

/** What a run says of itself that is no part of its look. */
const notFormatting = new Set(["_typeName", "lang", "noProof", "rtl", "vanish"]);

/** What a paragraph says of itself that is no part of its look. */
const notLook = new Set("_typeName styleId numPr outlineLvl pageBreakBefore framePr unsupported".split(" "));

/** Changes the formatting of the selected text; at a caret, of what is typed there next. */
export const formatText = command({ actionName: "formatText" }, (change: Partial<FontStyle>) => {
  changeRunProps((run, own) => {
    const inherited = fontStyleOf(findRenderStyleWith(run, { styleId: own?.styleId }));
    return toRunProps(change, inherited, own);
  });
});

/** Gives all of the selection a value, or takes it away where all of it has that already. */
export function toggleFontStyle<Key extends keyof FontStyle>(key: Key, on: FontStyle[Key], off: FontStyle[Key]): void {
  formatText({ [key]: commonValues(selectedFontStyles())[key] === on ? off : on });
}

/**
 * Makes the selected text look as the style of its paragraph says, and so the paragraphs of which all is selected, or
 * in which the caret is.
 */
export const clearFormatting = command({ actionName: "clearFormatting" }, () => {
  const runs = new Set(changeRunProps((run, own) => removalOf(Object.keys(formattingIn(run, own)))));
  for (const paragraph of paragraphsToFormat()) {
    if (!editorSelection.caret && !runs.has(paragraph.effectiveGlyphNode)) continue;
    const own = Object.keys(toData(paragraph.styles.ownStyles.getPPr()) ?? {}).filter((key) => !notLook.has(key));
    if (own.length) edit().updateParagraphStyles(paragraph, removalOf(own), false);
  }
});

/**
 * The properties of a run that clearing takes away. A link and the mark of a note keep the style that makes them one.
 */
export function formattingIn(run: ModelTreeNode, own: unknown = getOwnRunProps(run)): Snapshot {
  const isLink = run.hasAnchorMeta && run.anchorMeta.findRef(ComplexFieldHyperlinkIdentity.is);
  const keepsStyle = isLink || !isTextNodeBase(run);
  const entries = Object.entries(toData(own) ?? {});
  return Object.fromEntries(entries.filter(([key]) => !notFormatting.has(key) && !(keepsStyle && key === "styleId")));
}

/** Whether a node shows in a font: text, the mark of a paragraph or of a note. */
export function isFormattable(node: ModelTreeNode): boolean {
  return (isTextNodeBase(node) || (UnsupportedRunChildIdentity.is(node) && !node.figure)) && !isHiddenByRevision(node);
}

/** Returns what has been changed. */
function changeRunProps(changeOf: (run: ModelTreeNode, own: RunProps | undefined) => Snapshot): ModelTreeNode[] {
  const { caret, ranges, next } = editorSelection;
  if (caret) {
    const own = typingProps();
    editorSelection.next = { ...next, look: pickDefined({ ...own, ...changeOf(caret.node, own) }) };
  }
  // Every change makes the document forget what its runs inherit, so all are worked out before the first is made.
  const changes = ranges.flatMap(runsIn).map((run) => [run, changeOf(run, getOwnRunProps(run))] as const);
  for (const [run, rPr] of changes) edit().updateRunStyles(run, rPr, false);
  return changes.map(([run]) => run);
}

/** A paragraph's mark goes with all of its text: the label of a list item looks like it, and so does an empty line. */
function runsIn(range: Range): ModelTreeNode[] {
  if (range.isCellRange) return [...leavesIn(range)].filter(isFormattable);
  const last = paragraphOf(range.to);
  const hasAll = isAtEndOfParagraph(range.to) && comparePlaces(toCaret(range.from), startOf(last)) <= 0;
  const runs = new Set(range.isCaret ? [] : leavesIn(splitTextAtRangeEdges(range)));
  if (hasAll) runs.add(last.effectiveGlyphNode);
  return [...runs].filter(isFormattable);
}
