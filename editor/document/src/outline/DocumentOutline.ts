import { compareShallow, computed, observable, service } from "@zorvy/signals";
import { countLeading } from "@zorvy/utils";
import { comparePositions, type ModelTreeNode, Ordering, type ParagraphNode } from "@zorvy/zizove";
import { fileStore } from "../FileStore.ts";
import { OutlineItem } from "./OutlineItem.ts";

/** The level of a paragraph that is no heading, whatever its style is called. */
const BODY_TEXT = 10;

/** The headings of the document, for the navigation pane, for links and for the numbers of chapters. */
export class DocumentOutline {
  /** The item that the pointer is on in the navigation pane. */
  @observable.ref accessor hovered: OutlineItem | undefined;
  readonly #items = new WeakMap<ParagraphNode, OutlineItem>();

  /** In the order of the document. A heading without any text has no item. */
  @computed({ equals: compareShallow }) get outlineList(): readonly OutlineItem[] {
    const items = fileStore.document!.paragraphs.headings.map((heading) => this.#itemOf(heading));
    return items.filter(({ heading, lvl, text }) => text && lvl < BODY_TEXT && !isJoinedToPrevious(heading));
  }

  #itemOf(heading: ParagraphNode): OutlineItem {
    if (!this.#items.has(heading)) this.#items.set(heading, new OutlineItem(heading));
    return this.#items.get(heading)!;
  }
}

export const documentOutline = service(DocumentOutline);

/** The index of the last item that begins at a node of the body or before it, or -1. */
export function lastItemUpTo(items: readonly OutlineItem[], node: ModelTreeNode): number {
  const isUpTo = ({ heading }: OutlineItem) =>
    comparePositions({ node: heading.firstChild!, index: 0 }, { node, index: 0 }) !== Ordering.GT;
  return countLeading(items, isUpTo) - 1;
}

/** Tracked changes can show several paragraphs as one, which the first of them stands for. */
function isJoinedToPrevious(paragraph: ParagraphNode): boolean {
  return paragraph.glyphNode.effectiveParent !== paragraph && paragraph.firstChild!.effectiveParent !== paragraph;
}
