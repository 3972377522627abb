/*
 * Tests how comments get from the model to the elements of a file and back. The cases cover the
 * ids of revision discussions, the text of resolved ones, the places where
 * `RevisionCommentTransport` puts markers, and the markers of ordinary threads. `build` supplies a
 * small document, and `makeContext` replaces the import and export contexts, so that comment
 * elements can be read and written without a whole file. The generators of the reader and the
 * writer are run to their end by `runToEnd`.
 */
import { runToEnd, stopCounter } from "@zorvy/utils";
import { ensureIdented, get } from "@zorvy/xsd-types";
import { expect, it, test } from "vitest";
import { TextIdentity } from "../../common/identities.ts";
import type { ModelTreeNode } from "../../common/ModelTreeNode.ts";
import { BoundData } from "../../elements/BoundData.ts";
import { DocumentNode } from "../document/DocumentNode.ts";
import { TextNode } from "../inline/TextNode.ts";
import { UnsupportedTreeNode } from "../inline/UnsupportedTreeNode.ts";
import { ParagraphNode } from "../paragraphs/ParagraphNode.ts";
import { SectionNode } from "../sections/SectionNode.ts";
import { TableCellNode } from "../tables/TableCellNode.ts";
import { TableNode } from "../tables/TableNode.ts";
import { TableRowNode } from "../tables/TableRowNode.ts";
import { CommentNode } from "./CommentNode.ts";
import { CommentRange, type CommentRangeEnd } from "./CommentRange.ts";
import { commentRangeEndToOoxml, commentRangeStartToOoxml, writeCommentEx, writePerson } from "./commentElements.ts";
import { commentRichTextRuns, richTextToParagraphs } from "./commentRichText.ts";
import { RevisionCommentAnswerNode } from "./RevisionCommentAnswerNode.ts";
import { type CommentTextRun, RevisionCommentNode } from "./RevisionCommentNode.ts";
import { RevisionCommentTransport } from "./RevisionCommentTransport.ts";
import { readCommentElement } from "./readCommentElement.ts";
import { parseRevisionCommentId, resolveRevisionCommentOwner } from "./revisionCommentId.ts";
import { writeCommentElement } from "./writeCommentElement.ts";

const text = (value: string) => TextNode.new({ value });
/**
 * The ids in a file add a part after the colon of this id. Parsing has to return the id without
 * that part.
 */
const id = "qix:0123456789abcd";

// An "ri/n" part yields the kind "ri" and the owner "n", while "ru" yields a root without an
// intent. The unknown owner "x" and the plain id give `undefined`, so the id of an ordinary
// comment isn't taken for that of a discussion.
it.each([
  ["qix:ri/n/0123456789abcd", { type: "root", commentId: id, intent: { kind: "ri", owner: "n" } }],
  ["qix:ra/r/0123456789abcd", { type: "answer", commentId: id, decision: "r" }],
  ["qix:ru/0123456789abcd", { type: "root", commentId: id }],
  ["qix:ri/x/0123456789abcd", undefined],
  [id, undefined],
  ["", undefined],
])("the comment id %j is parsed", (written, meaning) => {
  expect(parseRevisionCommentId(written)).toEqual(meaning);
});

// The third value is only needed where reading gives other runs than were written: "a\nb" in one
// run comes back as "a", "\n" and "b".
it.each<[string, CommentTextRun[], CommentTextRun[]?]>([
  ["paragraphs", [{ text: "a" }, { text: "\n" }, { text: "\n" }, { text: "b", b: true, strike: true }]],
  ["several lines in one run", [{ text: "a\nb" }], [{ text: "a" }, { text: "\n" }, { text: "b" }]],
  ["empty text", []],
])("a resolved discussion keeps %s", (_, runs, expected = runs) => {
  const comment = new RevisionCommentNode();
  const paragraphs = richTextToParagraphs(runs);
  // Also holds for empty text: the first paragraph then gets a word joiner, which
  // `commentRichTextRuns` drops again, so that the result is an empty array.
  expect(paragraphs[0]!.length + paragraphs[0]!.childrenCount).toBeGreaterThan(1);
  for (const paragraph of paragraphs) comment.append(paragraph);
  expect(commentRichTextRuns(comment)).toEqual(expected);
});

/** The change, and the position of its discussion in the file, marked with `|` among the text of the paragraph. */
const places: [string, (parts: ReturnType<typeof build>) => [ModelTreeNode, "ins" | "del" | "change"], string][] = [
  ["inserted text", ({ second }) => [second, "ins"], "a|b"],
  ["a deleted paragraph mark", ({ paragraph }) => [paragraph.glyphNode, "del"], "ab|"],
  ["an inserted section end", ({ section }) => [section.tail!, "ins"], "last|"],
  ["a changed section", ({ section }) => [section, "change"], "|ab"],
  ["a deleted row that starts with a nested table", ({ row }) => [row, "del"], "|cell"],
];

/**
 * The section contains the paragraph "ab", a table with one row, and the paragraph "last". The
 * cell begins with an inner table, so the first paragraph in the row is not the one where the
 * discussion belongs. The search has to skip the inner table and find "cell".
 */
function build() {
  const [first, second] = [text("a"), text("b")];
  const paragraph = new ParagraphNode().append(first).append(second);
  const inner = new TableNode().append(new TableRowNode().append(new TableCellNode().append(new ParagraphNode())));
  const cell = new TableCellNode().append(inner).append(new ParagraphNode().append(text("cell")));
  const row = new TableRowNode().append(cell);
  const last = new ParagraphNode().append(text("last"));
  const section = new SectionNode().append(paragraph).append(new TableNode().append(row)).append(last);
  return { document: new DocumentNode().append(section), section, paragraph, second, row };
}

it.each(places)("the discussion of %s is connected with it again after saving", (_, choose, expected) => {
  const parts = build();
  const { document } = parts;
  const [node, slot] = choose(parts);
  // This creates the revision on the chosen node. Its id is read on the next line, so the order
  // matters.
  node.update({ [slot]: {} });
  const discussion = RevisionCommentNode.new({ revisionId: node[slot]!.id });
  const answer = RevisionCommentAnswerNode.new({ decision: "a" });
  // The reply has to be in the document too, because `commentThreadOf` looks up replies there and
  // leaves out those it doesn't find.
  document.comments.addComment(discussion).addComment(answer);
  discussion.addAnswer(answer._id);

  const transport = new RevisionCommentTransport();
  transport.prepare(document);
  const numbers = new Map([discussion, answer].map((comment, number) => [comment, number]));
  const numberOf = (comment: CommentNode) => numbers.get(comment as typeof discussion)!;
  const found: string[] = [];
  // Goes down to the paragraphs and asks for markers at their start, before each of their texts
  // and at their end. A discussion that is written at two of these places would therefore appear
  // twice in `found`.
  const visit = (container: ModelTreeNode): void => {
    if (!ParagraphNode.is(container)) {
      for (const child of container.stableChildren) if (!child.isLeaf) visit(child);
      return;
    }
    const texts = [...container.stableChildren].filter(TextIdentity.is);
    // Records the position as text: for the texts "a" and "b", index 1 gives "a|b" and index 2
    // gives "ab|". `next` is the node that follows the markers, or `undefined` at the end of the
    // paragraph.
    const note = (marks: { __tag?: string }[], index: number, next: ModelTreeNode | undefined) => {
      if (!marks.length) return;
      const words = texts.map(({ value }) => value);
      found.push(`${words.slice(0, index).join("")}|${words.slice(index).join("")}`);
      // There are two comments, the discussion and its reply: both start markers come first, then
      // each end marker with its own reference run.
      const tags = ["commentRangeStart", "commentRangeStart", "commentRangeEnd", "r", "commentRangeEnd", "r"];
      expect(marks.map(({ __tag }) => __tag)).toEqual(tags);
      const meaning = parseRevisionCommentId(transport.getCommentId(discussion)) as any;
      // The position and the written id together must lead back to the same revision object, not
      // just to an equal one.
      expect(resolveRevisionCommentOwner(container, next, meaning.intent)).toBe(node[slot]);
    };
    note(transport.getParagraphStartNodes(container, numberOf), 0, container.firstChild);
    for (const [index, child] of texts.entries()) note(transport.getBeforeNodeNodes(child, numberOf), index, child);
    note(transport.getParagraphEndNodes(container, numberOf), texts.length, undefined);
  };
  visit(document);
  expect([found, transport.hasAnchors]).toEqual([[expected], true]);
  expect(transport.getCommentId(answer)).toBe(answer._id.replace(":", ":ra/a/"));
  // `prepare` skips a discussion without replies and clears the earlier positions. The transport
  // then knows no revision for it, so its id falls back to the "ru" form without an intent.
  discussion.removeAnswer(answer._id);
  transport.prepare(document);
  expect([transport.hasAnchors, transport.getCommentId(discussion)]).toEqual([
    false,
    discussion._id.replace(":", ":ru/"),
  ]);
});

// The range has one id but the thread needs two start markers, so only the first marker carries
// the id of the range.
test("markers are written for a comment and each of its replies", () => {
  const { document, paragraph } = build();
  const [comment, answer] = [new CommentNode(), new CommentNode()];
  document.comments.addComment(comment).addComment(answer);
  comment.addAnswer(answer._id);
  const range = CommentRange.new({ commentId: comment._id });
  paragraph.prepend(range).append(range.end);
  const numberOf = (node: CommentNode) => (node === comment ? 4 : 5);
  const { _id: rangeId } = range;
  const starts = commentRangeStartToOoxml(range, numberOf);
  expect(starts.map(({ id, _id }) => [id, _id])).toEqual([
    [4, rangeId],
    [5, undefined],
  ]);
  const [reference4, reference5] = [4, 5].map((id) => ({ children: [{ __tag: "commentReference", id }] }));
  expect(commentRangeEndToOoxml(range.end as CommentRangeEnd, numberOf)).toMatchObject([
    { __tag: "commentRangeEnd", id: 4 },
    reference4,
    { __tag: "commentRangeEnd", id: 5 },
    reference5,
  ]);
  expect(writeCommentEx({ comment, paraId: "1" })).toMatchObject({ __tag: "commentEx", done: false, paraId: "1" });
  // An author needs both `providerId` and `userId` to get an element. The name alone gives
  // `undefined`.
  expect([writePerson({ name: "A" }), writePerson({ name: "A", userId: "1", providerId: "2" })?.author]).toEqual([
    undefined,
    "A",
  ]);
});

/** A fake context for reading and writing, with the members that comments need. */
function makeContext() {
  // Collects what the reader passes to `setComment` after the comment itself.
  const registered: unknown[] = [];
  return {
    registered,
    stopCounter: stopCounter(),
    boundData: new BoundData(),
    commentsBuilder: {
      setComment: (_: CommentNode, ...rest: unknown[]) => void registered.push(rest),
    },
    closeStory() {},
    // Each block is placed before those read earlier, so the order "a", "b" that the test expects
    // requires the last block to be read first.
    *readBlock(element: any, comment: CommentNode) {
      yield;
      const isParagraph = element.__tag === "p";
      comment.prepend(
        isParagraph
          ? new ParagraphNode().append(text(element.text))
          : UnsupportedTreeNode.new({ unsupported: element }),
      );
    },
    // Keeps just the text of a paragraph's first child, which is enough for the paragraphs here.
    // Unsupported nodes are written as a copy of their element.
    *writeBlock(node: ModelTreeNode): Generator<void, any, void> {
      yield;
      if (UnsupportedTreeNode.is(node)) return [{ ...node.unsupported }];
      return [ensureIdented({ text: (node.firstChild as TextNode).value, children: [] }, get("w:CT_P"), "p")];
    },
    commentsTransformer: { getCommentId: () => 7, issueParaId: () => `0000000${next++}` },
    revisionCommentsTransformer: new RevisionCommentTransport(),
  };
}
/**
 * All contexts share this counter, and it is never reset. The id "00000002" expected below depends
 * on no earlier test having issued ids.
 */
let next = 1;

test("a comment keeps its paragraphs and its table when it is read and written", () => {
  const table = ensureIdented({ children: [] }, get("w:CT_Tbl"), "tbl");
  const paragraphs = ["a", "b"].map((word) => ensureIdented({ text: word, paraId: word }, get("w:CT_P"), "p"));
  const element: any = { _id: id, id: 3, author: "Анна", date: "2024-01-01T00:00:00Z" };
  element.children = [paragraphs[0], table, paragraphs[1]];
  const context = makeContext();
  const comment = runToEnd(readCommentElement(element, new Map(), context));
  // The comment is registered with its number in the file, 3, and the id of its last paragraph,
  // "b", since the extension of a comment refers to it by its last paragraph.
  expect(context.registered).toEqual([[3, "b", undefined]]);
  expect([comment._id, comment.author?.name, comment.text]).toEqual([id, "Анна", "a\nb"]);
  const { element: written, paraId } = runToEnd(writeCommentElement(comment, context));
  expect(written).toMatchObject({ _id: id, id: 7, author: "Анна", date: element.date });
  // The table has no counterpart in the model here, but must keep its place between the two
  // paragraphs.
  expect(written.children.map(({ __tag }) => __tag)).toEqual(["p", "tbl", "p"]);
  // Two paragraphs take the ids 1 and 2, and the returned one belongs to the last paragraph.
  expect(paraId).toBe("00000002");
});

// The saved text is written as paragraphs, and reading turns these back into `finalization`
// instead of children. The "ru" id marks the element as the root of a discussion.
test("a resolved discussion keeps its text, but no paragraphs", () => {
  const context = makeContext();
  const settled = RevisionCommentNode.new({ finalization: { richText: [{ text: "old" }] } });
  const { element } = runToEnd(writeCommentElement(settled, context));
  const copy = runToEnd(readCommentElement({ ...element, _id: "qix:ru/aaaaaaaaaaaaaa" }, new Map(), context));
  expect(copy).toBeInstanceOf(RevisionCommentNode);
  expect([copy.childrenCount, (copy as RevisionCommentNode).finalization]).toEqual([0, settled.finalization]);
});
