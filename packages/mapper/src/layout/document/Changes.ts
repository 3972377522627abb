import { textMeasurer } from "@zorvy/graphics";
import { type DocumentNode, displayedTree, lookNow, type ModelTreeNode, type ParagraphNode } from "@zorvy/zizove";
import { layoutExtras } from "../LayoutExtras.ts";
import { type Compatibility, readCompatibility } from "./Compatibility.ts";

/**
 * Tells when something that the layout reads of a node has changed: in the node itself, or elsewhere in the document.
 * What was laid out after that moment still holds.
 */
export class Changes {
  /** The last change of what every paragraph may read: styles, lists, settings, fonts. */
  everywhere = 0;
  /** Nodes in which something changed that doesn't stand in them, such as the number of a list item. */
  readonly #elsewhere = new WeakMap<ModelTreeNode, number>();
  readonly #joined = new WeakMap<ModelTreeNode, readonly ModelTreeNode[]>();
  readonly #labels = new Map<ParagraphNode, readonly number[] | undefined>();
  /** What everything depends on beside the content of nodes. */
  #conditions: readonly unknown[] = [];
  /** The moment of the last look. */
  now = 0;
  compatibility: Compatibility;

  constructor(private readonly document: DocumentNode) {
    this.compatibility = readCompatibility(document);
  }

  /** Finds what has changed since the last look. */
  look(): void {
    const { document } = this;
    const shared = [document.styles, document.numbering, document.theme];
    // Not the settings as a whole: whether changes are tracked is one of them.
    const { defaultTabStop, displayBackgroundShape, evenAndOddHeaders, unsupported } = document.settings;
    const settings = [defaultTabStop, displayBackgroundShape, evenAndOddHeaders, unsupported];
    const means = [textMeasurer.generation, ...layoutExtras.present];
    const conditions = [...shared, ...settings, displayedTree(), document.revisions.mode, ...means];
    const isAllNew =
      conditions.some((condition, index) => condition !== this.#conditions[index]) ||
      shared.some((node) => node && node.changedAt > this.now);
    this.#conditions = conditions;
    if (isAllNew) {
      this.everywhere = lookNow();
      this.#labels.clear();
      this.compatibility = readCompatibility(document);
    } else if (document.changedAt > this.now) this.#compareLabels();
    this.now = lookNow();
  }

  /** Ask this before reading a node for the first time, too. */
  changedAt(node: ModelTreeNode): number {
    const joined = displayedTree() ? this.#joinedChangedAt(node) : 0;
    return Math.max(node.changedAt, joined, this.everywhere, this.#elsewhere.get(node) ?? 0);
  }

  /** Tracked changes join paragraphs: what is stored up to the next visible node belongs to this one. */
  #joinedChangedAt(node: ModelTreeNode): number {
    const visible = node.effectiveNextSibling;
    const joined: ModelTreeNode[] = [];
    let moment = 0;
    for (let next = node.nextSibling; next && next !== visible; next = next.nextSibling) {
      joined.push(next);
      moment = Math.max(moment, next.changedAt);
    }
    // One that was removed can't tell so itself, and the one that takes its place hasn't changed.
    const before = this.#joined.get(node) ?? joined;
    const isSame = before.length === joined.length && before.every((other, index) => other === joined[index]);
    if (!isSame) this.#elsewhere.set(node, this.now);
    this.#joined.set(node, joined);
    return moment;
  }

  /** Follows the number of a list paragraph, which changes with the paragraphs before it. */
  followLabel(paragraph: ParagraphNode): void {
    this.#labels.set(paragraph, this.document.paragraphs.numberingPathOf(paragraph));
  }

  /** Something has changed that a node shows but doesn't hold. To be told right after a look. */
  markElsewhere(node: ModelTreeNode): void {
    this.#markUpwards(node, this.now);
  }

  #compareLabels(): void {
    if (!this.#labels.size) return;
    const { paragraphs } = this.document;
    if (paragraphs.numbersChangedAt <= this.now) return;
    const now = lookNow();
    for (const [paragraph, path] of this.#labels) {
      if (paragraphs.numberingPathOf(paragraph) === path && path) continue;
      this.#labels.delete(paragraph);
      this.#markUpwards(paragraph, now);
    }
  }

  /** Says that all in a node looks different by now, because of the place where it stands. */
  markInside(node: ModelTreeNode): void {
    const nodes = [node];
    for (const inner of nodes) {
      this.#elsewhere.set(inner, this.now);
      for (const child of inner.effectiveChildren) nodes.push(child);
    }
  }

  #markUpwards(from: ModelTreeNode, now: number): void {
    for (let node: ModelTreeNode | undefined = from; node; node = node.parent) this.#elsewhere.set(node, now);
  }
}
