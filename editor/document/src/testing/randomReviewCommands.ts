/*
 * Supplies commands that add, answer, edit, resolve and delete comments, or accept and reject
 * revisions, with choices drawn from the dice. An entry looks up its target when it runs, because
 * earlier commands may have added or removed threads and groups. Without a suitable target it does
 * nothing. All entries are marked `isUntracked`, so `trackAtRandom` leaves them out.
 */
import type { SeededRandom } from "@zorvy/utils/testing";
import { type CommentNode, commentThreadOf } from "@zorvy/zizove";
import { findCommentTarget } from "../comments/CommentDraft.ts";
import { commentStore } from "../comments/CommentStore.ts";
import { addComment, answerComment, deleteComment, editComment, resolveThread } from "../comments/commentCommands.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { answerRevisionGroup, canDiscuss } from "../review/discussions.ts";
import type { RevisionGroup } from "../review/groups/RevisionGroup.ts";
import { revisionGroups } from "../review/groups/RevisionGroups.ts";
import { resolveGroup, resolveSelection } from "../review/resolveCommands.ts";
import type { RandomCommand } from "./randomCommands.ts";

/**
 * Covers non-Latin text, several paragraphs with markup characters, and text of whitespace only.
 */
const wordsOf = (dice: SeededRandom) => dice.pick(["Почему?", "one\n\n<two> & three", " "]);
const verdictOf = (dice: SeededRandom) => dice.pick(["accept", "reject"] as const);

function onThread(run: (thread: CommentNode, dice: SeededRandom) => unknown): RandomCommand {
  return {
    isUntracked: true,
    // The length check comes before the pick, so that an empty list ends the run without drawing
    // from the dice.
    run: (dice) => commentStore.threads.length && run(dice.pick(commentStore.threads), dice),
  };
}

function onGroup(run: (group: RevisionGroup, dice: SeededRandom) => unknown): RandomCommand {
  return {
    isUntracked: true,
    // Reads the groups anew on each run, since settling one changes what later runs can pick from.
    run: (dice) => revisionGroups.groups.length && run(dice.pick(revisionGroups.groups), dice),
  };
}

/** The commands for comments, and for discussing and resolving revisions. */
export const randomReviewCommands: Readonly<Record<string, RandomCommand>> = {
  addComment: {
    isUntracked: true,
    // Needs no existing thread, unlike the commands made by `onThread`, so it can give those their
    // first one.
    run: (dice) => addComment(findCommentTarget(), wordsOf(dice)),
  },
  answerComment: onThread((thread, dice) => answerComment(thread, wordsOf(dice))),
  editComment: onThread((thread, dice) => editComment(commentThreadOf(thread).at(-1)!, wordsOf(dice))),
  resolveThread: onThread((thread) => resolveThread(thread, !thread.done)),
  commentDelete: onThread((thread, dice) => deleteComment(dice.pick(commentThreadOf(thread)))),
  answerRevisionGroup: onGroup((group, dice) => canDiscuss(group) && answerRevisionGroup(group, wordsOf(dice))),
  settleGroup: onGroup((group, dice) => resolveGroup(group, verdictOf(dice))),
  settleSelection: { isUntracked: true, run: (dice) => !editorSelection.caret && resolveSelection(verdictOf(dice)) },
};
