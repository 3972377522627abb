import { type RangePath, rangeOf, WHOLE_SHEET } from "@zorvy/ranges";
import { threadsOf } from "../comments/commentIndexOf.ts";
import { moveComments, pasteComment, readComments, removeCommentsInPath } from "../comments/commentsInRange.ts";
import { setNote } from "../comments/setNote.ts";
import {
  addCommentFromAuthor,
  convertNoteToThread,
  deleteThreadedComment,
  detachThread,
  replyToThread,
  updateThreadedComment,
} from "../comments/threadedComments.ts";
import type { InstructionContext } from "../InstructionContext.ts";
import type { Dice } from "./Dice.ts";
import type { RandomOperation } from "./randomOperations.ts";

const TEXTS = ["Проверить", "a < b & c", " two\nlines "];

export const randomCommentOperations: Readonly<Record<string, RandomOperation>> = {
  addComment: (context, dice) => addCommentFromAuthor(context, dice.cell(context.model), dice.pick(TEXTS)),
  replyToThread: onComment((context, sheet, id, dice) => replyToThread(context, sheet, id, dice.pick(TEXTS))),
  updateComment: onComment((context, sheet, id, dice) =>
    updateThreadedComment(context, sheet, id, dice.oneIn(2) ? { text: dice.pick(TEXTS) } : { done: dice.oneIn(2) }),
  ),
  detachThread: onComment(detachThread),
  deleteComment: onComment(deleteThreadedComment),
  setNote: (context, dice) => setNote(context, dice.cell(context.model), dice.pick([...TEXTS, ""])),
  convertNote(context, dice) {
    const comment = anyCellComment(context, dice);
    return comment && convertNoteToThread(context, comment.cell);
  },
  pasteComment(context, dice) {
    const comment = anyCellComment(context, dice);
    return comment && pasteComment(context, comment, dice.cell(context.model));
  },
  moveComments(context, dice) {
    const srcPath = dice.block(context.model);
    const [top, left, bottom, right] = rangeOf(srcPath);
    const [sheet, row, col] = dice.cell(context.model);
    const dstPath: RangePath = [sheet, row, col, row + bottom - top, col + right - left];
    moveComments(context, { srcPath, dstPath });
  },
  removeComments: (context, dice) =>
    removeCommentsInPath(context, dice.range(context.model), { detach: dice.oneIn(2) }),
};

/** The operations on what lies on the cells and over them, and on names. */
export const randomFeatureOperations: Readonly<Record<string, RandomOperation>> = {
  ...randomCommentOperations,
};

function onComment(
  operate: (context: InstructionContext, sheet: number, id: string, dice: Dice) => unknown,
): RandomOperation {
  return (context, dice) => {
    const sheet = dice.sheet(context.model);
    const comments = threadsOf(context.worksheet(sheet)).flatMap(({ root, replies }) => [root, ...replies]);
    return comments.length && operate(context, sheet, dice.pick(comments).id!, dice);
  };
}

function anyCellComment(context: InstructionContext, dice: Dice) {
  const comments = readComments(context, [dice.sheet(context.model), ...WHOLE_SHEET]);
  return comments.length ? dice.pick(comments) : undefined;
}
