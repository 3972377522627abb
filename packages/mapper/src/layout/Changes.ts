import { type DocumentNode, displayedTree, lookNow, type ModelTreeNode, type ParagraphNode } from "@zorvy/zizove";

/**
 * Tells when something that the layout reads of a node has changed: in the node itself, or elsewhere in the document. What
 * was laid out after that moment still holds.
 */
export class Changes {
  /** The last change of what every paragraph may read: styles, lists, settings, fonts. */
  #everywhere = 0;
  /** Nodes in which something changed that doesn't stand in them, such as the number of a list item. */
  readonly #elsewhere = new WeakMap<ModelTreeNode, number>();
  readonly #labels = new Map<ParagraphNode, readonly number[] | undefined>();
  /** The moment of the last look. */
  now = 0;
  #tree: unknown;

  constructor(private readonly document: DocumentNode) {}

  /** Finds what has changed since the last look. */
  look(): void {
    const { document } = this;
    if (document.changedAt > this.now || displayedTree() !== this.#tree) {
      const shared = [document.styles, document.numbering, document.settings, document.theme, document.rels];
      if (shared.some((node) => node && node.changedAt > this.now) || displayedTree() !== this.#tree)
        this.markEverything();
      this.#compareLabels();
      this.#tree = displayedTree();
    }
    this.now = lookNow();
  }

  changedAt(node: ModelTreeNode): number {
    return Math.max(node.changedAt, this.#everywhere, this.#elsewhere.get(node) ?? 0);
  }

  /** Everything has to be laid out again, as when a font has arrived. */
  markEverything(): void {
    this.#everywhere = lookNow();
  }

  /** Follows the number of a list paragraph, which changes with the paragraphs before it. */
  followLabel(paragraph: ParagraphNode): void {
    this.#labels.set(paragraph, this.document.paragraphs.numberingPathOf(paragraph));
  }

  #compareLabels(): void {
    if (!this.#labels.size) return;
    const { paragraphs } = this.document;
    const now = lookNow();
    for (const [paragraph, path] of this.#labels) {
      if (!paragraph.hasRoot) this.#labels.delete(paragraph);
      else if (paragraphs.numberingPathOf(paragraph) !== path) this.#markUpwards(paragraph, now);
    }
  }

  #markUpwards(from: ModelTreeNode, now: number): void {
    for (let node: ModelTreeNode | undefined = from; node; node = node.parent) this.#elsewhere.set(node, now);
  }
}
