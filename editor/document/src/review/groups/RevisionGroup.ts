import { MOVED_AT, type ModelTreeNode, type RevisionCommentNode, type RevisionNode, TextIdentity } from "@zorvy/zizove";
import { moveOf } from "../../tracking/newRevision.ts";
import { kindOf, type RevisionKind } from "./revisionsOn.ts";

/** Longer texts than this are not looked at to tell whether they were moved. In revisions. */
const LONGEST_MOVE = 200;

/** The revisions that are one change for the reader. It never changes: another group with its id takes its place. */
export class RevisionGroup {
  readonly kinds: ReadonlySet<RevisionKind>;
  /** Where it begins. */
  readonly node: ModelTreeNode;

  /** The revisions come in the order of the text. A move is a text that was deleted in one place and inserted in another. */
  constructor(
    readonly groupId: string,
    readonly revisions: readonly RevisionNode[],
    readonly isMove = false,
  ) {
    this.kinds = new Set(revisions.map(kindOf));
    this.node = this.firstRevision.getTreeNode()!;
  }

  get firstRevision(): RevisionNode {
    return this.revisions[0]!;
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

/**
 * What a deletion and an insertion have in common if they are the two halves of a move: author, minute and words. Words that were dragged,
 * or cut and pasted, need no common minute. A single word may be the same by chance, so it counts only there, or if the file calls it moved.
 */
export function moveKeyOf(revisions: readonly RevisionNode[]): string | undefined {
  const [first] = revisions as [RevisionNode];
  const kind = kindOf(first);
  if (kind === "change" || revisions.length > LONGEST_MOVE) return undefined;
  if (revisions.some((revision) => kindOf(revision) !== kind)) return undefined;
  const nodes = revisions.map((revision) => revision.getTreeNode());
  const words = nodes
    .map((node) => (TextIdentity.is(node) ? node.value : ""))
    .join("")
    .trim();
  const isMoved = words && (words.includes(" ") || moveOf(first));
  return isMoved ? JSON.stringify([first.author.name, momentOf(first), words]) : undefined;
}

/** What the revisions of one move have in common. */
export function momentOf({ date, unsupported }: RevisionNode): unknown {
  return MOVED_AT in unsupported || date?.slice(0, 16);
}
