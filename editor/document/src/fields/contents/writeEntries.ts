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
import { noOwnProperties } from "../../paragraphs/noOwnProperties.ts";
import { availableWidth } from "../../places/availableWidth.ts";
import { editorSelection } from "../../places/EditorSelection.ts";
import {
  before,
  behind,
  characterBefore,
  isAtEndOfParagraph,
  isAtStartOfParagraph,
  markBefore,
  startOf,
} from "../../places/places.ts";
import { ensureUniqueStyle } from "../../styles/ensureUniqueStyle.ts";
import { importStyle } from "../../styles/importStyle.ts";
import { deleteRange } from "../../typing/deleteRange.ts";
import { runPropsOf } from "../../typing/insertion.ts";
import { withRunProps } from "../../typing/typeText.ts";
import { ensureParagraphBookmark } from "../ensureParagraphBookmark.ts";
import { edgeTabStop, pageTabStopOf, paragraphsOf, styledPageTabStop } from "./entries.ts";
import { findChanges, type LineChange } from "./findChanges.ts";

/** Whether the entries stand in one row of paragraphs. One that runs through cells or sections can't be replaced. */
export function canOwnParagraphs(contents: TocNode): boolean {
  return ParagraphIdentity.is(contents.parent) && lastParagraphOf(contents)?.parent === contents.parent.parent;
}

/**
 * Makes a table of contents show these entries, within a command. Lines that show them already stay as they are.
 * `rebuild` replaces all.
 */
export function writeEntries(contents: TocNode, { nodes: entries, isEmpty }: BlockResult, rebuild?: boolean): void {
  const { caret } = editorSelection;
  const oldLines = paragraphsOf(contents);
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
      { ...(isNew && noOwnProperties(paragraph)), styleId: style?.styleId, tabs },
      false,
    );
    if (isNew) edit().resetRunStyles(paragraph.glyphNode);
    for (const child of entry.children) writer.write(child);
  };
  const lines = paragraphsOf(contents);
  const isWhole = rebuild || !lines.length || lines.some(isTorn);
  const changes: LineChange[] = isWhole ? [{ above: undefined, lines, entries }] : findChanges(contents, entries);
  // From the end, as what comes before the first line moves that into another paragraph.
  for (const change of changes.toReversed()) {
    const lastLine = isWhole ? undefined : change.lines.at(-1);
    if (change.words) replaceWords(change.words, change.entries[0]!);
    else if (isWhole || lastLine) replaceLines(contents, change, lastLine, write);
    else insertLines(contents, change, write);
  }
  // The caret would be swept to the last entry, which may be pages away.
  if (caretLine >= 0) editorSelection.setCaret(startOf(paragraphsOf(contents)[caretLine] ?? contents.parent!));
}

/** Whether a link or a page number goes on in another line, as Enter was pressed in it. */
function isTorn(line: ParagraphNode): boolean {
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

/** Replaces only the words of a line. Its link and its page number stay. */
function replaceWords(words: readonly TextNode[], entry: ResultParagraph): void {
  const first = words[0]!;
  const writer = new EntryWriter(first);
  writer.writeWords(entry.children, runPropsOf(first));
  deleteRange(new Range(before(first), behind(words.at(-1)!)));
}

/** The old lines, up to the last one or to the end, stay until the new ones are there: a field that is emptied goes. */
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
  // What is left of the first line may stand in another paragraph now.
  const next = isAtEnd ? end : (lastLine === lines[0] ? first.parent! : lastLine).tail!;
  if (!entries.length && !isAtEnd) {
    deleteRange(new Range(before(first), behind(next)));
    return;
  }
  if (first === next) return;
  const last = next === next.parent!.firstChild ? markBefore(next.parent!)! : next.prevSibling!;
  deleteRange(new Range(before(entries.length ? first : above!.tail!), behind(last)));
}

/**
 * Files often have the end at the beginning of the paragraph that follows the entries, even in the next section. That
 * one is no entry.
 */
function lastParagraphOf({ end, parent }: TocNode): ModelTreeNode | undefined {
  const own = end.parent!;
  if (!ParagraphIdentity.is(own)) return undefined;
  return own !== parent && isAtStartOfParagraph(before(end)) ? markBefore(own)?.parent : own;
}

/** Leaves the field alone in its paragraphs. */
function prepareBoundaries(contents: TocNode): void {
  const { end } = contents;
  const last = lastParagraphOf(contents)!;
  if (last !== end.parent) trackingSwitch.plain.moveToChildElement(last, end, "prev");
  if (!isAtEndOfParagraph(before(end))) edit().splitElement(end.nextSibling!);
  if (characterBefore(before(contents))) edit().splitElement(contents);
}

function endsWithPageTab(children: ResultParagraph["children"]): boolean {
  const last = children.at(-1);
  if (last?.nodeType === "internalLink") return endsWithPageTab(last.children);
  return last?.nodeType === "pageReference" && children.at(-2)?.nodeType === "tab";
}

/** Makes nodes of what entries say, and adds them before one node. */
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

  /** Writes the words of an entry alone. */
  writeWords(parts: readonly ResultInline[], rPr: Snapshot): void {
    for (const part of parts) {
      if (part.nodeType === "internalLink") this.writeWords(part.children, rPr);
      else if (part.nodeType === "text") this.#add(withRunProps(TextNode.new({ value: part.value }), rPr));
    }
  }

  #addText(value: string, style?: string): void {
    const styleId = style && importStyle("character", style)?.styleId;
    // The words are checked in their headings.
    this.#add(withRunProps(TextNode.new({ value }), { styleId, noProof: true }));
  }

  /** Cuts off what follows. */
  beginParagraph(): void {
    const second = edit().splitElement(this.next);
    if (this.next.isSentinel) this.next = second.tail!;
  }

  /** Cuts off what follows, and goes on before that. */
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

/** A tab within a heading gets a stop close behind its text, or it would lead to that of the page number. */
function addStopFor(tab: ModelTreeNode): void {
  const paragraph = tab.parent as ParagraphNode;
  const nodes = [...nodesBetween(paragraph.head!, tab)];
  const line = nodes.slice(nodes.findLastIndex(BreakIdentity.is) + 1);
  const { start, firstLineHanging } = paragraph.ind;
  const widths = line
    .filter(TextIdentity.is)
    .map(({ value, renderStyle }) => textMeasurer.measure(value, renderStyle).width);
  const wanted = start + (line.length === nodes.length ? firstLineHanging : 0) + sum(widths);
  // Words that need several lines end about there in the last of them.
  const x = wanted % Math.max(1, availableWidth(paragraph));
  const next = paragraph.getNextTabStop(x, true).pos;
  const right = paragraph.sortedTabStops.find(({ val, pos }) => val === "right" && pos > x)?.pos ?? Infinity;
  const pos = toWholeTwips(next < right ? next : (x + right) / 2);
  const own: readonly TabStop[] = paragraph.styles.ownStyles.getOwnParagraphStyle("tabs") ?? [];
  const tabs = [...own.filter((stop) => stop.pos !== pos), { val: "left", pos }].sort((a, b) => a.pos - b.pos);
  edit().updateParagraphStyles(paragraph, { tabs }, false);
}
