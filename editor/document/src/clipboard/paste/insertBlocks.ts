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
import type { EditOperations } from "../../editing/PlainCommands.ts";
import { blockBefore, marksIn } from "../../editing/pairs.ts";
import { edit, trackingSwitch } from "../../editing/TrackingSwitch.ts";
import { leaveFields, leaveLinks } from "../../fields/leaveFields.ts";
import { withShownFont } from "../../formatting/FontStyle.ts";
import { essenceOf, toData } from "../../instructions/snapshots.ts";
import { leaveList } from "../../lists/leaveList.ts";
import { isListItem } from "../../lists/listDefinitions.ts";
import { before, behind, endOf, isAtStartOfParagraph, startOf, toCaret } from "../../places/places.ts";
import { isWritten, newRevision } from "../../tracking/newRevision.ts";
import { applyNextParagraphStyle } from "../../typing/applyNextParagraphStyle.ts";
import { makeRoomAt, runPropsOf } from "../../typing/insertion.ts";
import { effectiveRunProperties } from "../effectiveProperties.ts";
import { isEmpty } from "../wholeParagraphs.ts";

/** The tab stops of a paragraph, and its own indents, from which its lines begin. */
export interface TabStops {
  readonly tabs?: readonly TabStop[] | undefined;
  readonly ind?: Indentation | undefined;
}

/** Nodes that are new, or that are to be moved. While changes are tracked, these are marked as inserted already. */
export interface Insertion {
  /** Whole paragraphs and tables. */
  readonly blocks: readonly ModelTreeNode[];
  /** What follows them in the paragraph that is there. */
  readonly leaves: readonly ModelTreeNode[];
  /** How texts show, by their ids. The leaves keep that in a paragraph of another style. */
  readonly looks: ReadonlyMap<string, Snapshot>;
  /** The paragraph that the leaves come from. Where they are all that the one at the caret has, that takes after it. */
  readonly model?: ParagraphNode;
  /** Where the tabs among the leaves lead. */
  readonly tabStops?: TabStops;
  /**
   * The blocks are whole paragraphs: they don't go on with the text in front of them, and an empty paragraph gives way
   * to them.
   */
  readonly staysApart?: boolean;
  /** Whether a section is going to end with one of the blocks. */
  readonly endsSection?: boolean;
  /** Whether a section is going to begin with the first block, so that the text before the caret ends there. */
  readonly beginsSection?: boolean;
}

/**
 * Puts content at a caret, within a command, and returns the places before and behind it. Text before the caret goes on
 * with the first paragraph, and looks like that one.
 */
export function insertBlocks(caret: CursorLike, insertion: Insertion): [CursorLike, CursorLike] {
  const { blocks, leaves, looks, model, endsSection, beginsSection } = insertion;
  const staysApart = beginsSection ? !trackingSwitch.isTracking : insertion.staysApart && !endsSection;
  const isAtStart = isAtStartOfParagraph(caret);
  // A bookmark before all the text of a paragraph stays with that text.
  const room =
    blocks.length && isAtStart
      ? caret.node.parent!.firstChild!
      : makeRoomAt(caret, { forParagraphs: blocks.length > 0 });
  const hasLink = [...blocks, ...leaves].flatMap(marksIn).some(ComplexFieldHyperlinkIdentity.is);
  const leavesAll = endsSection || blocks.some(TableIdentity.is);
  const next = leavesAll ? leaveFields(room) : hasLink ? leaveLinks(room) : room;
  const first = next.parent as ParagraphNode;
  if (staysApart && blocks.length && !leaves.length && (next === first.tail || isEmpty(first))) {
    return insertBehind(first, blocks);
  }
  const isSplit = blocks.length > 0 && next !== first.firstChild;
  const continuesText = isSplit && !beginsSection && ParagraphIdentity.is(blocks[0]);
  const start = commandManager.keep(behind(isSplit || !blocks.length ? next.prevSibling! : first.prevSibling!));
  const isMark = next === first.tail;
  const last = isSplit ? (edit().splitElement(next) as ParagraphNode) : first;
  const following = isMark ? last.tail! : next;

  insertAbove(last, blocks);
  const isAlike = model !== undefined && !hasVisibleContent(last);
  if (isAlike) takeAfter(last, model);
  for (const leaf of leaves) editFor(leaf).addToElement(following, leaf, "prev");
  for (const leaf of isAlike ? [] : leaves) if (isTextNodeBase(leaf)) keepLook(leaf, looks.get(leaf._id));
  if (!isAlike && leaves.some(TabIdentity.is)) addTabStops(last, insertion.tabStops);
  const end = commandManager.keep(before(following));

  if (continuesText) {
    takeAfter(first, blocks[0] as ParagraphNode);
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
  return [isBeforeBlocks ? startOf(blocks[0]!) : toCaret(before(start.cursor.node.nextSibling!)), toCaret(end.cursor)];
}

function insertAbove(next: ModelTreeNode, blocks: readonly ModelTreeNode[]): void {
  for (const block of blocks) {
    // Files can't tell two tables apart that have no paragraph between them.
    if (TableIdentity.is(block) && TableIdentity.is(blockBefore(next))) {
      edit().addToElement(next, new ParagraphNode(), "prev");
    }
    editFor(block).addToElement(next, block, "prev");
  }
}

/** Puts whole paragraphs and tables behind a paragraph, or in its place where it is empty. */
function insertBehind(paragraph: ParagraphNode, blocks: readonly ModelTreeNode[]): [CursorLike, CursorLike] {
  const end = blocks.at(-1)!;
  const last = ParagraphIdentity.is(end) ? end : undefined;
  // The last mark of a text stays where it is, and a table is followed by a line of its own.
  const line = isEmpty(paragraph)
    ? paragraph
    : paragraph.isLastInParent || !last
      ? edit().addToElement(paragraph, last ? emptyParagraphLike(last) : new ParagraphNode())
      : undefined;
  insertAbove(line ?? paragraph.nextSibling!, blocks);
  if (line && last) {
    if (!hasVisibleContent(last)) takeAfter(line, last);
    const { ins, del } = last.tail!;
    // The line has a mark. So the one goes for good that came along with a new paragraph, whoever has written that.
    if (trackingSwitch.isTracking && ins && !del && !isWritten(ins))
      trackingSwitch.plain.setNodeAsProperty(last.tail!, newRevision(), ["ins"]);
    edit().joinWithNext(last);
  }
  const [first, final] = [blocks[0]!, last ?? line!].map((block) => (block.destroyed ? line! : block));
  return [startOf(first!), endOf(final!)];
}

function editFor(node: ModelTreeNode): EditOperations {
  return node.hasRoot ? trackingSwitch.plain : edit();
}

function keepLook(text: TextNodeBase, look: Snapshot = {}): void {
  const shown = effectiveRunProperties(text.styles);
  const lost = Object.entries(look).filter(([key, value]) => JSON.stringify(value) !== JSON.stringify(shown[key]));
  if (!lost.length) return;
  const rPr: Snapshot = Object.fromEntries(lost);
  if (rPr.rFonts) rPr.rFonts = withShownFont(getOwnRunProps(text)?.rFonts, rPr.rFonts);
  edit().updateRunStyles(text, rPr, false);
}

/** Tabs lead where they did in the paragraph that they come from. */
function addTabStops(paragraph: ParagraphNode, { tabs = [], ind }: TabStops = {}): void {
  if (!tabs.length) return;
  const own: readonly TabStop[] = paragraph.styles.ownStyles.getOwnParagraphStyle("tabs") ?? [];
  const missing = tabs.filter(({ pos }) => !paragraph.tabs?.some((stop) => stop.pos === pos));
  const merged = [...own.filter(({ pos }) => !missing.some((stop) => stop.pos === pos)), ...missing];
  if (missing.length) edit().updateParagraphStyles(paragraph, { tabs: merged.sort((a, b) => a.pos - b.pos) }, false);
  if (ind) edit().updateParagraphStyles(paragraph, { ind });
}

function takeAfter(paragraph: ParagraphNode, model: ParagraphNode): void {
  const [own, wanted] = [paragraph, model].map(
    ({ styles }) => (essenceOf(toData(styles.ownStyles.getPPr())) ?? {}) as Snapshot,
  );
  const keys = Object.keys({ ...own, ...wanted }).filter((key) => key !== "unsupported");
  edit().updateParagraphStyles(paragraph, Object.fromEntries(keys.map((key) => [key, wanted![key]])), false);
  if (!trackingSwitch.isTracking) edit().resetRunStyles(paragraph.glyphNode, runPropsOf(model.glyphNode));
}
