import type { ModelTreeNode, RevisionCommentNode, RevisionNode } from "@zorvy/zizove";
import { moveOf } from "../../tracking/newRevision.ts";
import { kindOf, type RevisionKind } from "./revisionsOn.ts";

/** The revisions that are one change for the reader. It never changes: another group with its id takes its place. */
export class RevisionGroup {
  readonly kinds: ReadonlySet<RevisionKind>;
  /** Where it begins. */
  readonly node: ModelTreeNode;

  /** The revisions come in the order of the text. */
  constructor(
    readonly groupId: string,
    readonly revisions: readonly RevisionNode[],
  ) {
    this.kinds = new Set(revisions.map(kindOf));
    this.node = this.firstRevision.getTreeNode()!;
  }

  get firstRevision(): RevisionNode {
    return this.revisions[0]!;
  }

  /** Whether it is a text that was deleted in one place and inserted in another. */
  get isMove(): boolean {
    return moveOf(this.firstRevision) !== undefined && this.kinds.has("ins") && this.kinds.has("del");
  }

  /** When it was last worked on: ISO 8601. */
  get date(): string | undefined {
    return this.revisions.reduce<string | undefined>(
      (last, { date }) => (date && date > (last ?? "") ? date : last),
      undefined,
    );
  }

  /** What has been said about it. */
  get discussion(): RevisionCommentNode | undefined {
    return this.revisions.map(discussionOf).find(Boolean);
  }
}

/** The open discussion of a revision, if anybody has said something in it. */
export function discussionOf(revision: RevisionNode): RevisionCommentNode | undefined {
  const discussion = revision.hasRoot ? revision.root.comments!.getRevisionComment(revision.id) : undefined;
  return discussion?.hasAnswers && !discussion.finalization ? discussion : undefined;
}
