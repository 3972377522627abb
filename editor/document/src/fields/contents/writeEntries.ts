import { textMeasurer } from "@zorvy/graphics";
import { sum } from "@zorvy/utils";
import {
  type BlockResult,
  BreakIdentity,
  BreakNode,
  ComplexFieldHyperlink,
  FieldLockNode,
  type ModelTreeNode,
  modelNodeRegistry,
  nodesBetween,
  PageReference,
  ParagraphIdentity,
  type ParagraphNode,
  Range,
  type ResultInline,
  type ResultParagraph,
  type Snapshot,
  TabNode,
  type TabStop,
  TextIdentity,
  TextNode,
  TocIdentity,
  type TocNode,
} from "@zorvy/zizove";
import { edit, trackingSwitch } from "../../editing/TrackingSwitch.ts";
import { toWholeTwips } from "../../editing/toWholeTwips.ts";
import { createFormattingRemoval } from "../../paragraphs/createFormattingRemoval.ts";
import { availableWidth } from "../../positions/availableWidth.ts";
import { editorSelection } from "../../positions/EditorSelection.ts";
import {
  characterBefore,
  cursorAfter,
  cursorBefore,
  isAtEndOfParagraph,
  isAtStartOfParagraph,
  paragraphMarkBefore,
  startOf,
} from "../../positions/positions.ts";
import { ensureUniqueStyle } from "../../styles/ensureUniqueStyle.ts";
import { importStyle } from "../../styles/importStyle.ts";
import { deleteRange } from "../../typing/deleteRange.ts";
import { runPropsOf } from "../../typing/insertion.ts";
import { withRunProps } from "../../typing/typeText.ts";
import { ensureParagraphBookmark } from "../ensureParagraphBookmark.ts";
import { edgeTabStop, entryParagraphsOf, pageTabStopOf, styledPageTabStop } from "./entries.ts";
import { findChanges, type LineChange } from "./findChanges.ts";

/** Whether the entries are siblings. A table of contents that spans cells or sections can't be replaced. */
export function hasSiblingEntries(contents: TocNode): boolean {
  return ParagraphIdentity.is(contents.parent) && lastParagraphOf(contents)?.parent === contents.parent.parent;
}

/**
 * Updates the entries of a table of contents, within a command. Correct lines stay unchanged unless `rebuild` is true.
 */
export function writeEntries(contents: TocNode, { nodes: entries, isEmpty }: BlockResult, rebuild?: boolean): void {
  const { caret } = editorSelection;
  const oldLines = entryParagraphsOf(contents);
  const caretLine = oldLines.indexOf(caret?.node.parent as ParagraphNode);
  const width = availableWidth(contents);
  const oldStop = oldLines.map((line) => pageTabStopOf(line, width)).find(Boolean);
  const edgeStop = edgeTabStop(contents, oldStop ? oldStop.leader : "dot");
  prepareBoundaries(contents);
  const write = (entry: ResultParagraph, writer: EntryWriter) => {
    const paragraph = writer.paragraph;
    const style = isEmpty ? undefined : ensureUniqueStyle(entry.paragraphStyle);
    const tabs = endsWithPageTab(entry.children) && !styledPageTabStop(style, width) ? [edgeStop] : undefined;
    const isNew = entry.operation.formatting === "initialize";
    edit().updateParagraphStyles(
      paragraph,
      { ...(isNew && createFormattingRemoval(paragraph)), styleId: style?.styleId, tabs },
      false,
    );
    if (isNew) edit().resetRunStyles(paragraph.glyphNode);
    for (const child of entry.children) writer.write(child);
  };
  const lines = entryParagraphsOf(contents);
  const isWhole = rebuild || !lines.length || lines.some(isSplitLine);
  const changes: LineChange[] = isWhole ? [{ above: undefined, lines, entries }] : findChanges(contents, entries);
  // In reverse order, because inserting before the first line moves its content into another paragraph.
  for (const change of changes.toReversed()) {
    const lastLine = isWhole ? undefined : change.lines.at(-1);
    if (change.words) replaceWords(change.words, change.entries[0]!);
    else if (isWhole || lastLine) replaceLines(contents, change, lastLine, write);
    else insertLines(contents, change, write);
  }
  // Replacing the lines would move the caret to the last entry, which can be pages away.
  if (caretLine >= 0) editorSelection.setCaret(startOf(entryParagraphsOf(contents)[caretLine] ?? contents.parent!));
}

/** Whether a link or page number continues in another line, because Enter was pressed in it. */
function isSplitLine(line: ParagraphNode): boolean {
  return [...line.children].some(
    (node) => node instanceof FieldLockNode && !TocIdentity.is(node) && node.end.parent !== line,
  );
}

type WriteEntry = (entry: ResultParagraph, writer: EntryWriter) => void;

function insertLines(contents: TocNode, { above, entries }: LineChange, write: WriteEntry): void {
  const { end, nextSibling } = contents;
  const writer = new EntryWriter(!above ? nextSibling! : above === end.parent ? end : above.tail!);
  for (const [index, entry] of entries.entries()) {
    if (above || index > 0) writer.beginParagraph();
    else writer.beginFirst();
    write(entry, writer);
  }
}

/** Replaces the text of a line, and keeps its link and page number. */
function replaceWords(words: readonly TextNode[], entry: ResultParagraph): void {
  const first = words[0]!;
  const writer = new EntryWriter(first);
  writer.writeWords(entry.children, runPropsOf(first));
  deleteRange(new Range(cursorBefore(first), cursorAfter(words.at(-1)!)));
}

/**
 * The old lines are only deleted after the new ones were inserted, because a field is deleted when it becomes empty.
 */
function replaceLines(
  contents: TocNode,
  { above, lines, entries }: LineChange,
  lastLine: ParagraphNode | undefined,
  write: WriteEntry,
): void {
  const { end } = contents;
  const isAtEnd = !lastLine || lastLine === end.parent;
  const first = above ? lines[0]!.firstChild! : contents.nextSibling!;
  const writer = new EntryWriter(first);
  for (const [index, entry] of entries.entries()) {
    if (index > 0) writer.beginParagraph();
    write(entry, writer);
  }
  // The rest of the first line may be in a different paragraph now.
  const next = isAtEnd ? end : (lastLine === lines[0] ? first.parent! : lastLine).tail!;
  if (!entries.length && !isAtEnd) {
    deleteRange(new Range(cursorBefore(first), cursorAfter(next)));
    return;
  }
  if (first === next) return;
  const last = next === next.parent!.firstChild ? paragraphMarkBefore(next.parent!)! : next.prevSibling!;
  deleteRange(new Range(cursorBefore(entries.length ? first : above!.tail!), cursorAfter(last)));
}

/**
 * Returns the last paragraph with entries. In many files, the end marker is at the start of the next paragraph, which
 * can even be in the next section.
 */
function lastParagraphOf({ end, parent }: TocNode): ModelTreeNode | undefined {
  const own = end.parent!;
  if (!ParagraphIdentity.is(own)) return undefined;
  return own !== parent && isAtStartOfParagraph(cursorBefore(end)) ? paragraphMarkBefore(own)?.parent : own;
}

/** Moves other content out of the first and last paragraph of the field. */
function prepareBoundaries(contents: TocNode): void {
  const { end } = contents;
  const last = lastParagraphOf(contents)!;
  if (last !== end.parent) trackingSwitch.plain.moveToChildElement(last, end, "prev");
  if (!isAtEndOfParagraph(cursorBefore(end))) edit().splitElement(end.nextSibling!);
  if (characterBefore(cursorBefore(contents))) edit().splitElement(contents);
}

function endsWithPageTab(children: ResultParagraph["children"]): boolean {
  const last = children.at(-1);
  if (last?.nodeType === "internalLink") return endsWithPageTab(last.children);
  return last?.nodeType === "pageReference" && children.at(-2)?.nodeType === "tab";
}

/** Converts the parts of entries to nodes, and inserts them before `next`. */
class EntryWriter {
  constructor(private next: ModelTreeNode) {}

  get paragraph(): ParagraphNode {
    return this.next.parent as ParagraphNode;
  }

  write(part: ResultInline): void {
    switch (part.nodeType) {
      case "text":
        this.#addText(part.value, part.characterStyle);
        break;
      case "break":
        this.#add(BreakNode.new({}));
        break;
      case "tab": {
        const tab = this.#add(TabNode.new({}));
        if (part.positionAfterText) addStopFor(tab);
        break;
      }
      case "pageReference": {
        const { end } = this.#add(PageReference.fromBookmarkName(bookmarkOf(part.targetId), part.hyperlink));
        this.#addText(part.cachedValue);
        this.#add(end);
        break;
      }
      case "internalLink": {
        const { end } = this.#add(ComplexFieldHyperlink.new({ anchor: bookmarkOf(part.targetId) }));
        for (const child of part.children) this.write(child);
        this.#add(end);
      }
    }
  }

  /** Inserts only the text of an entry. */
  writeWords(parts: readonly ResultInline[], rPr: Snapshot): void {
    for (const part of parts) {
      if (part.nodeType === "internalLink") this.writeWords(part.children, rPr);
      else if (part.nodeType === "text") this.#add(withRunProps(TextNode.new({ value: part.value }), rPr));
    }
  }

  #addText(value: string, style?: string): void {
    const styleId = style && importStyle("character", style)?.styleId;
    // The spelling check covers the headings themselves.
    this.#add(withRunProps(TextNode.new({ value }), { styleId, noProof: true }));
  }

  /** Splits the paragraph at the insertion point, and continues in the second one. */
  beginParagraph(): void {
    const second = edit().splitElement(this.next);
    if (this.next.isSentinel) this.next = second.tail!;
  }

  /** Splits the paragraph at the insertion point, and continues at the end of the first one. */
  beginFirst(): void {
    const { paragraph } = this;
    this.beginParagraph();
    this.next = paragraph.tail!;
  }

  #add<Node extends ModelTreeNode>(node: Node): Node {
    return edit().addToElement(this.next, node, "prev");
  }
}

function bookmarkOf(headingId: string): string {
  return ensureParagraphBookmark(modelNodeRegistry.get(headingId) as ParagraphNode, "toc").name!;
}

/**
 * Adds a tab stop for a tab within a heading, shortly after its text. Otherwise the tab would use the stop of the page
 * number.
 */
function addStopFor(tab: ModelTreeNode): void {
  const paragraph = tab.parent as ParagraphNode;
  const nodes = [...nodesBetween(paragraph.head!, tab)];
  const line = nodes.slice(nodes.findLastIndex(BreakIdentity.is) + 1);
  const { start, firstLineHanging } = paragraph.ind;
  const widths = line
    .filter(TextIdentity.is)
    .map(({ value, renderStyle }) => textMeasurer.measure(value, renderStyle).width);
  const wanted = start + (line.length === nodes.length ? firstLineHanging : 0) + sum(widths);
  // Text of several lines ends at about this position in its last line.
  const x = wanted % Math.max(1, availableWidth(paragraph));
  const next = paragraph.getNextTabStop(x, true).pos;
  const right = paragraph.sortedTabStops.find(({ val, pos }) => val === "right" && pos > x)?.pos ?? Infinity;
  const pos = toWholeTwips(next < right ? next : (x + right) / 2);
  const own: readonly TabStop[] = paragraph.styles.ownStyles.getOwnParagraphStyle("tabs") ?? [];
  const tabs = [...own.filter((stop) => stop.pos !== pos), { val: "left", pos }].sort((a, b) => a.pos - b.pos);
  edit().updateParagraphStyles(paragraph, { tabs }, false);
}
