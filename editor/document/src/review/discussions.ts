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
import { before, toCaret } from "../places/places.ts";
import type { Verdict } from "../tracking/Verdict.ts";
import { plainTextOf } from "./descriptions/DescriptionLine.ts";
import { describeGroup } from "./descriptions/describeGroup.ts";
import type { RevisionGroup } from "./groups/RevisionGroup.ts";
import { revisionGroups } from "./groups/RevisionGroups.ts";
import { t } from "./messages.ts";

/** For a change that doesn't say when it was made. */
const DEFAULT_DATE = "1970-01-01T00:00:00Z";

/** Whether something can be said about a group. Files have comments only in the body. */
export function canDiscuss({ node }: RevisionGroup): boolean {
  return node.closestRoot.isRoot;
}

/** Says something about a tracked change, and returns that comment. */
export const answerRevisionGroup = command(
  { actionName: "revisionAnswer", revisionsDisabled: true },
  (group: RevisionGroup, text: string): CommentNode | undefined =>
    text.trim() ? answerComment(group.discussion ?? ensureRevisionComment(group.firstRevision), text) : undefined,
);

/**
 * Within a command, the comment with which the discussion of a revision begins. All copies of a document give it one
 * id.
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
 * Within a command, settles changes so that nothing is lost of what was said about them. A discussion whose change is
 * gone afterwards keeps the words of that change, gets the verdict as its last answer, and is a resolved thread at the
 * same place.
 */
export function keepingDiscussions<Result>(verdict: Verdict, settle: () => Result): Result {
  const { comments, revisions } = commandManager.document;
  const open = [...comments.collection]
    .filter(RevisionCommentIdentity.is)
    .filter((discussion) => discussion.hasAnswers && isOpenDiscussion(discussion))
    .map((discussion) => {
      const revision = revisions.getRevisionById(discussion.revisionId!)!;
      const place = commandManager.keep(before(revision.getTreeNode()!));
      return { discussion, place, richText: wordsOf(revisionGroups.groupOf(revision)!) };
    });
  const result = settle();
  for (const { discussion, place, richText } of open) {
    if (isOpenDiscussion(discussion)) continue;
    const decision = newComment(RevisionCommentAnswerNode, t(`${verdict}ed`))!;
    addAnswer(discussion, decision.update({ decision: verdict === "accept" ? "a" : "r" }));
    edit().updateElement(discussion, { finalization: { richText } }, false);
    resolveThread(discussion, true);
    const caret = toCaret(place.cursor);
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
