import { nestedDifference } from "@zorvy/utils";
import { isPositionMarker } from "../../common/isPositionMarker.ts";
import type { ModelNode } from "../../common/ModelNode.ts";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import { isSameAuthor } from "./isSameRevision.ts";
import { MovesBuilder } from "./MovesBuilder.ts";
import type { RevisionNode } from "./RevisionNode.ts";
import { toRevisionDiff } from "./revisionDiff.ts";
import { type RevisionElement, readChangeRevision, readRevisionMark } from "./revisionElements.ts";

/** The insertion and deletion elements around a node. */
export interface RevisionElements {
  ins?: RevisionElement;
  del?: RevisionElement;
}

/**
 * Creates the revisions of a document while it is read, and keeps track of the revision elements around the current
 * run.
 */
export class RevisionsBuilder {
  readonly #open: { ins: RevisionElement[]; del: RevisionElement[] } = { ins: [], del: [] };
  readonly #revisions: RevisionNode[] = [];
  /** Deletions within insertions, with these insertions. */
  readonly #nested = new Map<RevisionNode, RevisionNode>();
  readonly moves = new MovesBuilder();

  /** The innermost insertion and deletion elements around the current run. */
  get ins(): RevisionElement | undefined {
    return this.#open.ins.at(-1);
  }
  get del(): RevisionElement | undefined {
    return this.#open.del.at(-1);
  }

  pushRunRevision(kind: "ins" | "del", element: RevisionElement): void {
    this.#open[kind].push(element);
  }
  popRunRevision(kind: "ins" | "del"): void {
    this.#open[kind].pop();
  }

  markWithRevisions(node: ModelNode & { ins?: unknown; del?: unknown }, { ins, del }: RevisionElements): void {
    const insertion = ins && this.#readMark(ins);
    const deletion = del && this.#readMark(del);
    if (insertion) node.ins = insertion;
    if (deletion) node.del = deletion;
    if (insertion && deletion) this.#nested.set(deletion, insertion);
  }

  /**
   * Comment and bookmark markers get no revisions. Other programs put them inside the revision elements, although they
   * belong to the remaining text as well.
   */
  markWithCurrentRunRevisions(node: ModelNode): void {
    if (isPositionMarker(node)) return;
    if (this.#open.ins.length || this.#open.del.length) this.markWithRevisions(node, this);
  }

  /**
   * Adds a revision for changed properties. `node` has the previous values, and `previous` and `current` are the data
   * from before and after the change. Without a difference, no revision is added, unless `equalValuesDiff` is given.
   */
  markWithChangeRevision(
    node: ModelNode & { change?: unknown },
    element: RevisionElement,
    previous: Snapshot,
    current: Snapshot,
    { equalValuesDiff }: { equalValuesDiff?: Snapshot } = {},
  ): void {
    const difference = nestedDifference(previous, current);
    const diff = difference ? toRevisionDiff(difference) : equalValuesDiff;
    if (!diff) return;
    node.change = this.#remember(readChangeRevision(element).update({ diff }));
  }

  /** Completes the revisions with the accounts of their authors. */
  build(accounts: ReadonlyMap<string, { userId?: string; providerId?: string }>): void {
    this.moves.finish();
    for (const revision of this.#revisions) {
      const account = accounts.get(revision.author.name);
      if (account) revision.author = { ...revision.author, ...account };
    }
    for (const [deletion, { author }] of this.#nested) {
      const { name } = deletion.author;
      const isBlankAdded = name.trimEnd() === author.name.trimEnd();
      if (isBlankAdded && isSameAuthor({ ...deletion.author, name: author.name }, author)) deletion.author = author;
    }
  }

  #readMark(element: RevisionElement) {
    const revision = this.#remember(readRevisionMark(element));
    this.moves.add(revision, element);
    return revision;
  }

  #remember<Revision extends RevisionNode>(revision: Revision): Revision {
    this.#revisions.push(revision);
    return revision;
  }
}
