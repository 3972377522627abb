import { compareShallow, computed, observable, service } from "@zorvy/signals";
import { countLeading } from "@zorvy/utils";
import { comparePositions, type ModelTreeNode, Ordering, type ParagraphNode } from "@zorvy/zizove";
import { fileStore } from "../FileStore.ts";
import { OutlineItem } from "./OutlineItem.ts";

/** The outline level that marks a paragraph as body text, even if it has a heading style. */
const BODY_TEXT_LEVEL = 10;

/** The headings of the document, for the navigation pane, links and chapter numbers. */
export class DocumentOutline {
  /** The item under the pointer in the navigation pane. */
  @observable.ref accessor hovered: OutlineItem | undefined;
  readonly #items = new WeakMap<ParagraphNode, OutlineItem>();

  /** In document order. Headings without text are omitted. */
  @computed({ equals: compareShallow }) get outlineList(): readonly OutlineItem[] {
    const items = fileStore.document!.paragraphs.headings.map((heading) => this.#itemOf(heading));
    return items.filter(({ heading, lvl, text }) => text && lvl < BODY_TEXT_LEVEL && !isJoinedToPrevious(heading));
  }

  #itemOf(heading: ParagraphNode): OutlineItem {
    if (!this.#items.has(heading)) this.#items.set(heading, new OutlineItem(heading));
    return this.#items.get(heading)!;
  }
}

export const documentOutline = service(DocumentOutline);

/** Returns the index of the last item that begins at or before a node of the body, or -1. */
export function outlineIndexAt(items: readonly OutlineItem[], node: ModelTreeNode): number {
  const isUpTo = ({ heading }: OutlineItem) =>
    comparePositions({ node: heading.firstChild!, index: 0 }, { node, index: 0 }) !== Ordering.GT;
  return countLeading(items, isUpTo) - 1;
}

/** Revisions can display several paragraphs as one, which is represented by the first. */
function isJoinedToPrevious(paragraph: ParagraphNode): boolean {
  return paragraph.glyphNode.effectiveParent !== paragraph && paragraph.firstChild!.effectiveParent !== paragraph;
}
