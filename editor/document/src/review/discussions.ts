import { VError } from "@zorvy/utils";
import {
  type CommentNode,
  type CommentTextRun,
  RevisionCommentAnswerNode,
  RevisionCommentIdentity,
  RevisionCommentNode,
  type RevisionNode,
} from "@zorvy/zizove";
import {
  addAnswer,
  answerComment,
  attachComment,
  isOpenDiscussion,
  newComment,
  registerComment,
  resolveThread,
} from "../comments/commentCommands.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { command } from "../editing/command.ts";
import { edit } from "../editing/TrackingSwitch.ts";
import { cursorBefore, toCaretPosition } from "../positions/positions.ts";
import type { ReviewDecision } from "../tracking/ReviewDecision.ts";
import { plainTextOf } from "./descriptions/DescriptionLine.ts";
import { describeGroup } from "./descriptions/describeGroup.ts";
import type { RevisionGroup } from "./groups/RevisionGroup.ts";
import { revisionGroups } from "./groups/RevisionGroups.ts";
import { t } from "./messages.ts";

/** Used for revisions without a date. */
const DEFAULT_DATE = "1970-01-01T00:00:00Z";

/** Whether a revision group can be commented on. Files only support comments in the body. */
export function canDiscuss({ node }: RevisionGroup): boolean {
  return node.closestRoot.isRoot;
}

/** Adds a comment to the discussion of a revision group, and returns it. */
export const answerRevisionGroup = command(
  { actionName: "revisionAnswer", revisionsDisabled: true },
  (group: RevisionGroup, text: string): CommentNode | undefined =>
    text.trim() ? answerComment(group.discussion ?? ensureRevisionComment(group.firstRevision), text) : undefined,
);

/**
 * Returns the first comment of a revision's discussion, and creates it if necessary. Only valid within a command. Its
 * id is the same in all copies of the document.
 */
export function ensureRevisionComment({
  id: revisionId,
  author,
  date = DEFAULT_DATE,
}: RevisionNode): RevisionCommentNode {
  const { comments } = commandManager.document;
  const known = comments.getRevisionComment(revisionId);
  if (known) return known;
  const rootId = `qix:${revisionId
    .toLowerCase()
    .replace(/[^0-9a-z]/g, "")
    .slice(-14)
    .padStart(14, "0")}`;
  if (comments.getComment(rootId))
    throw new VError("Revision comment root ID collision", { additional: { revisionId, rootId } });
  return registerComment(RevisionCommentNode.new({ _id: rootId, author, date, revisionId }));
}

/**
 * Resolves revisions within a command, and preserves their discussions. A discussion whose revision no longer exists
 * becomes a resolved thread at the same position, which quotes the revision and ends with the decision.
 */
export function withDiscussionsKept<Result>(decision: ReviewDecision, resolve: () => Result): Result {
  const { comments, revisions } = commandManager.document;
  const open = [...comments.collection]
    .filter(RevisionCommentIdentity.is)
    .filter((discussion) => discussion.hasAnswers && isOpenDiscussion(discussion))
    .map((discussion) => {
      const revision = revisions.getRevisionById(discussion.revisionId!)!;
      const position = commandManager.keep(cursorBefore(revision.getTreeNode()!));
      return { discussion, position, richText: wordsOf(revisionGroups.groupOf(revision)!) };
    });
  const result = resolve();
  for (const { discussion, position, richText } of open) {
    if (isOpenDiscussion(discussion)) continue;
    const answer = newComment(RevisionCommentAnswerNode, t(`${decision}ed`))!;
    addAnswer(discussion, answer.update({ decision: decision === "accept" ? "a" : "r" }));
    edit().updateElement(discussion, { finalization: { richText } }, false);
    resolveThread(discussion, true);
    const caret = toCaretPosition(position.cursor);
    attachComment(discussion, { from: caret, to: caret });
  }
  return result;
}

function wordsOf(group: RevisionGroup): CommentTextRun[] {
  return describeGroup(group).flatMap(({ label, text, kind }, index) => [
    ...(index ? [{ text: "\n" }] : []),
    { text: `${label}: `, b: true },
    { text: plainTextOf(text), ...(kind === "del" && { strike: true }) },
  ]);
}
