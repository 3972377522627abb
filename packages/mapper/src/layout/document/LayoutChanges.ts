import { textMeasurer } from "@zorvy/graphics";
import { type DocumentNode, displayedTree, type ModelTreeNode, type ParagraphNode, takeTimestamp } from "@zorvy/zizove";
import { layoutExtras } from "../LayoutExtras.ts";
import { type CompatibilityRules, readCompatibilityRules } from "./CompatibilityRules.ts";

/**
 * Determines when anything that the layout reads from a node has last changed, in the node itself or elsewhere in the
 * document. Layout results are valid if they are more recent.
 */
export class LayoutChanges {
  /** The timestamp of the last change that can affect all paragraphs: styles, lists, settings or fonts. */
  changedEverywhereAt = 0;
  /** The timestamps of changes that affect a node from outside, such as a new number of a list item. */
  readonly #elsewhere = new WeakMap<ModelTreeNode, number>();
  readonly #joined = new WeakMap<ModelTreeNode, readonly ModelTreeNode[]>();
  readonly #labels = new Map<ParagraphNode, readonly number[] | undefined>();
  /** Values that affect the layout of all nodes. */
  #conditions: readonly unknown[] = [];
  /** The timestamp of the last call of `detectChanges`. */
  lastCheck = 0;
  compatibility: CompatibilityRules;

  constructor(private readonly document: DocumentNode) {
    this.compatibility = readCompatibilityRules(document);
  }

  /** Detects the changes since the last call. */
  detectChanges(): void {
    const { document } = this;
    const shared = [document.styles, document.numbering, document.theme];
    // The settings are compared separately, because they also include whether changes are tracked.
    const { defaultTabStop, displayBackgroundShape, evenAndOddHeaders, unsupported } = document.settings;
    const settings = [defaultTabStop, displayBackgroundShape, evenAndOddHeaders, unsupported];
    const means = [textMeasurer.generation, ...layoutExtras.loadedModules];
    const conditions = [...shared, ...settings, displayedTree(), document.revisions.mode, ...means];
    const isAllNew =
      conditions.some((condition, index) => condition !== this.#conditions[index]) ||
      shared.some((node) => node && node.changedAt > this.lastCheck);
    this.#conditions = conditions;
    if (isAllNew) {
      this.changedEverywhereAt = takeTimestamp();
      this.#labels.clear();
      this.compatibility = readCompatibilityRules(document);
    } else if (document.changedAt > this.lastCheck) this.#compareLabels();
    this.lastCheck = takeTimestamp();
  }

  /**
   * Returns the timestamp of the last change that affects a node. Must be called before the node is read, also for the
   * first time.
   */
  changedAt(node: ModelTreeNode): number {
    const joined = displayedTree() ? this.#joinedChangedAt(node) : 0;
    return Math.max(node.changedAt, joined, this.changedEverywhereAt, this.#elsewhere.get(node) ?? 0);
  }

  /** Revisions can join paragraphs, so the hidden nodes up to the next displayed sibling belong to this one. */
  #joinedChangedAt(node: ModelTreeNode): number {
    const visible = node.effectiveNextSibling;
    const joined: ModelTreeNode[] = [];
    let moment = 0;
    for (let next = node.nextSibling; next && next !== visible; next = next.nextSibling) {
      joined.push(next);
      moment = Math.max(moment, next.changedAt);
    }
    // Compares the list of joined nodes, because a removed node has no `changedAt` any more, and the node that takes
    // its position hasn't changed.
    const before = this.#joined.get(node) ?? joined;
    const isSame = before.length === joined.length && before.every((other, index) => other === joined[index]);
    if (!isSame) this.#elsewhere.set(node, this.lastCheck);
    this.#joined.set(node, joined);
    return moment;
  }

  /** Starts checking the number of a list paragraph, which depends on the paragraphs before it. */
  trackLabel(paragraph: ParagraphNode): void {
    this.#labels.set(paragraph, this.document.paragraphs.numberingPathOf(paragraph));
  }

  /** Marks a node as changed because of data outside the node. Must be called directly after `detectChanges`. */
  markWithAncestors(node: ModelTreeNode): void {
    this.#markUpwards(node, this.lastCheck);
  }

  #compareLabels(): void {
    if (!this.#labels.size) return;
    const { paragraphs } = this.document;
    if (paragraphs.numbersChangedAt <= this.lastCheck) return;
    const now = takeTimestamp();
    for (const [paragraph, path] of this.#labels) {
      if (paragraphs.numberingPathOf(paragraph) === path && path) continue;
      this.#labels.delete(paragraph);
      this.#markUpwards(paragraph, now);
    }
  }

  /** Marks a node and all its descendants as changed because of their new position. */
  markWithDescendants(node: ModelTreeNode): void {
    const nodes = [node];
    for (const inner of nodes) {
      this.#elsewhere.set(inner, this.lastCheck);
      for (const child of inner.effectiveChildren) nodes.push(child);
    }
  }

  #markUpwards(from: ModelTreeNode, now: number): void {
    for (let node: ModelTreeNode | undefined = from; node; node = node.parent) this.#elsewhere.set(node, now);
  }
}
