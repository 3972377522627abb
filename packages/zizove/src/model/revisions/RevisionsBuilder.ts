import { nestedDifference } from "@zorvy/utils";
import type { ModelNode } from "../../common/ModelNode.ts";
import { onlyMarksPlace } from "../../common/onlyMarksPlace.ts";
import type { Snapshot } from "../../common/SnapshotOptions.ts";
import { isSameAuthor } from "./isSameRevision.ts";
import { MovesBuilder } from "./MovesBuilder.ts";
import type { RevisionNode } from "./RevisionNode.ts";
import { toRevisionDiff } from "./revisionDiff.ts";
import { type RevisionElement, readChangeRevision, readRevisionMark } from "./revisionElements.ts";

/** The elements by which something was inserted and deleted. */
export interface RevisionElements {
  ins?: RevisionElement;
  del?: RevisionElement;
}

/** Makes the tracked changes of a document that is being read, and knows in which the runs stand that are read now. */
export class RevisionsBuilder {
  readonly #open: { ins: RevisionElement[]; del: RevisionElement[] } = { ins: [], del: [] };
  readonly #revisions: RevisionNode[] = [];
  /** Deletions with the insertions around them. */
  readonly #nested = new Map<RevisionNode, RevisionNode>();
  readonly moves = new MovesBuilder();

  /** The innermost insertion and deletion around the runs that are read. */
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

  /** Other programs put the marks of comments and bookmarks among the runs. They belong to the text that stays, too. */
  markWithCurrentRunRevisions(node: ModelNode): void {
    if (onlyMarksPlace(node)) return;
    if (this.#open.ins.length || this.#open.del.length) this.markWithRevisions(node, this);
  }

  /**
   * Tracks a change of properties: `node` holds them as they were, `previous` and `current` are the data from before
   * and after. Without a difference there is no change, unless `equalValuesDiff` says what it was.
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

  /** Completes the changes with what is known of their authors. */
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
