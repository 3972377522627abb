import { untracked } from "@zorvy/signals";
import type { DisplayedTree } from "../../common/displayedTree.ts";
import { ParagraphIdentity, SectionIdentity, TableIdentity, TableRowIdentity } from "../../common/identities.ts";
import { isPositionMarker } from "../../common/isPositionMarker.ts";
import type { ModelRoot } from "../../common/ModelRoot.ts";
import { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { FieldLockNode } from "../fields/FieldLockNode.ts";
import { isHiddenByRevision } from "../revisions/isHiddenByRevision.ts";
import type { RevisionNode } from "../revisions/RevisionNode.ts";
import { firstGridColumnOf } from "../tables/firstGridColumnOf.ts";
import { findHiddenColumns } from "./findHiddenColumns.ts";
import { areParagraphsHiddenBefore, getMergedParagraphStyleSource, isJoinedWithNext } from "./joinedParagraphs.ts";

type Node = ModelTreeNode | undefined;

/** Containers that are displayed as one, represented by the first. Most groups have only one member. */
type Group = readonly ModelTreeNode[];

/** The displayed content of a group of containers. */
interface Contents {
  group: Group;
  /** The hidden columns of the table if the container is a row. */
  readonly hiddenColumns: ReadonlySet<number> | undefined;
  /** The displayed children including both sentinels, or `undefined` if they are the same as the stored ones. */
  readonly children: readonly ModelTreeNode[] | undefined;
  /** The index of each child in `children`. */
  readonly positions: ReadonlyMap<ModelTreeNode, number>;
  /** The groups of children that are displayed as one, by each of their members. */
  readonly groups: ReadonlyMap<ModelTreeNode, Group>;
  /** The value of `#changes` at which the contents were last valid, or negative if they must be calculated again. */
  checkedAt: number;
  styleSource?: ModelTreeNode;
}

const noPositions: ReadonlyMap<ModelTreeNode, number> = new Map();
const noGroups: ReadonlyMap<ModelTreeNode, Group> = new Map();

/**
 * The tree of a document as if all revisions were rejected, or as if all were accepted. Hidden nodes are omitted, and
 * paragraphs and sections whose end is hidden are joined with the next one. The contents of a container are calculated
 * when they are first read, and cached until the container changes.
 */
export class RevisedTree implements DisplayedTree {
  readonly #contents = new WeakMap<ModelTreeNode, Contents>();
  readonly #hiddenColumns = new WeakMap<ModelTreeNode, ReadonlySet<number>>();
  #changes = 0;

  constructor(readonly document: ModelRoot) {}

  parentOf(node: ModelTreeNode): Node {
    const { parent } = node;
    const contents = parent && this.#contentsOf(parent);
    if (!contents?.children) return contents && parent;
    return contents.positions.has(node) ? contents.group[0] : undefined;
  }

  nextSiblingOf(node: ModelTreeNode): Node {
    return this.#neighbourOf(node, 1);
  }

  prevSiblingOf(node: ModelTreeNode): Node {
    return this.#neighbourOf(node, -1);
  }

  /** If the inline sibling is the other marker of a field, it is returned if it is displayed. */
  inlineNextSiblingOf(node: ModelTreeNode): Node {
    const next = node.inlineNextSibling;
    return next && next !== node.nextSibling && this.parentOf(next) ? next : this.nextSiblingOf(node);
  }

  inlinePrevSiblingOf(node: ModelTreeNode): Node {
    const prev = node.inlinePrevSibling;
    return prev && prev !== node.prevSibling && this.parentOf(prev) ? prev : this.prevSiblingOf(node);
  }

  childrenOf(container: ModelTreeNode): Iterable<ModelTreeNode> {
    const contents = this.#displayedContentsOf(container);
    return contents ? (contents.children ?? container.children) : [];
  }

  headOf(container: ModelTreeNode): Node {
    return this.#displayedContentsOf(container) && container.head;
  }

  tailOf(container: ModelTreeNode): Node {
    return this.#displayedContentsOf(container)?.group.at(-1)?.tail;
  }

  firstChildOf(container: ModelTreeNode): Node {
    const contents = this.#displayedContentsOf(container);
    if (!contents?.children) return contents && container.firstChild;
    return contents.children.find(isReal);
  }

  lastChildOf(container: ModelTreeNode): Node {
    const contents = this.#displayedContentsOf(container);
    if (!contents?.children) return contents && container.lastChild;
    return contents.children.findLast(isReal);
  }

  childrenCountOf(container: ModelTreeNode): number {
    const contents = this.#displayedContentsOf(container);
    if (!contents) return 0;
    if (!contents.children) return container.childrenCount;
    // Only the first and last child can be sentinels.
    const { children } = contents;
    return children.length - [children[0], children.at(-1)].filter((end) => !isReal(end)).length;
  }

  /**
   * Returns the paragraph whose properties a displayed paragraph has. If several paragraphs are displayed as one, this
   * isn't always the first.
   */
  paragraphStyleSourceOf(paragraph: ModelTreeNode): Node {
    const contents = this.#contentsOf(paragraph);
    if (!contents) return;
    const { group } = contents;
    if (group.length === 1) return group[0];
    return (contents.styleSource ??= untracked(() => getMergedParagraphStyleSource(group)));
  }

  invalidateContainer(container: ModelTreeNode): void {
    this.#changes++;
    const contents = this.#contents.get(container);
    if (contents) contents.checkedAt = -1;
    const table = TableRowIdentity.is(container) ? container.parent : container;
    if (table) this.#hiddenColumns.delete(table);
  }

  /**
   * Called after a revision was added, or before it is removed. It affects the contents of the parent; for a paragraph
   * mark, section break or table row, also those of the grandparent.
   */
  invalidateRevision(revision: RevisionNode): void {
    const node = revision.getTreeNode();
    const parent = node?.parent;
    if (!node || !parent) return;
    this.invalidateContainer(parent);
    const isMark = node === parent.tail && (ParagraphIdentity.is(parent) || SectionIdentity.is(parent));
    if ((isMark || TableIdentity.is(parent)) && parent.parent) this.invalidateContainer(parent.parent);
  }

  /** Returns the contents of a container if it is displayed itself and not only as part of a group. */
  #displayedContentsOf(container: ModelTreeNode): Contents | undefined {
    const contents = this.#contentsOf(container);
    return contents?.group[0] === container ? contents : undefined;
  }

  #neighbourOf(node: ModelTreeNode, step: 1 | -1): Node {
    const contents = node.parent && this.#contentsOf(node.parent);
    if (!contents) return;
    if (!contents.children) return step > 0 ? node.nextSibling : node.prevSibling;
    const place = contents.positions.get(node);
    return place === undefined ? undefined : contents.children[place + step];
  }

  /** Returns the contents of the container's group, or `undefined` if the container isn't displayed. */
  #contentsOf(container: ModelTreeNode): Contents | undefined {
    this.document.observeChanges?.();
    const known = this.#contents.get(container);
    return known?.checkedAt === this.#changes ? known : untracked(() => this.#findContents(container));
  }

  #findContents(container: ModelTreeNode): Contents | undefined {
    const group = this.#groupOf(container);
    if (!group) return;
    const host = group[0]!;
    const known = this.#contents.get(host);
    const hiddenColumns = TableRowIdentity.is(host) ? this.#hiddenColumnsOf(host.parent) : undefined;
    if (known && known.checkedAt >= 0 && known.hiddenColumns === hiddenColumns && isSameGroup(known.group, group)) {
      known.checkedAt = this.#changes;
      return known;
    }
    const contents = makeContents(group, hiddenColumns);
    contents.checkedAt = this.#changes;
    for (const member of group) this.#contents.set(member, contents);
    return contents;
  }

  #groupOf(container: ModelTreeNode): Group | undefined {
    const { parent } = container;
    // The root of a separate text, or a node that isn't in the document yet.
    if (!parent) return isHiddenByRevision(container) ? undefined : [container];
    const around = this.#contentsOf(parent);
    if (!around) return;
    return (
      around.groups.get(container) ?? (!around.children || around.positions.has(container) ? [container] : undefined)
    );
  }

  #hiddenColumnsOf(table: Node): ReadonlySet<number> | undefined {
    if (!TableIdentity.is(table)) return;
    let columns = this.#hiddenColumns.get(table as ModelTreeNode);
    if (!columns)
      this.#hiddenColumns.set(table as ModelTreeNode, (columns = findHiddenColumns(table as ModelTreeNode)));
    return columns;
  }
}

function makeContents(group: Group, hiddenColumns: ReadonlySet<number> | undefined): Contents {
  const contents = { group, hiddenColumns, checkedAt: 0 };
  if (group.length === 1 && isDisplayedAsStored(group[0]!, hiddenColumns)) {
    return { ...contents, children: undefined, positions: noPositions, groups: noGroups };
  }
  const children: ModelTreeNode[] = [group[0]!.head!];
  const groups = new Map<ModelTreeNode, ModelTreeNode[]>();
  let previous: Node;
  for (const member of group) {
    let column = TableRowIdentity.is(member) ? firstGridColumnOf(member) : 0;
    for (let child = member.head!.nextSibling!; child !== member.tail; child = child.nextSibling!, column++) {
      if (isHiddenField(child)) child = child.end;
      if (isHidden(child) || hiddenColumns?.has(column)) continue;
      const before = previous && (groups.get(previous) ?? [previous]);
      if (before && areParagraphsHiddenBefore(before, child)) children.splice(children.lastIndexOf(before[0]!), 1);
      if (previous && isJoinedWithNext(previous, child)) joinGroup(groups, previous, child);
      else children.push(child);
      if (!isPositionMarker(child)) previous = child;
    }
  }
  children.push(group.at(-1)!.tail!);
  const places = new Map(children.map((child, place) => [child, place]));
  return { ...contents, children, positions: places, groups };
}

function isDisplayedAsStored(container: ModelTreeNode, hiddenColumns: ReadonlySet<number> | undefined): boolean {
  if (hiddenColumns?.size) return false;
  for (let child = container.head!.nextSibling!; child !== container.tail; child = child.nextSibling!) {
    if (isHidden(child) || (child.tail && isHiddenByRevision(child.tail))) return false;
  }
  return true;
}

/** A table is hidden if all of its rows are. */
function isHidden(node: ModelTreeNode): boolean {
  if (isHiddenByRevision(node)) return true;
  if (!TableIdentity.is(node)) return false;
  let row = node.firstChild;
  while (row && isHiddenByRevision(row)) row = row.nextSibling;
  return row === node.tail;
}

/**
 * Whether a hidden field also hides its result. This applies to fields that count as one character, because other
 * programs don't mark their result as deleted.
 */
function isHiddenField(node: ModelTreeNode): node is FieldLockNode {
  if (!(node instanceof FieldLockNode) || !node.isAtomic || !isHiddenByRevision(node)) return false;
  return node.end.parent === node.parent && isHiddenByRevision(node.end);
}

function joinGroup(groups: Map<ModelTreeNode, ModelTreeNode[]>, previous: ModelTreeNode, child: ModelTreeNode): void {
  const group = groups.get(previous) ?? [previous];
  group.push(child);
  groups.set(previous, group).set(child, group);
}

function isSameGroup(a: Group, b: Group): boolean {
  return a === b || (a.length === b.length && a.every((member, i) => member === b[i]));
}

function isReal(node: Node): boolean {
  return node !== undefined && !ModelTreeNode.isSynthetic(node);
}
