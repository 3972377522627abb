/*
 * Checks that comments survive opening and saving a file. The cases write the body and the comment
 * parts as XML strings, pass them to `openAndSave`, and look at the document or change it in the
 * `change` callback. Some then compare the saved strings, and others open the saved parts a second
 * time to show that they can be read back. In these strings, `w:id` connects a comment with its
 * marks in the text, and `w14:paraId` connects it with its entry in the extended comments.
 */
import { expect, it } from "vitest";
import { type AdditionalParts, openAndSave } from "../../testing/openAndSave.ts";
import { run } from "../../testing/textXml.ts";
import type { DocumentNode } from "../document/DocumentNode.ts";
import type { TextNode } from "../inline/TextNode.ts";
import { ParagraphNode } from "../paragraphs/ParagraphNode.ts";
import { CommentNode } from "./CommentNode.ts";
import { RevisionCommentNode } from "./RevisionCommentNode.ts";

const reference = (id: number) =>
  `<w:r><w:rPr><w:rStyle w:val="Reference"/></w:rPr><w:commentReference w:id="${id}"/></w:r>`;
const start = (id: number) => `<w:commentRangeStart w:id="${id}"/>`;
const end = (id: number) => `<w:commentRangeEnd w:id="${id}"/>`;

/**
 * The id must be a single digit from 1 to 9, since it also completes the day of the date and the
 * eight digits of `w14:paraId`: 3 gives 00000003, but 12 would give nine digits.
 */
const comment = (id: number, author: string, text: string) =>
  `<w:comment w:id="${id}" w:author="${author}" w:date="2024-05-0${id}T10:00:00Z"><w:p w14:paraId="0000000${id}">${run(text)}</w:p></w:comment>`;
/**
 * The ids are not ascending, so a thread sorted by id would fail the checks of its order.
 */
const comments = `<w:comments>${comment(3, "Анна", "Why?")}${comment(5, "Ben", "Because.")}${comment(4, "Анна", "I see.")}</w:comments>`;
/**
 * Both replies name the paragraph of comment 3 as their parent, and only comment 3 is done.
 */
const commentsExtended = `<w15:commentsEx><w15:commentEx w15:paraId="00000003" w15:done="1"/><w15:commentEx w15:paraId="00000005" w15:paraIdParent="00000003" w15:done="0"/><w15:commentEx w15:paraId="00000004" w15:paraIdParent="00000003" w15:done="0"/></w15:commentsEx>`;
/**
 * Ben has no entry here, so his comment must end up without a `userId`.
 */
const people = `<w15:people><w15:person w15:author="Анна"><w15:presenceInfo w15:providerId="p" w15:userId="1"/></w15:person></w15:people>`;
const thread = { comments, commentsExtended, people };

/**
 * Requires that the comment has a range and that a text node follows its start directly.
 */
const textOf = ({ range }: CommentNode) => (range!.nextSibling as TextNode).value;

it("keeps a thread with its replies, authors and range", async () => {
  const marks = [3, 5, 4];
  const body = `<w:p>${run("a")}${marks.map(start).join("")}${run("b")}${marks.map((id) => end(id) + reference(id)).join("")}</w:p>`;
  const check = ({ comments }: DocumentNode) => {
    const [root, first, second] = [...comments.collection];
    expect([root!.done, [...root!.answerComments], second!.parentComment]).toEqual([
      true,
      [first!._id, second!._id],
      root!._id,
    ]);
    expect([root, first].map((node) => node!.author?.userId)).toEqual(["1", undefined]);
    // The body has marks for all three comments, but in the model only the root of the thread has
    // a range.
    expect([textOf(root!), first!.range]).toEqual(["b", undefined]);
    return root!;
  };
  // `check` changes nothing, so the saved strings must be identical to those that were opened,
  // including the marks of the replies.
  const untouched = await openAndSave(body, { parts: thread, change: check });
  expect([untouched.body, untouched.part("comments.xml")]).toEqual([body, comments]);

  const changed = await openAndSave(body, {
    parts: thread,
    change(document) {
      const root = check(document);
      root.done = false;
      // The name stays the same while the `userId` changes from 1 to 2. Comment 4 still belongs to
      // the first account with this name.
      root.author = { name: "Анна", providerId: "p", userId: "2" };
    },
  });
  const withoutIds = (part = "") => part.replace(/ qix:_id="[^"]*"/g, "");
  expect(withoutIds(changed.body)).toBe(body);
  // Files tell authors apart by name, so the second account is saved with a space behind its name.
  // `replace` with a string changes the first match only, which is the author of comment 3.
  expect(withoutIds(changed.part("comments.xml"))).toBe(comments.replace("Анна", "Анна "));
  expect(changed.part("commentsExtended.xml")).toBe(commentsExtended.replace(`done="1"`, `done="0"`));
  expect(changed.part("people.xml")).toContain(`<w15:person w15:author="Анна "`);
});

it.each([
  ["a reference alone", `<w:p>${run("a")}${reference(3)}${run("b")}</w:p>`, "b"],
  ["markers between paragraphs", `<w:p/>${start(3)}<w:p>${run("a")}</w:p>${end(3)}<w:p>${reference(3)}</w:p>`, "a"],
  ["an end marker after the last paragraph", `<w:p>${start(3)}${run("a")}</w:p>${end(3)}`, "a"],
])("the range of a comment is found from %s", async (_, body, text) => {
  // Both comments have the id 3. The first one is kept, and the second must not replace its text.
  const parts = { comments: `<w:comments>${comment(3, "A", "first")}${comment(3, "A", "again")}</w:comments>` };
  await openAndSave(body, {
    parts,
    change({ comments }) {
      const [found, another] = [...comments.collection];
      expect([found!.text, another]).toEqual(["first", undefined]);
      const { range } = found!;
      // Even if the file has the markers between paragraphs, both ends of the range must be inside
      // one afterwards. In the second case they move to the start and the end of the paragraph
      // with "a".
      expect([range!.parent, range!.end.parent].map((node) => node?._typeName)).toEqual([
        "ParagraphNode",
        "ParagraphNode",
      ]);
      // Only the case with "b" has a reference without start and end markers. There the text is
      // expected behind the end of the range, otherwise right after its start.
      const behind = text === "b" ? range!.end.nextSibling : range!.nextSibling;
      expect((behind as TextNode).value).toBe(text);
    },
  });
});

it("ignores a comment with a duplicate id, and keeps a content control around the text of a comment", async () => {
  const controlled = comment(4, "A", "last").replace(
    /<w:p .*<\/w:p>/,
    "<w:sdt><w:sdtContent>$&</w:sdtContent></w:sdt>",
  );
  const { part } = await openAndSave("<w:p/>", {
    parts: { comments: `<w:comments>${comment(3, "A", "first")}${comment(3, "A", "again")}${controlled}</w:comments>` },
    change({ comments }) {
      expect([...comments.collection].map(({ text }) => text)).toEqual(["first", "last"]);
      // Changes each comment, so that the content control must also survive the saving of a
      // comment that was edited.
      for (const node of comments.collection) node.done = true;
    },
  });
  expect(part("comments.xml")!.replace(/ qix:_id="[^"]*"/g, "")).toContain(controlled);
});

/**
 * Adds a discussion whose first comment has no text, with one reply. The reply is added to the
 * collection as well, because `addAnswer` only takes its id.
 */
function discuss({ comments }: DocumentNode, revisionId: string): void {
  const discussion = RevisionCommentNode.new({ revisionId, author: { name: "A" } });
  const answer = CommentNode.new({ author: { name: "B" } }).append(new ParagraphNode());
  comments.addComment(discussion).addComment(answer);
  discussion.addAnswer(answer._id);
}

it("connects a discussion with its revision again", async () => {
  const deletion = `<w:del w:id="0" w:author="A" w:date="2024-05-01T10:00:00Z"><w:r><w:delText>b</w:delText></w:r></w:del>`;
  // Takes the first deleted node in the first paragraph of the first section, and requires that
  // there is one.
  const deletedIn = ({ firstChild }: DocumentNode) =>
    [...firstChild!.firstChild!.stableChildren].find((node) => node.del)!.del;
  const { body, part } = await openAndSave(`<w:p>${run("a")}${deletion}</w:p>`, {
    change: (document) => discuss(document, deletedIn(document)!.id),
  });
  // A deleted run is none of the kinds with a letter of their own, so its discussion is saved with
  // the owner "n". On opening, that means the node after the comment, and a reference behind the
  // deletion would miss it.
  expect(body.indexOf("<w:commentReference")).toBeLessThan(body.indexOf("<w:del "));
  // Other programs would show an empty comment above the reply.
  expect(part("comments.xml")).toContain("<w:strike/></w:rPr><w:t>b</w:t>");
  const parts: AdditionalParts = { comments: part("comments.xml"), commentsExtended: part("commentsExtended.xml") };
  await openAndSave(body, {
    parts,
    change(document) {
      const discussion = document.comments.getRevisionComment(deletedIn(document)!.id);
      const answers = [...discussion!.answerComments].map((id) => document.comments.getComment(id)!.author!.name);
      // Once connected with its revision, the discussion has no range in the text, although the
      // file has references for it.
      expect([answers, [...document.commentRanges]]).toEqual([["B"], []]);
    },
  });
});

it("saves a discussion without a revision at the end of the document", async () => {
  const { body, part } = await openAndSave(`<w:p>${run("a")}</w:p>`, {
    // No revision has the id "gone", so there is no node that the discussion could be placed next
    // to.
    change: (document) => discuss(document, "gone"),
  });
  // One reference is for the discussion and one for its reply.
  expect(body.match(/<w:commentReference/g)).toHaveLength(2);
  await openAndSave(body, {
    parts: { comments: part("comments.xml"), commentsExtended: part("commentsExtended.xml") },
    change({ comments }) {
      const [discussion] = [...comments.collection];
      // Opened again, the discussion has an ordinary range, whose end is the last node before the
      // sentinel that closes its parent.
      expect([[...discussion!.answerComments].length, discussion!.range!.end.nextSibling!.isSentinel]).toEqual([
        1,
        true,
      ]);
    },
  });
});

/**
 * Equations and text boxes are kept raw, so the marks within them are not nodes of the model. The
 * range stands beside the raw content instead.
 */
const equation = (...content: string[]) => `<m:oMath>${content.join("")}</m:oMath>`;
const x = "<m:r><m:t>x</m:t></m:r>";
const textBox = (content: string) =>
  `<w:r><w:pict><v:shape><v:textbox><w:txbxContent><w:p>${content}</w:p></w:txbxContent></v:textbox></v:shape></w:pict></w:r>`;

it.each([
  ["ends in an equation", start(3) + run("a") + equation(x, end(3), reference(3), x)],
  ["starts in an equation", equation(x, start(3), x) + run("a") + end(3) + reference(3)],
  ["is within an equation", equation(x, start(3), x, end(3), x) + reference(3)],
  ["is within a text box", textBox(start(3) + run("a") + end(3) + reference(3))],
])("a comment that %s has a range, and its markers are removed with it", async (_, content) => {
  const body = `<w:p>${content}</w:p>`;
  const parts = { comments: `<w:comments>${comment(3, "A", "first")}</w:comments>` };
  const rangeIn = ({ commentRanges }: DocumentNode) => [...commentRanges][0]!;
  const kept = await openAndSave(body, {
    parts,
    change: (document) => expect([...rangeIn(document).dependents].some((node) => "commentMarks" in node)).toBe(true),
  });
  // The marks within the raw content are saved in their place, and must not be written a second
  // time next to it.
  expect(kept.body).toBe(body);
  const removed = await openAndSave(body, {
    parts,
    change(document) {
      // The end goes first, because `rangeIn` looks up the range again for the second removal and
      // must still find it in the document.
      rangeIn(document).end.removeSelf();
      rangeIn(document).removeSelf();
    },
  });
  // This prefix covers the start, the end and the reference, so marks within the raw content must
  // be gone too.
  expect(removed.body).not.toContain("<w:comment");
});

it("keeps the thread of a comment that ends with a table", async () => {
  // The pattern has no `g` flag, so only the paragraph of comment 3 moves into a table, together
  // with the `w14:paraId` that its replies name as their parent.
  const inTable = comments.replace(/<w:p .*?<\/w:p>/, "<w:tbl><w:tr><w:tc>$&</w:tc></w:tr></w:tbl>");
  const change = ({ comments }: DocumentNode) => {
    const [root, answer] = [...comments.collection];
    expect([root!.done, [...root!.answerComments].length]).toEqual([true, 2]);
    // Toggling works for both openings, since the same callback runs on the saved parts again. The
    // root must stay done, as it is checked each time.
    answer!.done = !answer!.done;
  };
  const body = `<w:p>${reference(3)}</w:p>`;
  const { part } = await openAndSave(body, { parts: { comments: inTable, commentsExtended }, change });
  const parts = { comments: part("comments.xml"), commentsExtended: part("commentsExtended.xml") };
  await openAndSave(body, { parts, change });
});
