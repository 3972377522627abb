import type { ModelTreeNode, RevisionCommentNode, RevisionNode } from "@zorvy/zizove";
import { moveIdOf } from "../../tracking/newRevision.ts";
import { type RevisionKind, revisionKindOf } from "./revisionsOn.ts";

/**
 * The revisions that users see as a single one. Immutable: when the revisions change, a new group with the same id
 * replaces it.
 */
export class RevisionGroup {
  readonly kinds: ReadonlySet<RevisionKind>;
  /** The node of the first revision. */
  readonly node: ModelTreeNode;

  /** `revisions` must be in document order. */
  constructor(
    readonly groupId: string,
    readonly revisions: readonly RevisionNode[],
  ) {
    this.kinds = new Set(revisions.map(revisionKindOf));
    this.node = this.firstRevision.getTreeNode()!;
  }

  get firstRevision(): RevisionNode {
    return this.revisions[0]!;
  }

  /** Whether it is text that was deleted in one place and inserted in another. */
  get isMove(): boolean {
    return moveIdOf(this.firstRevision) !== undefined && this.kinds.has("ins") && this.kinds.has("del");
  }

  /** The date of the latest change, as ISO 8601. */
  get date(): string | undefined {
    return this.revisions.reduce<string | undefined>(
      (last, { date }) => (date && date > (last ?? "") ? date : last),
      undefined,
    );
  }

  /** The discussion of any of its revisions. */
  get discussion(): RevisionCommentNode | undefined {
    return this.revisions.map(discussionOf).find(Boolean);
  }
}

/** Returns the open discussion of a revision if it has any answers. */
export function discussionOf(revision: RevisionNode): RevisionCommentNode | undefined {
  const discussion = revision.hasRoot ? revision.root.comments!.getRevisionComment(revision.id) : undefined;
  return discussion?.hasAnswers && !discussion.finalization ? discussion : undefined;
}
