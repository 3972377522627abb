import {
  ComplexFieldHyperlinkIdentity,
  type CursorLike,
  getOwnRunProps,
  hasVisibleContent,
  type Indentation,
  isTextNodeBase,
  type ModelTreeNode,
  ParagraphIdentity,
  ParagraphNode,
  type Snapshot,
  TabIdentity,
  TableIdentity,
  type TabStop,
  type TextNodeBase,
} from "@zorvy/zizove";
import { commandManager } from "../../editing/CommandManager.ts";
import { emptyParagraphLike } from "../../editing/emptyParagraphLike.ts";
import { blockBefore, markersIn } from "../../editing/markers.ts";
import type { EditOperations } from "../../editing/PlainCommands.ts";
import { edit, trackingSwitch } from "../../editing/TrackingSwitch.ts";
import { leaveFieldsAt, leaveLinks } from "../../fields/leaveFieldsAt.ts";
import { mergeFonts } from "../../formatting/FontStyle.ts";
import { normalizeData, toData } from "../../instructions/snapshots.ts";
import { leaveList } from "../../lists/leaveList.ts";
import { isListItem } from "../../lists/listDefinitions.ts";
import {
  cursorAfter,
  cursorBefore,
  endOf,
  isAtStartOfParagraph,
  startOf,
  toCaretPosition,
} from "../../positions/positions.ts";
import { isEditableInsertion, newRevision } from "../../tracking/newRevision.ts";
import { applyNextParagraphStyle } from "../../typing/applyNextParagraphStyle.ts";
import { runPropsOf, splitAtCaret } from "../../typing/insertion.ts";
import { effectiveRunProperties } from "../effectiveProperties.ts";
import { isEmptyParagraph } from "../wholeParagraphs.ts";

/** The tab stops of a paragraph, and its direct indents, which affect where tabs lead. */
export interface TabStops {
  readonly tabs?: readonly TabStop[] | undefined;
  readonly ind?: Indentation | undefined;
}

/** Nodes to insert or move. While changes are tracked, they are already marked as inserted. */
export interface Insertion {
  /** Whole paragraphs and tables. */
  readonly blocks: readonly ModelTreeNode[];
  /** The content after the blocks, which is inserted into the existing paragraph. */
  readonly leaves: readonly ModelTreeNode[];
  /** The displayed formatting of texts by their ids. The leaves keep it in a paragraph with another style. */
  readonly looks: ReadonlyMap<string, Snapshot>;
  /** The original paragraph of the leaves. If the target paragraph is otherwise empty, it gets the same formatting. */
  readonly model?: ParagraphNode;
  /** The tab stops for the tabs in the leaves. */
  readonly tabStops?: TabStops;
  /**
   * Whether the blocks are whole paragraphs, which aren't joined with the text before them and replace an empty
   * paragraph.
   */
  readonly staysApart?: boolean;
  /** Whether a section will end with one of the blocks. */
  readonly endsSection?: boolean;
  /** Whether a section will begin with the first block, so that the text before the caret stays separate. */
  readonly beginsSection?: boolean;
}

/**
 * Inserts content at a caret, within a command. Returns the positions before and after it. Text before the caret is
 * joined with the first paragraph, and gets its paragraph formatting.
 */
export function insertBlocks(caret: CursorLike, insertion: Insertion): [CursorLike, CursorLike] {
  const { blocks, leaves, looks, model, endsSection, beginsSection } = insertion;
  const staysApart = beginsSection ? !trackingSwitch.isTracking : insertion.staysApart && !endsSection;
  const isAtStart = isAtStartOfParagraph(caret);
  // A bookmark before all text of a paragraph stays with that text.
  const insertionNode =
    blocks.length && isAtStart
      ? caret.node.parent!.firstChild!
      : splitAtCaret(caret, { forParagraphs: blocks.length > 0 });
  const hasLink = [...blocks, ...leaves].flatMap(markersIn).some(ComplexFieldHyperlinkIdentity.is);
  const leavesAll = endsSection || blocks.some(TableIdentity.is);
  const next = leavesAll ? leaveFieldsAt(insertionNode) : hasLink ? leaveLinks(insertionNode) : insertionNode;
  const first = next.parent as ParagraphNode;
  if (staysApart && blocks.length && !leaves.length && (next === first.tail || isEmptyParagraph(first))) {
    return insertAfterParagraph(first, blocks);
  }
  const isSplit = blocks.length > 0 && next !== first.firstChild;
  const continuesText = isSplit && !beginsSection && ParagraphIdentity.is(blocks[0]);
  const start = commandManager.keep(cursorAfter(isSplit || !blocks.length ? next.prevSibling! : first.prevSibling!));
  const isMark = next === first.tail;
  const last = isSplit ? (edit().splitElement(next) as ParagraphNode) : first;
  const following = isMark ? last.tail! : next;

  insertAbove(last, blocks);
  const isAlike = model !== undefined && !hasVisibleContent(last);
  if (isAlike) copyParagraphFormatting(last, model);
  for (const leaf of leaves) editFor(leaf).addToElement(following, leaf, "prev");
  for (const leaf of isAlike ? [] : leaves) if (isTextNodeBase(leaf)) keepLook(leaf, looks.get(leaf._id));
  if (!isAlike && leaves.some(TabIdentity.is)) addTabStops(last, insertion.tabStops);
  const end = commandManager.keep(cursorBefore(following));

  if (continuesText) {
    copyParagraphFormatting(first, blocks[0] as ParagraphNode);
    edit().joinWithNext(first);
  }
  if (isSplit && TableIdentity.is(blocks.at(-1)) && !last.hasContent) {
    const below = last.nextSibling;
    if (ParagraphIdentity.is(below) && !below.hasContent) edit().deleteElement(last);
    else {
      if (!model) applyNextParagraphStyle(first, last);
      if (isListItem(last)) leaveList([last]);
    }
  }
  const isBeforeBlocks = blocks.length > 0 && !continuesText;
  return [
    isBeforeBlocks ? startOf(blocks[0]!) : toCaretPosition(cursorBefore(start.cursor.node.nextSibling!)),
    toCaretPosition(end.cursor),
  ];
}

function insertAbove(next: ModelTreeNode, blocks: readonly ModelTreeNode[]): void {
  for (const block of blocks) {
    // In files, two tables without a paragraph between them would be joined.
    if (TableIdentity.is(block) && TableIdentity.is(blockBefore(next))) {
      edit().addToElement(next, new ParagraphNode(), "prev");
    }
    editFor(block).addToElement(next, block, "prev");
  }
}

/** Inserts whole paragraphs and tables after a paragraph, or replaces the paragraph if it is empty. */
function insertAfterParagraph(paragraph: ParagraphNode, blocks: readonly ModelTreeNode[]): [CursorLike, CursorLike] {
  const end = blocks.at(-1)!;
  const last = ParagraphIdentity.is(end) ? end : undefined;
  // The last mark of a story can't be moved, and a table must be followed by a paragraph.
  const line = isEmptyParagraph(paragraph)
    ? paragraph
    : paragraph.isLastInParent || !last
      ? edit().addToElement(paragraph, last ? emptyParagraphLike(last) : new ParagraphNode())
      : undefined;
  insertAbove(line ?? paragraph.nextSibling!, blocks);
  if (line && last) {
    if (!hasVisibleContent(last)) copyParagraphFormatting(line, last);
    const { ins, del } = last.tail!;
    // The existing paragraph already has a mark, so the inserted one is deleted without a revision, whoever has written
    // it.
    if (trackingSwitch.isTracking && ins && !del && !isEditableInsertion(ins))
      trackingSwitch.plain.setNodeAsProperty(last.tail!, newRevision(), ["ins"]);
    edit().joinWithNext(last);
  }
  const [first, final] = [blocks[0]!, last ?? line!].map((block) => (block.destroyed ? line! : block));
  return [startOf(first!), endOf(final!)];
}

function editFor(node: ModelTreeNode): EditOperations {
  return node.hasRoot ? trackingSwitch.plain : edit();
}

function keepLook(text: TextNodeBase, formatting: Snapshot = {}): void {
  const shown = effectiveRunProperties(text.styles);
  const lost = Object.entries(formatting).filter(
    ([key, value]) => JSON.stringify(value) !== JSON.stringify(shown[key]),
  );
  if (!lost.length) return;
  const rPr: Snapshot = Object.fromEntries(lost);
  if (rPr.rFonts) rPr.rFonts = mergeFonts(getOwnRunProps(text)?.rFonts, rPr.rFonts);
  edit().updateRunStyles(text, rPr, false);
}

/** Adds tab stops so that pasted tabs lead to the same positions as in their original paragraph. */
function addTabStops(paragraph: ParagraphNode, { tabs = [], ind }: TabStops = {}): void {
  if (!tabs.length) return;
  const own: readonly TabStop[] = paragraph.styles.ownStyles.getOwnParagraphStyle("tabs") ?? [];
  const missing = tabs.filter(({ pos }) => !paragraph.tabs?.some((stop) => stop.pos === pos));
  const merged = [...own.filter(({ pos }) => !missing.some((stop) => stop.pos === pos)), ...missing];
  if (missing.length) edit().updateParagraphStyles(paragraph, { tabs: merged.sort((a, b) => a.pos - b.pos) }, false);
  if (ind) edit().updateParagraphStyles(paragraph, { ind });
}

function copyParagraphFormatting(paragraph: ParagraphNode, model: ParagraphNode): void {
  const [own, wanted] = [paragraph, model].map(
    ({ styles }) => (normalizeData(toData(styles.ownStyles.getPPr())) ?? {}) as Snapshot,
  );
  const keys = Object.keys({ ...own, ...wanted }).filter((key) => key !== "unsupported");
  edit().updateParagraphStyles(paragraph, Object.fromEntries(keys.map((key) => [key, wanted![key]])), false);
  if (!trackingSwitch.isTracking) edit().resetRunStyles(paragraph.glyphNode, runPropsOf(model.glyphNode));
}
