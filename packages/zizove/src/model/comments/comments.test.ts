/*
 * Checks the comment model in memory: the text of a comment, the links between a thread's root,
 * its replies and its range, the way through a written chunk, and the display of a discussed
 * revision. The tests build a small document with `documentWith`, add comments to
 * `document.comments`, and refer to them by id in ranges and answers. Where notifications matter,
 * an observer is registered before the change and its calls are collected in an array.
 */
import { autorun } from "@zorvy/signals";
import { expect, test } from "vitest";
import { readChunk } from "../../chunk/readChunk.ts";
import { writeChunk } from "../../chunk/writeChunk.ts";
import { ZizoveModel } from "../../common/ZizoveModel.ts";
import { DocumentNode } from "../document/DocumentNode.ts";
import { BreakNode } from "../inline/BreakNode.ts";
import { TabNode } from "../inline/TabNode.ts";
import { TextNode } from "../inline/TextNode.ts";
import { ParagraphNode } from "../paragraphs/ParagraphNode.ts";
import { SectionNode } from "../sections/SectionNode.ts";
import { CommentNode } from "./CommentNode.ts";
import { CommentRange } from "./CommentRange.ts";
import { RevisionCommentNode } from "./RevisionCommentNode.ts";

const text = (value: string) => TextNode.new({ value });

function documentWith(...nodes: TextNode[]): { document: DocumentNode; paragraph: ParagraphNode } {
  const paragraph = new ParagraphNode();
  for (const node of nodes) paragraph.append(node);
  return { document: new DocumentNode().append(new SectionNode().append(paragraph)), paragraph };
}

test("the text of a comment has one line per paragraph and is updated on changes", () => {
  const last = new ParagraphNode().append(new TabNode()).append(text("c"));
  const comment = new CommentNode().append(new ParagraphNode().append(text("ab")).append(new BreakNode())).append(last);
  const seen: string[] = [];
  const stop = autorun(() => seen.push(comment.text));
  last.append(text("d"));
  stop();
  // The break reads as a space and the tab as "\t", so the paragraphs give "ab " and "\tc", joined
  // by a line feed. Only the first and the last run are compared, so the number of runs between
  // them stays open.
  expect([seen[0], seen.at(-1), new CommentNode().text]).toEqual(["ab \n\tc", "ab \n\tcd", ""]);
});

test("a thread stays connected if replies are moved and ids change", () => {
  const { document, paragraph } = documentWith(text("a"));
  const { comments } = document;
  const [root, other, first, second] = Array.from({ length: 4 }, () => new CommentNode());
  for (const comment of [root!, other!, first!, second!]) comments.addComment(comment);
  root!.addAnswer(first!._id).addAnswer(second!._id);
  const range = CommentRange.new({ commentId: root!._id });
  paragraph.prepend(range).append(range.end);
  // A reply has one parent. Adding `first` to `other` must also take it out of the answers of
  // `root`, which keeps only `second`.
  other!.addAnswer(first!._id);
  expect([[...root!.answerComments], first!.parentComment]).toEqual([[second!._id], other!._id]);

  // Answers and ranges refer to a comment by its id, so both must follow when `refreshId` replaces
  // it. The old id is kept here to show that it finds nothing afterwards.
  const previousId = root!._id;
  root!.refreshId();
  second!.refreshId();
  expect(comments.getComment(previousId)).toBeUndefined();
  expect([...comments.collection]).toEqual([root, other, first, second]);
  expect([[...root!.answerComments], second!.parentComment]).toEqual([[second!._id], root!._id]);
  expect([root!.range, range.comment, second!.range]).toEqual([range, root, undefined]);
  range.removeSelf();
  comments.removeComment(root!._id);
  expect([range.hasComment, [...document.commentRanges], root!.destroyed]).toEqual([false, [], true]);
});

test("an observer of the comments is notified of the range of a thread, even if it is added later", () => {
  const { document, paragraph } = documentWith(text("a"));
  const seen: unknown[] = [];
  // The observer reads the collection and the `range` of each comment, so it depends on both.
  const stop = autorun(() => seen.push([...document.comments.collection].map(({ range }) => range)));
  const comment = new CommentNode();
  document.comments.addComment(comment);
  const range = CommentRange.new({ commentId: comment._id });
  paragraph.prepend(range).append(range.end);
  stop();
  // One entry per visible change: no comments, a comment without a range, and the same comment
  // once its range is in the text. Appending the end of the range adds no fourth entry.
  expect(seen).toEqual([[], [undefined], [range]]);
});

test("comments are preserved when a document is sent to another process", () => {
  const { document, paragraph } = documentWith(text("a"));
  const comment = CommentNode.new({ author: { name: "Анна" }, done: true }).append(
    new ParagraphNode().append(text("?")),
  );
  const answer = new CommentNode();
  document.comments.addComment(comment).addComment(answer);
  comment.addAnswer(answer._id);
  const range = CommentRange.new({ commentId: comment._id });
  paragraph.prepend(range).append(range.end);
  const [changed] = paragraph.stableChildren;
  changed!.update({ ins: {} });
  document.comments.addComment(RevisionCommentNode.new({ revisionId: changed!.ins!.id }));
  // Going through a JSON string shows that the chunk holds plain data only, without references to
  // nodes of the first model.
  const written = JSON.stringify(writeChunk(document));
  const copy = new ZizoveModel().run(() => readChunk(JSON.parse(written))) as DocumentNode;
  const [copied, copiedAnswer] = copy.comments.collection;
  expect([copied!.text, copied!.author, copied!.done]).toEqual(["?", { name: "Анна" }, true]);
  // The ids are compared within the copy, so the reply must be linked to the copied comment and
  // not merely resemble the first one.
  expect([...copied!.answerComments]).toEqual([copiedAnswer!._id]);
  expect(copied!.range!.comment).toBe(copied);
  const [revisionId] = [...copy.revisions.revisions][0]!;
  expect(copy.comments.getRevisionComment(revisionId)).toBeInstanceOf(RevisionCommentNode);
});

test("the display of a revision is updated when its discussion begins and ends", () => {
  const changed = text("a");
  const { document } = documentWith(changed);
  changed.update({ ins: {} });
  const discussion = RevisionCommentNode.new({ revisionId: changed.ins!.id });
  document.comments.addComment(discussion);
  expect(document.comments.getRevisionComment(changed.ins!.id)).toBe(discussion);
  const invalidated: unknown[] = [];
  // Registered after the discussion was added, so only the changes to its answers are counted.
  document.revisions.onInvalidate((node) => invalidated.push(node));
  // Three changes invalidate the node once: "one" begins the discussion, and after that at least
  // one answer is left. Removing "two" below ends it, which gives the second call.
  discussion.addAnswer("one").addAnswer("two").removeAnswer("one");
  expect([discussion.hasDiscussion, invalidated]).toEqual([true, [changed]]);
  discussion.removeAnswer("two");
  expect([discussion.hasDiscussion, invalidated.length]).toEqual([false, 2]);
});
