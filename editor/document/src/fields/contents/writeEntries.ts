import { textMeasurer } from "@zorvy/graphics";
import { sum } from "@zorvy/utils";
import {
  type BlockResult,
  BreakIdentity,
  BreakNode,
  ComplexFieldHyperlink,
  type ModelTreeNode,
  modelNodeRegistry,
  nodesBetween,
  PageReference,
  ParagraphIdentity,
  type ParagraphNode,
  Range,
  type ResultInline,
  type ResultParagraph,
  TabNode,
  type TabStop,
  TextIdentity,
  TextNode,
  type TocNode,
} from "@zorvy/zizove";
import { commandManager } from "../../editing/CommandManager.ts";
import { edit, trackingSwitch } from "../../editing/TrackingSwitch.ts";
import { toWholeTwips } from "../../editing/toWholeTwips.ts";
import { TreeOp } from "../../instructions/Instruction.ts";
import { noOwnProperties } from "../../paragraphs/noOwnProperties.ts";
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
import { withRunProps } from "../../typing/typeText.ts";
import { ensureParagraphBookmark } from "../ensureParagraphBookmark.ts";
import { edgeTabStop, pageTabStopOf, paragraphsOf, styledPageTabStop } from "./entries.ts";

/** Whether the entries stand in one row of paragraphs. One that runs through cells or sections can't be replaced. */
export function canOwnParagraphs(contents: TocNode): boolean {
  return ParagraphIdentity.is(contents.parent) && lastParagraphOf(contents)?.parent === contents.parent.parent;
}

/** Puts new entries in the place of all that a table of contents shows, within a command. */
export function writeEntries(contents: TocNode, { nodes: entries, isEmpty }: BlockResult): void {
  const { caret } = editorSelection;
  const oldEntries = paragraphsOf(contents);
  const caretEntry = oldEntries.indexOf(caret?.node.parent as ParagraphNode);
  const oldStop = oldEntries.map(pageTabStopOf).find(Boolean);
  const edgeStop = edgeTabStop(contents, oldStop ? oldStop.leader : "dot");
  const { end } = contents;
  const { _id: oldest } = contents.nextSibling!;
  commandManager.handle([TreeOp.Empty, { updated: contents._id }]);
  commandManager.makeAlike(contents._id, oldest, () => prepareBoundaries(contents));
  // The old entries stay until the new ones are there: a field that is emptied goes.
  const old = contents.nextSibling!;
  const writer = new EntryWriter(contents, old);
  const write = (entry: ResultParagraph) => {
    const paragraph = (entry.operation.kind === "split" ? writer.beginParagraph() : old.parent) as ParagraphNode;
    const style = isEmpty ? undefined : ensureUniqueStyle(entry.paragraphStyle);
    const tabs = hasPageTab(entry.children) && !styledPageTabStop(style) ? [edgeStop] : undefined;
    const isNew = entry.operation.formatting === "initialize";
    edit().updateParagraphStyles(
      paragraph,
      { ...(isNew && noOwnProperties(paragraph)), styleId: style?.styleId, tabs },
      false,
    );
    if (isNew) edit().resetRunStyles(paragraph.glyphNode);
    for (const child of entry.children) writer.write(child);
  };
  // Others may list more headings just now, or fewer.
  for (const entry of entries)
    commandManager.makeAlike(oldest, headingOf(entry.children) ?? contents._id, () => write(entry));
  if (old === end) return;
  const last = end === end.parent!.firstChild ? markBefore(end.parent!)! : end.prevSibling!;
  deleteRange(new Range(before(old), behind(last)));
  // The caret would be swept to the last entry, which may be pages away.
  if (caretEntry >= 0) editorSelection.setCaret(startOf(paragraphsOf(contents)[caretEntry] ?? contents.parent!));
}

/** Files often have the end at the beginning of the paragraph that follows the entries, even in the next section. */
function lastParagraphOf({ end, parent }: TocNode): ModelTreeNode | undefined {
  const own = end.parent!;
  if (!ParagraphIdentity.is(own)) return undefined;
  return own.parent !== parent!.parent && isAtStartOfParagraph(before(end)) ? markBefore(own)?.parent : own;
}

/** Leaves the field alone in its paragraphs. */
function prepareBoundaries(contents: TocNode): void {
  const { end } = contents;
  const last = lastParagraphOf(contents)!;
  if (last !== end.parent) trackingSwitch.plain.moveToChildElement(last, end, "prev");
  if (!isAtEndOfParagraph(before(end))) edit().splitElement(end.nextSibling!);
  if (characterBefore(before(contents))) edit().splitElement(contents);
}

/** The id of the heading that an entry leads to. */
function headingOf(children: ResultParagraph["children"]): string | undefined {
  for (const child of children) if ("targetId" in child) return child.targetId;
  return undefined;
}

function hasPageTab(children: ResultParagraph["children"]): boolean {
  const last = children.at(-1);
  if (last?.nodeType === "internalLink") return hasPageTab(last.children);
  return last?.nodeType === "pageReference" && children.at(-2)?.nodeType === "tab";
}

/** Makes nodes of what entries say, and adds them before one node. */
class EntryWriter {
  constructor(
    private readonly contents: TocNode,
    private readonly next: ModelTreeNode,
  ) {}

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

  #addText(value: string, style?: string): void {
    this.#add(withRunProps(TextNode.new({ value }), { styleId: style && importStyle(style)?.styleId }));
  }

  /** Cuts off what follows. */
  beginParagraph(): ModelTreeNode {
    this.#noteResult();
    return edit().splitElement(this.next);
  }

  #noteResult(): void {
    commandManager.handle([TreeOp.Empty, { resultOf: this.contents._id }]);
  }

  #add<Node extends ModelTreeNode>(node: Node): Node {
    this.#noteResult();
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
  const x = start + (line.length === nodes.length ? firstLineHanging : 0) + sum(widths);
  const next = paragraph.getNextTabStop(x, true).pos;
  const right = paragraph.sortedTabStops.find(({ val, pos }) => val === "right" && pos > x)?.pos ?? Infinity;
  const pos = toWholeTwips(next < right ? next : (x + right) / 2);
  const own: readonly TabStop[] = paragraph.styles.ownStyles.getOwnParagraphStyle("tabs") ?? [];
  const tabs = [...own.filter((stop) => stop.pos !== pos), { val: "left", pos }].sort((a, b) => a.pos - b.pos);
  edit().updateParagraphStyles(paragraph, { tabs }, false);
}
