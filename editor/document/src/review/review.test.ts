/*
 * Drives the document editor's tracked changes from end to end: small WordprocessingML bodies are
 * opened, edited through editor commands, often saved and reopened, and then accepted or rejected.
 * Results are read from shared singletons such as revisionGroups, reviewStore, commentStore and
 * editorSelection, which follow the editor opened last, so constructing a TestEditor from saved
 * data redirects them. An edit belongs to the user name set in localSession when it is made, so
 * tests switch authors by assigning that name first. Selections are written as text patterns with
 * "|" for the caret, "[" and "]" for a range and "¶" for a paragraph mark. Expected texts use the
 * same mark for the end of a paragraph.
 */
import "@zorvy/mapper/testing";
import { FeatureFlagKey } from "@zorvy/constants";
import { replyKeyOf, toastStore } from "@zorvy/design-system/core";
import { actionTable, featureFlags, localSession } from "@zorvy/editor-shared";
import { setLocale } from "@zorvy/i18n";
import { service } from "@zorvy/signals";
import { type CommentNode, commentThreadOf, type RevisionCommentNode } from "@zorvy/zizove";
import { documentPackage } from "@zorvy/zizove/testing";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { dropContent } from "../clipboard/drag/dropContent.ts";
import { moveTextRange } from "../clipboard/drag/moveTextRange.ts";
import { findCommentTarget } from "../comments/CommentDraft.ts";
import { commentRangeEnds } from "../comments/CommentRangeAnchors.ts";
import { commentStore } from "../comments/CommentStore.ts";
import { addComment, deleteComment } from "../comments/commentCommands.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { command } from "../editing/command.ts";
import { edit } from "../editing/TrackingSwitch.ts";
import { formatText, toggleFontStyle } from "../formatting/formatText.ts";
import { insertPageNumbers } from "../headers/insertPageNumbers.ts";
import { TreeOp } from "../instructions/Instruction.ts";
import { editLink, insertLink } from "../links/linkCommands.ts";
import { toggleList } from "../lists/applyListToSelection.ts";
import { allSections } from "../pageSetup/sections.ts";
import { formatParagraphs } from "../paragraphs/formatParagraphs.ts";
import { compareInDocument } from "../positions/compareInDocument.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { removeSelectedTableColumns } from "../tables/structure/columns.ts";
import { insertTable } from "../tables/structure/insertTable.ts";
import { removeSelectedTableRows } from "../tables/structure/rows.ts";
import { editAtRandom } from "../testing/editAtRandom.ts";
import { openEditor, TestEditor } from "../testing/index.ts";
import { mixedDocumentBody, mixedDocumentParts } from "../testing/mixedDocument.ts";
import { type RandomCommand, randomCommands } from "../testing/randomCommands.ts";
import { checkResolving } from "../testing/trackAtRandom.ts";
import {
  bookmark,
  commented,
  del,
  ins,
  link,
  p,
  revisedMark,
  revisionElementStart,
  run,
  table,
} from "../testing/xml.ts";
import type { ReviewDecision } from "../tracking/ReviewDecision.ts";
import { revisionMode, setTracking } from "../tracking/RevisionMode.ts";
import { deleteBackward } from "../typing/handleDeletionKeys.ts";
import { handleEnterKey } from "../typing/handleEnterKey.ts";
import { insertParagraphMark } from "../typing/insertParagraphMark.ts";
import { insertBreak, typeText } from "../typing/typeText.ts";
import { plainTextOf } from "./descriptions/DescriptionLine.ts";
import { describeGroup } from "./descriptions/describeGroup.ts";
import { summarisePresentText } from "./descriptions/summariseTextItems.ts";
import { answerRevisionGroup } from "./discussions.ts";
import { RevisionGroup } from "./groups/RevisionGroup.ts";
import { RevisionGroups, revisionGroups } from "./groups/RevisionGroups.ts";
import { type ReviewItem, reviewKeyOf, reviewStore } from "./ReviewStore.ts";
import { resolveAll, resolveGroup, resolveSelection } from "./resolveCommands.ts";
import { acceptActions, rejectActions } from "./reviewActions.ts";

/**
 * Reads the current groups on every call, so the same expression can be compared before and after
 * a step. The result has one entry per group in the same order, which lets tests use an index in
 * it as an index in revisionGroups.groups. Lines of a group are joined by " / ": a replacement has
 * the lines "Replaced: two" and "with: 2".
 */
const cards = () =>
  revisionGroups.groups.map((group) =>
    describeGroup(group)
      .map(({ label, text }) => `${label}: ${plainTextOf(text)}`)
      .join(" / "),
  );

/**
 * Tracking is switched on after the body is opened, so revisions in a test come either from its
 * XML or from its later edits. The cards are read once before the first edit, so that later
 * expectations concern groups that had already been read and then had to follow the edits.
 */
async function openTracking(body: string) {
  const editor = await openEditor(body);
  setTracking(true);
  expect(cards()).toBeDefined();
  return editor;
}

/**
 * Resolves one group per call: the first in the list whose first revision is by this author.
 * Without such a group it does nothing, so loops may call it for an author whose changes have
 * already gone.
 */
function settleOf(author: string, decision: ReviewDecision) {
  const group = revisionGroups.groups.find(({ firstRevision }) => firstRevision.author.name === author);
  if (group) resolveGroup(group, decision);
}

/**
 * The review list also holds cards that aren't revision groups, such as comments; for these and
 * for no card the author is undefined.
 */
const authorOf = (card: ReviewItem | undefined) =>
  card instanceof RevisionGroup ? card.firstRevision.author.name : undefined;

/**
 * Turning the page swaps width and height and rotates the margins with the sheet: margins of 1, 2,
 * 3, 4 for top, right, bottom, left become 4, 1, 2, 3. The card is still expected to mention the
 * orientation alone.
 */
const turnPage = command({ actionName: "turn" }, () => {
  const section = allSections()[0]!;
  const { pgSz, pgMar } = section;
  edit().updateSectionProperties(section, {
    pgSz: { orient: "landscape", w: pgSz.h, h: pgSz.w },
    pgMar: { top: pgMar.left, right: pgMar.top, bottom: pgMar.right, left: pgMar.bottom },
  });
});

/**
 * The expected card spells out the values given here: "end" in the footer reads as "bottom right",
 * and an undefined start as "starting at 1".
 */
const numberPages = () =>
  insertPageNumbers(allSections(), { place: "footer", alignment: "end", isOnFirstPage: true, start: undefined });

// Expected cards are English texts, and tests change the user name, so both are set again before
// each test instead of relying on what the previous one left.
beforeEach(() => {
  setLocale("en");
  service.instantiate(revisionMode);
  localSession.userName = "Анна";
  featureFlags.overrideFlagsSet.add(FeatureFlagKey.REVISION_TABLES);
});

// Real timers are restored here as well, because a test that fails halfway doesn't reach its own
// call.
afterEach(() => {
  vi.useRealTimers();
  featureFlags.overrideFlagsSet.clear();
});

describe("the cards of revisions", () => {
  // The word "two" is italic from the start, so that switching italic off on it is a real change
  // with the card "Format: not italic".
  const body =
    p(run("one ") + run("two", "<w:i/>") + run(" three")) +
    p("four") +
    p(link("five")) +
    table(["A1", "B1"], ["A2", "B2"]) +
    p("end");
  // Each row holds a selection, an edit and the single card expected for it. Several steps may end
  // in one group: text, a paragraph mark and more text give "Added: and a half" without mentioning
  // the mark. A new link with its own text gives one group with two lines, since both the text and
  // the link are new.
  it.each<[string, () => unknown, string]>([
    ["one| two", () => [typeText(" and"), insertParagraphMark(), typeText("a half")], "Added: and a half"],
    ["[one two] three", deleteBackward, "Deleted: one two"],
    ["[two]", () => typeText("2"), "Replaced: two / with: 2"],
    ["¶|four", deleteBackward, "Deleted: paragraph"],
    ["four|", () => typeText("  "), "Added: space × 2"],
    ["fo|ur", () => insertBreak("page"), "Added: page break"],
    ["fo|ur", () => insertTable(1, 1), "Added: table"],
    ["[one two three¶fo]ur", () => toggleFontStyle("bold", true, false), "Format: bold"],
    ["[two]", () => toggleFontStyle("italic", true, false), "Format: not italic"],
    ["[three¶four]", () => formatParagraphs({ textAlign: "center" }), "Format: alignment"],
    ["[three¶four]", () => toggleList("numbered"), "Format: list added"],
    ["[one two]", () => insertLink({ url: "https://a.ru" }), "Link added: one two"],
    ["four|", () => insertLink({ url: "https://a.ru", text: "here" }), "Added: here / Link added: here"],
    ["A|1", removeSelectedTableRows, "Deleted: table row A1 B1"],
    ["B|2", removeSelectedTableColumns, "Deleted: table column B1 B2"],
    ["|one", numberPages, "Page numbers added: bottom right, shown on the first page, starting at 1"],
    ["|one", turnPage, "Format: page orientation"],
  ])('for edits at "%s" describe what was done, also after reopening', async (selection, act, card) => {
    const editor = await openTracking(body);
    editor.select(selection);
    act();
    expect(cards()).toEqual([card]);
    // The new editor replaces the current document, so the next line describes groups built from
    // the saved file. It fails if an edit leaves a state that the file can't express.
    new TestEditor(editor.save());
    expect(cards()).toEqual([card]);
  });

  it("separate the alternating text of two authors within a minute", async () => {
    const editor = await openTracking(p("a") + p("b"));
    editor.select("a|");
    // Each turn starts a paragraph after the previous author's text, so insertions of different
    // authors touch each other and have nearly the same time. Only the author can separate them.
    for (const [author, text] of [
      ["Анна", "Glue boils."],
      ["Борис", "Saws cut."],
      ["Анна", "Nails hold."],
    ] as const) {
      localSession.userName = author;
      insertParagraphMark();
      typeText(text);
    }
    // The first user is still set here, so this replaces a word inside the second user's insertion
    // and splits it. The word "cut" then appears in two cards: as replaced by one author, and in
    // "Added: cut." as part of the other's insertion, which is still undecided.
    editor.select("[cut]");
    typeText("sing");
    expect(cards()).toEqual([
      "Added: Glue boils.",
      "Added: Saws",
      "Replaced: cut / with: sing",
      "Added: cut.",
      "Added: Nails hold.",
    ]);
  });

  it("separate a replacement from its author's own replacement of another user's text", async () => {
    const dated = (xml: string, day: number) => xml.replaceAll("2026-05-01", `2026-05-0${day}`);
    // The dates are set from the inside out. The inner deletion already has day 2 when the outer
    // call runs, and that call looks for the first day alone, so "50" was inserted on day 1 and
    // deleted on day 2 by someone else.
    const answered = dated(ins(dated(del(run("50"), "Борис"), 2)), 1);
    const answer = dated(ins(run("40"), "Борис"), 2);
    const editor = await openTracking(p(answer + answered + del(run("30"))));
    editor.select("[40]");
    typeText("45");
    expect(cards()).toContain("Replaced: 40 / with: 45");
    // The position of the card in the list is the index of its group, so the group can be found by
    // its description.
    resolveGroup(revisionGroups.groups[cards().indexOf("Replaced: 40 / with: 45")]!, "reject");
    // The plain text includes text that is marked as deleted, hence 40, 50 and 30 in a row. "50"
    // is in both cards, as the new text of one replacement and the old text of the next.
    expect([editor.plainText, cards()]).toEqual(["405030¶", ["Replaced: 50 / with: 40", "Replaced: 30 / with: 50"]]);
  });

  // The old target is a bookmark in the document, which the card names by the bookmarked text
  // "Prices"; the new one is shown as its address.
  it("show the old and the new target of a link", async () => {
    (await openTracking(p(bookmark(run("Prices"))) + p(link("five")))).select("fi|ve");
    editLink({ url: "https://a.ru" });
    expect(cards()).toEqual(["Link replaced: Prices / with: https://a.ru"]);
  });

  it("describe the number of pages as a field, because its value differs from that in the file", async () => {
    // A complex field consists of a begin mark, the code, a separator, the stored result and an
    // end mark. The stored result is 77 although the document is tiny, so a card that quoted it
    // would not match what is displayed.
    const mark = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
    const code = "<w:r><w:instrText>NUMPAGES</w:instrText></w:r>";
    const count = mark("begin") + code + mark("separate") + run("77") + mark("end");
    // The revision is in the footer, so this also checks that groups cover text outside the body.
    await openEditor(p("a"), { footer: `<w:ftr>${p(run("Page 1") + ins(run(" of ") + count))}</w:ftr>` });
    expect(cards()).toEqual(["Added: of field"]);
  });

  it("separate authors, and consecutive replacements", async () => {
    const replaced = (...texts: [string, string]) => del(run(texts[0])) + ins(run(texts[1]));
    await openTracking(p(replaced("a", "b") + replaced("c", "d") + del(run("e")) + ins(run("f"), "Boris")));
    // A deletion after an insertion starts a new replacement if its own author's insertion
    // follows, as "c" does with "d". The deleted "e" is followed by another author's "f", so it
    // joins the replacement before it and gives "ce" with "d".
    expect(cards()).toEqual(["Replaced: a / with: b", "Replaced: ce / with: d", "Added: f"]);
  });

  // The first deletion touches the replaced word, so both belong to one card. In the second row
  // the deleted paragraph mark is part of the group too, but the description keeps to the words.
  it.each([
    ["[one ]two", "[two]", "Replaced: one two / with: new"],
    ["two[¶]three", "[three]", "Replaced: three / with: new"],
  ])("show a replaced word with the new one, also after deleting %s before it", async (deleted, replaced, card) => {
    const editor = await openTracking(p("one two") + p("three four"));
    editor.select(deleted).run(deleteBackward);
    editor.select(replaced).run(() => typeText("new"));
    expect(cards()).toEqual([card]);
  });

  it("omit a revision without text, until it has text again", async () => {
    const editor = await openTracking(p(run("a") + del(run("")) + run("b")));
    expect(cards()).toEqual([]);
    // The second run of the paragraph is the empty deleted one between "a" and "b".
    const { _id } = editor.document.sections[0]!.firstChild!.firstChild!.nextSibling!;
    // The instruction puts text directly into the deleted run. Ordinary typing goes through the
    // editing commands and would not be a way to make a deleted run longer.
    command({ actionName: "write" }, () => commandManager.handle([TreeOp.InsertText, _id, 0, "old"]))();
    expect(cards()).toEqual(["Deleted: old"]);
  });

  it("separate an insertion from its later replacement by an author of the same name", async () => {
    const later = (xml: string) => xml.replaceAll("2026-05-01", "2026-05-02");
    // The insertion is wrapped around the deletion after the date was changed, so it keeps the
    // earlier day: "20" was inserted on the first day and deleted on the second under the same
    // author name.
    const answered = later(del(run("20"))).replace(/<w:del .*<\/w:del>/, (deleted) => ins(deleted));
    const editor = await openTracking(p(del(run("30")) + answered + later(ins(run("25"))) + run(" days")));
    // Author names can't separate these changes, so the dates have to: "20" is the new text of the
    // first replacement and the old text of the second.
    expect(cards()).toEqual(["Replaced: 30 / with: 20", "Replaced: 20 / with: 25"]);
    // The saved file has another name for the author of the deletion.
    new TestEditor(editor.save());
    expect(cards()).toEqual(["Replaced: 30 / with: 20", "Replaced: 20 / with: 25"]);
    // Rejecting the later replacement removes "25" and revives "20", which is still an undecided
    // insertion, so the first card is unchanged.
    resolveGroup(revisionGroups.groups[1]!, "reject");
    expect(cards()).toEqual(["Replaced: 30 / with: 20"]);
  });

  it("show a single word as moved only if it was dragged", async () => {
    const editor = await openTracking(p("one two three") + p("not so") + p("quite so"));
    editor.select("|one");
    // The target has to be read before the next select call, which moves the selection to the text
    // to be dragged. Most tests with moves follow this order.
    const target = editorSelection.caret!;
    editor.select("[three]").run(() => moveTextRange(target, editorSelection.ranges));
    editor.select("[not]").run(deleteBackward);
    // The same word is now deleted in one paragraph and added in another, as in a move, but no
    // drag connects them. The expectation is checked after reopening, so the file must keep that
    // difference too.
    editor.select("|quite").run(() => typeText("not"));
    new TestEditor(editor.save());
    expect(cards()).toEqual(["Moved: three", "Deleted: not", "Added: not"]);
  });

  it.each<[string, () => unknown, string, string]>([
    ["pays| 0.2", () => typeText(" only"), "Added: only", "She pays only 0.2 a day."],
    ["[pays]", () => typeText("owes"), "Replaced: pays / with: owes", "She owes 0.2 a day."],
  ])(
    "show a move as one revision while text is typed at %s in it, and both can be resolved in either order",
    async (selection, act, card, words) => {
      // The typed text is accepted in both runs, so the words are the same and the decision on the
      // move determines just their place: before "One" if accepted, after it if rejected.
      for (const [decision, text] of [
        ["accept", `${words}¶One¶Two¶`],
        ["reject", `One¶${words}¶Two¶`],
      ] as const) {
        // The text inside the move is typed either by its author or by another user, and either
        // change is resolved first.
        for (const [isMoveFirst, writer] of [
          [true, "Борис"],
          [false, "Борис"],
          [true, "Анна"],
          [false, "Анна"],
        ] as const) {
          localSession.userName = "Анна";
          let editor = await openTracking(p("One") + p("She pays 0.2 a day.") + p("Two"));
          editor.select("|One");
          const target = editorSelection.caret!;
          editor.select("[She pays 0.2 a day.¶]").run(() => moveTextRange(target, editorSelection.ranges));
          localSession.userName = writer;
          editor.select(selection);
          act();
          editor = new TestEditor(editor.save());
          expect(cards()).toContain(card);
          // Groups are looked up again in each round, because resolving the first one may replace
          // the objects of the other.
          for (const isMove of [isMoveFirst, !isMoveFirst]) {
            const group = revisionGroups.groups.find((group) => group.isMove === isMove)!;
            editor.run(() => resolveGroup(group, isMove ? decision : "accept"));
          }
          expect([editor.plainText, cards()]).toEqual([text, []]);
        }
      }
    },
  );

  it.each([
    ["[two]", "three|", "three t|wo", "One three t-wo."],
    ["[three]", "|One", "t|hree One", "t-hree One two."],
    ["[One]", "two|", "two O|ne", "two O-ne three."],
  ])(
    "keep the spaces around a dragged word when it is moved back after text was typed in %s",
    async (word, position, caret, moved) => {
      // Inserts the typed hyphen after the first letter, as the third column does with its caret:
      // "[two]" becomes "t-wo".
      const written = word.replace(/\[(.)(.*)\]/, "$1-$2");
      // When the move is rejected, the word returns with the hyphen and with one space on each
      // side: "One t-wo three.". Dropping a word adapts the spaces at both places, and these
      // changes must be taken back with the move.
      for (const [decision, text] of [
        ["accept", moved],
        ["reject", "One two three.".replace(word.slice(1, -1), written)],
      ] as const) {
        for (const isMoveFirst of [true, false]) {
          localSession.userName = "Анна";
          let editor = await openTracking(p("One two three."));
          editor.select(position);
          const target = editorSelection.caret!;
          editor.select(word).run(() => dropContent(target, editorSelection.ranges, false));
          localSession.userName = "Борис";
          editor.select(caret).run(() => typeText("-"));
          editor = new TestEditor(editor.save());
          // Sorted, because the order of the two cards depends on where the word was dropped.
          expect(cards().sort()).toEqual(["Added: -", `Moved: ${written}`]);
          for (const isMove of [isMoveFirst, !isMoveFirst])
            resolveGroup(revisionGroups.groups.find((group) => group.isMove === isMove)!, isMove ? decision : "accept");
          expect([editor.plainText, cards()]).toEqual([`${text}¶`, []]);
        }
      }
    },
  );

  it.each([
    ["added", ins(run("new "), "Борис"), "[One new two]", "One two four"],
    ["deleted", del(run("old "), "Борис"), "[One old two]", "One old two four"],
  ])("leave no text behind if moved text includes some that had been %s", async (_, change, words, text) => {
    // Another user's change lies within the dragged text, and a third user types into it
    // afterwards. Rejecting from the front and from the back meets these nested changes in
    // opposite orders, and both must give the text from before them.
    for (const isFromEnd of [false, true]) {
      localSession.userName = "Анна";
      // The selection contains only one marker of the bookmark, so the moved text gets a copy of it.
      let editor = await openTracking(p(run("One ") + change + bookmark(run("two four"))) + p("end"));
      editor.select("end|");
      const target = editorSelection.caret!;
      editor.select(words).run(() => dropContent(target, editorSelection.ranges, false));
      localSession.userName = "Вера";
      // The "¶" in the pattern selects the moved copy, which ends its paragraph; the original
      // "two" is followed by " four".
      editor.select("t|wo¶").run(() => typeText("-"));
      editor = new TestEditor(editor.save());
      // The list is read anew in each round, since rejecting one group can remove or change
      // others. The loop ends when no group is left.
      while (revisionGroups.groups.length) resolveGroup(revisionGroups.groups.at(isFromEnd ? -1 : 0)!, "reject");
      expect(editor.plainText).toBe(`${text}¶end¶`);
    }
  });

  // A picture has no text; the patterns refer to it as "◻".
  const picture = `<w:r><w:drawing><wp:inline><wp:extent cx="190500" cy="190500"/><wp:docPr id="7" name="a"/>
    <a:graphic><a:graphicData><pic:pic/></a:graphicData></a:graphic></wp:inline></w:drawing></w:r>`;
  const linked = (content: string) => `<w:hyperlink w:anchor="top">${content}</w:hyperlink>`;
  it.each([
    ["a picture", picture, "[◻]", "One|"],
    ["a word", run("two"), "[two]", "One|"],
    ["a paragraph", run("two"), "[a two z¶]", "|last"],
    ["the last paragraph", run("two"), "[end two]", "|One"],
  ])("keep the comment and the link of %s that was dragged", async (name, content, dragged, position) => {
    const about = commented(linked(content));
    // In the case of the last paragraph, the dragged text ends the document, so there is no
    // paragraph after it that could take over its mark. The other cases have two more paragraphs
    // behind it.
    const body = name.includes("last")
      ? p("One") + p(run("end ") + about)
      : p(run("a ") + about + run(" z")) + p("One") + p("last");
    const comments = `<w:comments><w:comment w:id="1" w:author="A">${p("why?")}</w:comment></w:comments>`;
    for (const decision of ["accept", "reject"] as const) {
      const editor = await openEditor(body, { comments });
      // Taken before tracking and dragging, as the text to which a rejection must return exactly.
      const opened = editor.plainText;
      setTracking(true);
      editor.select(position);
      const target = editorSelection.caret!;
      editor.select(dragged).run(() => dropContent(target, editorSelection.ranges, false));
      resolveAll(decision);
      // The comment has to enclose the link, and the link its content, in this order. The "s" flag
      // lets the pattern run across the line break in the XML of the picture.
      expect(editor.savedBody).toMatch(
        /<w:commentRangeStart[^>]*><w:hyperlink[^>]*><w:r>.*(two|drawing).*<\/w:hyperlink><w:commentRangeEnd/s,
      );
      // A move keeps both an old and a new copy until it is resolved, so a marker could be left in
      // each. One start marker means that the comment went with the copy that stayed.
      expect(editor.savedBody.match(/<w:commentRangeStart/g)).toHaveLength(1);
      expect(editor.savedPart("comments.xml")).toContain("why?");
      expect(editor.plainText === opened).toBe(decision === "reject");
    }
  });

  it.each(["Анна", "Борис"])("restore the text after %s has dragged part of a moved word", async (author) => {
    const editor = await openTracking(p("One two three") + p("four five six"));
    const text = editor.plainText;
    const drag = (words: string, position: string) => {
      editor.select(position);
      const target = editorSelection.caret!;
      editor.select(words).run(() => dropContent(target, editorSelection.ranges, false));
    };
    localSession.userName = "Анна";
    drag("[two]", "four |five");
    localSession.userName = author;
    // The pattern relies on the space that the first drop put between "two" and "five". Part of a
    // word that has already been moved is moved on, so a second move starts inside the first one.
    drag("t[wo ]five", "si|x");
    localSession.userName = "Вера";
    editor.select("f|ive").run(() => typeText("-"));
    // A third user's typing, the second drag and the first drag are rejected together and must add
    // up to the opened text.
    resolveAll("reject");
    expect(editor.plainText).toBe(text);
  });

  it("restore the formatting of the last paragraph mark after its text was dragged", async () => {
    const editor = await openTracking(p("One"));
    localSession.userName = "Анна";
    editor.select("One|").run(insertParagraphMark);
    // The shading is set without selected text in a paragraph that was just begun, so no words
    // carry it. It has to vanish with the paragraph, which the check for "w:shd" in the saved body
    // covers.
    formatText({ shdColor: "#FFFF00" });
    insertParagraphMark();
    localSession.userName = "Борис";
    typeText("x");
    editor.select("|One");
    const target = editorSelection.caret!;
    editor.select("[x]").run(() => dropContent(target, editorSelection.ranges, false));
    resolveAll("reject");
    expect([editor.plainText, editor.savedBody.includes("w:shd")]).toEqual(["One¶", false]);
  });

  it("separate moves that were made at the same time", async () => {
    // Only the date is faked, so other timers go on working while the editor opens. Both drags get
    // exactly the same time and author, so these can't tell the moves apart.
    vi.useFakeTimers({ toFake: ["Date"] });
    const editor = await openTracking(p("One two") + p("three four") + p("end"));
    for (const word of ["[two]", "[four]"]) {
      editor.select("end|");
      const target = editorSelection.caret!;
      editor.select(word).run(() => dropContent(target, editorSelection.ranges, false));
    }
    vi.useRealTimers();
    // The first move in the list is that of "two". After its rejection the word exists once, while
    // "four" is still found twice, at its old and its new place, because its move is undecided.
    resolveGroup(revisionGroups.groups.find(({ isMove }) => isMove)!, "reject");
    expect(editor.plainText.match(/two/g)).toHaveLength(1);
    expect(editor.plainText.match(/four/g)).toHaveLength(2);
  });

  // Moves the present selection. Its ranges are taken first, because selecting the target replaces
  // them.
  const moveTo = (editor: TestEditor, target: string) => {
    const { ranges } = editorSelection;
    editor.select(target);
    moveTextRange(editorSelection.caret!, ranges);
  };
  // Enter creates an empty paragraph at the given line, and "¶|¶" then finds it as the place
  // between two paragraph marks. The text is selected after Enter, so its ranges belong to the
  // changed document.
  const moveToNewLine = (editor: TestEditor, selection: string, line: string) => {
    editor.select(line).run(() => handleEnterKey());
    editor.select(selection);
    moveTo(editor, "¶|¶");
  };
  // Each row gives the later edit, the cards after it, the text after the first move is rejected
  // and the cards then left. In the second row "Two" occurs twice in that text, since its own move
  // is still open and both halves count.
  it.each<[string, (editor: TestEditor) => unknown, string[], string, string[]]>([
    [
      "writes the next paragraph",
      (editor) => [editor.select("day.|"), insertParagraphMark(), typeText("More.")],
      ["Moved: Pay 2 a day.", "Added: More."],
      "More.¶One¶Pay 2 a day.¶Two¶end¶",
      ["Added: More."],
    ],
    [
      "moves another paragraph there",
      (editor) => [editor.select("[Two¶]"), moveTo(editor, "|One")],
      ["Moved: Pay 2 a day.", "Moved: Two"],
      "Two¶One¶Pay 2 a day.¶Two¶end¶",
      ["Moved: Two"],
    ],
    [
      "undoes it and moves the text after other text instead",
      (editor) => [commandManager.undo(), editor.select("[Pay 2 a day.¶]"), moveTo(editor, "On|e")],
      ["Moved: Pay 2 a day."],
      "One¶Pay 2 a day.¶Two¶end¶",
      [],
    ],
  ])("show the rest of a move after its author %s", async (_, act, expected, rejected, left) => {
    // Three runs, one of them bold, and a paragraph alignment make the move consist of several
    // pieces, which still have to appear as one card.
    const clause = p(run("Pay ") + run("2", "<w:b/>") + run(" a day."), '<w:jc w:val="both"/>');
    let editor = await openTracking(p("One") + clause + p("Two") + p("end"));
    editor.select("[Pay 2 a day.¶]");
    moveTo(editor, "|One");
    act(editor);
    editor = new TestEditor(editor.save());
    expect(cards()).toEqual(expected);
    // Rejects just the first move in document order, which in each row is the clause moved at the
    // start; the later edits must survive it.
    for (const move of revisionGroups.groups.filter(({ isMove }) => isMove).slice(0, 1)) resolveGroup(move, "reject");
    expect([editor.plainText, cards()]).toEqual([rejected, left]);
  });

  // The text around the word selects the half of the move: "now" before "One" is the new position,
  // and "now" after "Two" the old one.
  it.each<[string, string | undefined]>([
    ["while it is still selected", undefined],
    ["from a word at its new position", "Pay [now].¶One"],
    ["from a word at its old position", "Two¶Pay [now]"],
  ])("resolve both halves of a move %s", async (_, word) => {
    for (const [{ here }, text] of [
      [acceptActions, "Pay now.¶One¶Two¶end¶"],
      [rejectActions, "One¶Two¶Pay now.¶end¶"],
    ] as const) {
      let editor = await openTracking(p("One") + p("Two") + p("Pay now.") + p("end"));
      editor.select("[Pay now.¶]");
      moveTo(editor, "|One");
      // Without a word the selection left by the move itself is used; with one, the document is
      // reopened first, so the halves must find each other from what the file says.
      if (word) editor = new TestEditor(editor.save()).select(word);
      editor.run(() => here.run(undefined, "Toolbar"));
      expect([editor.plainText, cards()]).toEqual([text, []]);
    }
  });

  // A paragraph that is new itself doesn't become a move when its author moves it: it stays
  // "Added" at its new place. Older paragraphs moved along with it get a card of their own.
  it.each<[string, string, (editor: TestEditor) => unknown, string[]]>([
    ["Анна", "moves it", (editor) => [editor.select("[New.¶]"), moveTo(editor, "|One")], ["Added: New."]],
    ["Анна", "deletes it", (editor) => editor.select("[New.¶]").run(deleteBackward), []],
    [
      "Анна",
      "moves it there and back",
      (editor) => ["|One", "|Three"].map((target) => [editor.select("[New.¶]"), moveTo(editor, target)]),
      ["Added: New."],
    ],
    [
      "Борис",
      "writes another one after it and moves that",
      (editor) => {
        editor.select("New.|").run(insertParagraphMark);
        typeText("His.");
        editor.select("[His.¶]");
        moveTo(editor, "|One");
      },
      ["Added: His.", "Added: New."],
    ],
    [
      "Анна",
      "moves it with the one before",
      (editor) => [editor.select("[Two.¶New.¶]"), moveTo(editor, "|One")],
      ["Moved: Two.", "Added: New."],
    ],
    [
      "Анна",
      "moves the previous paragraph",
      (editor) => [editor.select("[Two.¶]"), moveTo(editor, "|One")],
      ["Moved: Two.", "Added: New."],
    ],
    ["Анна", "moves it into a new paragraph", (editor) => moveToNewLine(editor, "[New.]", "|Two."), ["Added: New."]],
    [
      "Анна",
      "moves an older one into a new paragraph",
      (editor) => moveToNewLine(editor, "[One.]", "New.|"),
      ["Moved: One.", "Added: New."],
    ],
  ])("leave no trace of a new paragraph at its old position: %s %s", async (user, _, act, expected) => {
    const clauses = ["One.", "Two.", "Three."];
    // The lowest two bits decide about the first and the second expected card, and the third bit
    // reverses the order. With 5, binary 101, the second card is rejected first, and then the
    // first one is accepted.
    for (let bits = 0; bits < 8; bits++) {
      localSession.userName = "Анна";
      const editor = await openTracking(clauses.map((text) => p(text)).join(""));
      editor.select("Two.|").run(insertParagraphMark);
      typeText("New.");
      localSession.userName = user;
      act(editor);
      expect(cards()).toEqual(expected);
      const left = [...clauses];
      for (const index of bits & 4 ? [1, 0] : [0, 1]) {
        // Found by description, because indexes shift once the other group is resolved. Rows with
        // fewer than two cards find no group for the missing one and skip it.
        const group = revisionGroups.groups.find((_, at) => cards()[at] === expected[index]);
        const isAccepted = (bits & (1 << index)) > 0;
        if (group) resolveGroup(group, isAccepted ? "accept" : "reject");
        if (isAccepted && expected[index]?.startsWith("Added")) left.push(expected[index].slice("Added: ".length));
      }
      // Paragraphs are compared as a sorted list, since their places depend on the decisions. Each
      // must occur once, and the empty string after the last mark must be the only empty entry,
      // which rules out an empty paragraph left behind.
      expect(editor.plainText.split("¶").sort()).toEqual(["", ...left].sort());
      // If both are rejected, the order is known as well: it is that of the opened document.
      if (!(bits & 3)) expect(editor.plainText).toBe("One.¶Two.¶Three.¶");
    }
  });

  it.each(["Вера", "Анна"])(
    "are moved with text by %s, and can be resolved before or after that move",
    async (mover) => {
      // "1200" is the default author's insertion that the second user deleted and replaced with
      // "1350", so two replacements by different authors overlap in it.
      const price = del(run("1000")) + ins(del(run("1200"), "Борис")) + ins(run("1350"), "Борис");
      const rest = `${run(" euros in ")}${del(run("30"))}${ins(run("14"))}${run(" days.")}${del(`${run(" All")}<w:r><w:br/></w:r>`)}${run(" is")}${ins(run(" so"))}`;
      const clause = run("It costs ") + price + rest;
      // Each paragraph has its own alignment, so the order of alignments in the saved file shows
      // whether paragraph properties moved with their text.
      const aligned = (text: string, side: string) => p(text, `<w:jc w:val="${side}"/>`);
      const open = () => openTracking(aligned("One", "center") + aligned(clause, "both") + aligned("Two", "right"));
      // Takes the first remaining group that is a move, or by default the first that isn't, so
      // repeated calls work through the changes from front to back.
      const settleNext = (decision: ReviewDecision, isMove = false) =>
        resolveGroup(revisionGroups.groups.find((group) => group.isMove === isMove)!, decision);
      localSession.userName = mover;
      const dropped = await open();
      const proposed = cards();
      // Offset 4 is just after "One¶", so this selects the whole clause with its mark. Dropping it
      // before "Two" puts it where it already is, which must not create a move or change a card.
      dropped.selectAt(4, dropped.plainText.indexOf("Two"));
      moveTo(dropped, "|Two");
      expect(cards()).toEqual(proposed);
      for (let bits = 0; bits < 8; bits++) {
        // Turns three bits into three decisions: 5 gives accept, reject, accept.
        const verdicts = [1, 2, 4].map((bit): ReviewDecision => (bits & bit ? "accept" : "reject"));
        const unmoved = await open();
        for (const decision of verdicts) settleNext(decision);
        // The same decisions in a document without the move give the words and the remaining cards
        // with which each run below is compared.
        const left = cards();
        const words = unmoved.plainText.split("¶")[1];
        // The move is resolved before the first, second or third decision, or after the last one.
        for (const turn of [0, 1, 2, 3]) {
          for (const [decision, text, sides] of [
            ["accept", `${words}¶One¶Two¶`, ["both", "center", "right"]],
            ["reject", `One¶${words}¶Two¶`, ["center", "both", "right"]],
          ] as const) {
            let editor = await open();
            editor.select("|One");
            const target = editorSelection.caret!;
            editor
              .selectAt(4, editor.plainText.indexOf("Two"))
              .run(() => moveTextRange(target, editorSelection.ranges));
            editor = new TestEditor(editor.save());
            // The card of the move quotes the text as it would read now: "1350" and "14", but not
            // the deleted "1000", "30" or " All".
            expect(cards()).toEqual(["Moved: It costs 1350 euros in 14 days. is so", ...proposed]);
            // The additional undefined entry gives the loop a fourth round, in which turn 3
            // resolves the move without a further decision.
            for (const [index, next] of [...verdicts, undefined].entries()) {
              if (index === turn) settleNext(decision, true);
              if (next) settleNext(next);
            }
            expect([editor.plainText, cards()]).toEqual([text, left]);
            expect(Array.from(editor.savedBody.matchAll(/<w:jc w:val="(\w+)"/g), ([, side]) => side)).toEqual(sides);
          }
        }
      }
    },
  );

  it("keep their ids while edits join and separate them, and aren't recomputed far from the edit", async () => {
    const editor = await openTracking(p(ins(run("a")) + run("-") + ins(run("b"))) + p("…") + p(del(run("far"))));
    const [first, , far] = revisionGroups.groups;
    const counted: string[] = [];
    // Collects one part of the path of each counted action, from here until stop is called.
    const stop = actionTable.counted((path) => counted.push(path[2]!));
    editor.select("[-]");
    deleteBackward();
    expect(cards()).toEqual(["Replaced: - / with: ab", "Deleted: far"]);
    // Deleting the hyphen between them joined "a" and "b" into one replacement, which keeps the id
    // of the first group. Whatever refers to a group by id thus stays valid through the join and
    // the undo.
    expect(revisionGroups.groups[0]!.groupId).toBe(first!.groupId);
    commandManager.undo();
    expect(cards()).toEqual(["Added: a", "Added: b", "Deleted: far"]);
    expect(revisionGroups.groups[0]!.groupId).toBe(first!.groupId);
    // Compares the object itself, not its content: a group in a paragraph that wasn't edited must
    // not be built again.
    expect(revisionGroups.groups[2]).toBe(far);
    editor.select("[…]");
    typeText("new");
    // A deletion, an undo and a replacement were made since counting began, and a single action
    // may have been counted for them.
    expect(counted).toEqual(["Replace"]);
    stop();
  });
});

describe("revision groups", () => {
  // Sorts the ids within a group, since their order there doesn't matter, but keeps the order of
  // the groups. Accepts the kept groups as well as newly built ones.
  const contentOf = ({ groups }: Pick<RevisionGroups, "groups">) =>
    groups.map(({ revisions, isMove }) => `${isMove} ${revisions.map(({ id }) => id).sort()}`);

  it.each([1, 2])(
    "contain each revision once, in document order, and are the same in another window (seed %i)",
    async (seed) => {
      // A fixed start makes the times of a seeded run the same on each execution, and the clock
      // moves just when a command below advances it.
      vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-05-01T10:00:31Z") });
      const source = await documentPackage(mixedDocumentBody, mixedDocumentParts);
      // Wraps a random command so that the checks run after each one; a failure then points at the
      // command that caused it.
      const checked = ({ run }: RandomCommand): RandomCommand => ({
        run(dice) {
          if (!dice.below(4)) setTracking(dice.below(4) > 0);
          // Advancing by a whole minute at some steps mixes changes of the same time with later
          // ones, on which grouping can depend.
          if (!dice.below(3)) vi.setSystemTime(Date.now() + 60_000);
          run(dice);
          const { groups } = revisionGroups;
          // Groups built from scratch are what another window would have. They must equal those
          // that followed the edits step by step, otherwise two views of one document would
          // differ. The instance is destroyed after the comparison, as one is made for each step.
          const anew = new RevisionGroups();
          expect(contentOf(revisionGroups)).toEqual(contentOf(anew));
          anew.destroy();
          const grouped = groups.flatMap(({ revisions }) => revisions.map(({ id }) => id));
          // Equal sorted lists of ids mean that no revision is missing and that none is in two
          // groups.
          expect(grouped.sort()).toEqual([...commandManager.document.revisions.revisions].map(([id]) => id).sort());
          // Cards have either a node or a range; a card whose range is gone has no place and is
          // left out of the comparison.
          const places = reviewStore.cards.flatMap((card) => ("node" in card ? card.node : (card.range ?? [])));
          // Compares each place with the one before it, skipping index 0. The result -1 means that
          // no card stands after one that follows it in the document.
          expect(places.findIndex((node, at) => at && compareInDocument(places[at - 1]!, node) > 0)).toBe(-1);
          expect(cards()).not.toContain("");
        },
      });
      const typeWords = { weight: 5, run: () => typeText("a b") };
      // The checked version is spread last, so it replaces the run method, while the weight and
      // other settings of the command stay.
      const commands = Object.fromEntries(
        Object.entries({ ...randomCommands, typeWords }).map(([name, random]) => [
          name,
          { ...random, ...checked(random) },
        ]),
      );
      await editAtRandom(source, { seed, count: 150, commands });
    },
  );
});

describe("reviewing", () => {
  // Has three groups: the added words, the deleted word and the added paragraph mark, which is by
  // another author and so separate.
  const body =
    p(run("a ") + ins(run("new words")) + run(" b ") + del(run("old")), revisedMark("ins", "Boris")) + p("c");

  it("goes through all revisions in a circle, and finds the one at the caret", async () => {
    const editor = (await openEditor(body)).select(" |b");
    // The caret is after the first group, so the first step goes to the second one. Two more steps
    // reach the third and wrap round to the first, from which a step back wraps to the third
    // again.
    const visited = ([1, 1, 1, -1] as const).map((by) => {
      reviewStore.step(by);
      return revisionGroups.groups.indexOf(reviewStore.currentGroup!);
    });
    expect(visited).toEqual([1, 2, 0, 2]);
    // A caret directly at the end of a revision still counts as being in it.
    editor.select("words|");
    expect(reviewStore.current).toBe(revisionGroups.groups[0]);
    editor.select("|a");
    expect(reviewStore.current).toBeUndefined();
  });

  const others = p(ins(run("Signs."), "Boris"), revisedMark("ins", "Boris"));
  it.each<[string, string, string, string]>([
    ["after another author's paragraph", p("a") + others + p("b"), "Signs.|", "a¶Signs.¶b¶"],
    ["after an older paragraph", p("a") + p("b"), "a|", "a¶b¶"],
  ])(
    "rejects the revision at the caret in a paragraph %s, which is the one that the panel highlights",
    async (_, body, at, left) => {
      // The empty string stands for the moment after Enter and "¶" for a second Enter; the others
      // type text and then put the caret at an edge of one of the paragraphs. The neighbouring
      // text is tried if the body has it.
      const places = ["", "¶", "|Mine.", "Mine.|", ...(body.includes("Signs") ? ["|Signs.", "Signs.|"] : [])];
      for (const position of places) {
        const editor = await openTracking(body);
        editor.select(at).run(() => handleEnterKey());
        // Directly after Enter, the new paragraph has no text yet.
        if (position === "¶") editor.run(() => handleEnterKey());
        else if (position) editor.run(() => typeText("Mine."));
        if (position.includes("|")) editor.select(position);
        const isOwn = !position.includes("Signs");
        // The position is part of both sides of the comparison, so a failure shows which one it
        // was.
        expect([position, authorOf(reviewStore.current)]).toEqual([position, isOwn ? "Анна" : "Boris"]);
        editor.run(() => rejectActions.here.run(undefined, "Toolbar"));
        // Rejecting one's own change removes the new paragraphs and restores the text from before
        // Enter. Rejecting the neighbour's removes "Signs." but keeps "Mine." as a complete
        // paragraph.
        expect([position, editor.plainText]).toEqual([position, isOwn ? left : "a¶Mine.¶b¶"]);
      }
    },
  );

  const by = (author: string, kind: "ins" | "del", text: string) => (kind === "ins" ? ins : del)(run(text), author);
  const [signs, now] = [by("Boris", "ins", "Signs to "), by("Boris", "ins", " now.")];
  // "pay" was inserted by one author and deleted by the other, who wrote "owe" instead, in the
  // middle of the first author's sentence.
  const owes = p(signs + ins(del(run("pay")), "Boris") + by("Анна", "ins", "owe") + now);
  const replaced = p(run("Here is a ") + by("Boris", "del", "dummy") + by("Анна", "ins", "test") + run(" document."));
  const parted = p(by("Boris", "ins", "New."), revisedMark("ins")) + p("Next.");
  // Here the inner deletion is by the other author, the reverse of "pay" above: the default
  // author's inserted text was struck out by someone else.
  const struck = ins(del(run("In 30 days."), "Boris"));
  const twice =
    p("Pay.", revisedMark("del")) + p(by("Анна", "del", "At once.") + struck + by("Boris", "ins", "In 60 days."));
  // One group is resolved per row, and the last column lists what must remain. Adjacent changes of
  // different authors aren't one replacement: accepting "test" leaves "dummy" in the text as an
  // open deletion. Rejecting "Signs to " also removes "pay", which was part of that insertion,
  // while the other author's "owe" stays.
  it.each<[string, string, ReviewDecision, string, string[]]>([
    [owes, "Анна", "accept", "Signs to owe now.¶", ["Added: Signs to", "Added: now."]],
    [owes, "Boris", "reject", "owe now.¶", ["Added: owe", "Added: now."]],
    [replaced, "Анна", "accept", "Here is a dummytest document.¶", ["Deleted: dummy"]],
    [replaced, "Boris", "reject", "Here is a dummytest document.¶", ["Added: test"]],
    [parted, "Boris", "accept", "New.¶Next.¶", ["Added: paragraph"]],
    [twice, "Boris", "accept", "Pay.¶At once.In 60 days.¶", ["Deleted: At once."]],
  ])("leaves the revisions of other authors unchanged: case %#", async (body, author, decision, text, left) => {
    const editor = await openEditor(body);
    settleOf(author, decision);
    expect([editor.plainText, cards()]).toEqual([text, left]);
  });

  it.each([
    owes,
    replaced,
    parted,
    twice,
    p("One.", revisedMark("del", "Boris")) + p(struck + by("Анна", "ins", "new")),
  ])(
    "has the result of the preview, whether revisions are resolved together or separately from either end: case %#",
    async (body) => {
      const editor = await openEditor(body);
      checkResolving(editor);
      const settleEach = (at: 0 | -1) => {
        while (revisionGroups.groups.length) resolveGroup(revisionGroups.groups.at(at)!, "accept");
      };
      // Each way of resolving starts from its own copy, opened just before, because the resolving
      // functions act on the document opened last. Later resolutions can't see the results of
      // earlier ones.
      const texts = [() => resolveAll("accept"), () => settleEach(0), () => settleEach(-1)].map((resolve) => {
        const copy = new TestEditor(editor.save());
        resolve();
        return copy.plainText;
      });
      expect(new Set(texts).size).toBe(1);
    },
  );

  // The decision in each row is the one that removes the other author's paragraph: rejecting its
  // insertion or accepting its deletion.
  it.each([
    ["new", p(ins(run("Signs n"), "Boris"), revisedMark("ins", "Boris")), "reject"],
    ["deleted", p(del(run("Signs n"), "Boris"), revisedMark("del", "Boris")), "accept"],
  ] as const)(
    "keeps text typed after a %s paragraph when that is deleted, in either order",
    async (_, first, decision) => {
      for (const authors of [
        ["Boris", "Анна"],
        ["Анна", "Boris"],
      ]) {
        const editor = await openTracking(p("a") + first + p("b"));
        // Enter splits the other author's paragraph at its end, so "mine" and the surrounding
        // marks belong to different authors. Removing one paragraph must still leave "mine" with a
        // mark of its own.
        editor.select("Signs n|").run(insertParagraphMark);
        editor.run(() => typeText("mine"));
        for (const author of authors) settleOf(author, author === "Boris" ? decision : "accept");
        expect([editor.plainText, cards()]).toEqual(["a¶mine¶b¶", []]);
      }
    },
  );

  // The line break is typed after "Mine." in the first row and before it in the second, so that it
  // forms a paragraph of its own either way.
  it.each([
    ["before", "|Two.", "Mine.\n"],
    ["after", "Two.|", "\nMine."],
  ])(
    "keeps text typed %s one of several new paragraphs when these are deleted, in either order",
    async (_, at, typed) => {
      for (const authors of [
        ["Boris", "Анна"],
        ["Анна", "Boris"],
      ]) {
        const editor = await openTracking(p("a") + p("b"));
        localSession.userName = "Boris";
        editor.select("a|").run(() => typeText("\nOne.\nTwo.\nThree."));
        localSession.userName = "Анна";
        editor.select(at).run(() => typeText(typed));
        // Accepting the text between Boris's paragraphs splits them into two revision groups.
        for (const author of [...authors, "Boris"]) settleOf(author, author === "Boris" ? "reject" : "accept");
        expect([editor.plainText, cards()]).toEqual(["a¶Mine.¶b¶", []]);
      }
    },
  );

  it("resolves only what is selected", async () => {
    // The selection cuts through two revisions, so both have to be split. Rejecting removes "
    // words" and revives "ol", while "new" stays added and "d" stays deleted.
    const editor = (await openEditor(body)).select("new[ words b ol]d");
    editor.run(() => resolveSelection("reject"));
    expect(editor.plainText).toBe("a new b old¶c¶");
    expect(cards()).toEqual(["Added: new", "Deleted: d", "Added: paragraph"]);
    editor.select("[a] new");
    // Resolving where there is no revision must not add an undo step, so the current point has to
    // remain the same object.
    const point = commandManager.currentPoint;
    editor.run(() => resolveSelection("reject"));
    expect(commandManager.currentPoint).toBe(point);
  });

  // The last row still has the replacing text after the decision, so its comment has something to
  // refer to and stays. In the others the commented text is gone, and the comment goes with it.
  it.each([
    [del(run("old")), "accept", 0],
    [ins(run("new")), "reject", 0],
    [del(run("old")) + ins(run("new")), "accept", 1],
  ] as const)(
    "deletes comments whose text is completely deleted, and undo restores them: case %#",
    async (text, decision, left) => {
      const comments = `<w:comments><w:comment w:id="1" w:author="Boris">${p(run("Look"))}</w:comment></w:comments>`;
      const editor = await openEditor(p(run("a ") + commented(text) + run(" b")), { comments });
      editor.run(() => resolveAll(decision));
      expect(commentStore.threads.length).toBe(left);
      commandManager.undo();
      // It isn't enough that the thread is back in the list: its range must also be attached to
      // the restored text again.
      expect(commentStore.threads.map(({ range }) => range?.isAlive)).toEqual([true]);
    },
  );

  // Text typed in front of the commented words isn't part of what the comment is about, so it
  // doesn't keep the comment. Text that replaces them does, even after the original is rejected.
  it.each<[string, () => unknown, number]>([
    ["|Signs n", () => typeText("Now "), 0],
    ["[Signs n]", () => typeText("Needs"), 1],
  ])("deletes a comment whose text is deleted, unless that was replaced: %s", async (position, act, left) => {
    const comment = `<w:comment w:id="1" w:author="Vera" w:date="2026-05-03T10:00:00Z">${p(run("Look"))}</w:comment>`;
    const body = p("a") + p(commented(ins(run("Signs n"), "Boris")), revisedMark("ins", "Boris")) + p("b");
    const editor = await openEditor(body, { comments: `<w:comments>${comment}</w:comments>` });
    setTracking(true);
    editor.select(position).run(act);
    settleOf("Boris", "reject");
    expect(commentStore.threads.length).toBe(left);
    commandManager.undo();
    expect(commentStore.threads.map(({ range }) => range?.isAlive)).toEqual([true]);
  });

  // Separates the markers at the start and the end of a comment, so that they can be put inside
  // different revisions.
  const [opening, closing] = commented("|").split("|") as [string, string];
  // A range start and its end are matched by id, whereas the name connects the place a text came
  // from with the place it went to.
  const named = (side: string, name: string, content: string) => {
    const id = `${name.charCodeAt(0)}${content.length}`;
    return `<w:move${side}RangeStart w:id="${id}" w:name="${name}"/>${content}<w:move${side}RangeEnd w:id="${id}"/>`;
  };
  // Marks both the text and the paragraph mark as moved. The helper returns a start tag that is
  // still open, which is why the ">" is added here.
  const moved = (tag: string, content: string) =>
    p(`${revisionElementStart(tag, "Boris")}>${content}</w:${tag}>`, revisedMark(tag, "Boris"));
  // The two texts of a row are for accepting and rejecting. The brackets show what the comment
  // must cover afterwards, and the additional "¶" is the empty paragraph appended to each body.
  it.each([
    [p(run("a ") + del(opening + run("240")) + ins(run("250") + closing)), "a [250]¶¶", "a [240]¶¶"],
    [table([p(ins(opening + run("new ")) + run("b") + closing)]), "[new b]¶¶", "[b]¶¶"],
    [
      named("From", "m", moved("moveFrom", run("One two."))) +
        p("a") +
        named("To", "m", moved("moveTo", commented(run("One two.")))),
      "a¶[One two.]¶¶",
      "[One two.]¶a¶¶",
    ],
  ])(
    "keeps a comment on the remaining text, also if its markers are inside a revision: case %#",
    async (body, ...texts) => {
      const comments = `<w:comments><w:comment w:id="1" w:author="Boris">${p(run("Look"))}</w:comment></w:comments>`;
      for (const [index, decision] of (["accept", "reject"] as const).entries()) {
        for (const resolve of [
          resolveAll,
          (decision: ReviewDecision) => resolveGroup(revisionGroups.groups[0]!, decision),
        ]) {
          const editor = await openEditor(body + p(), { comments });
          editor.run(() => resolve(decision));
          const { from, to } = commentRangeEnds(commentStore.threads[0]!.range!);
          // Selecting the range of the comment makes editor.text show it in brackets, so its exact
          // ends are compared together with the text.
          editorSelection.selectBetween(from, to);
          expect([editor.text, cards()]).toEqual([texts[index], []]);
        }
      }
    },
  );

  it.each([
    ["accept", "a¶One two.¶Three four.¶Five six.¶Seven.¶b¶", run("One two.")],
    ["reject", "One two.¶Three four.¶Five six.¶Seven.¶a¶b¶", run("One two.")],
  ] as const)(
    "keeps other authors' moves and deletions among moved paragraphs unresolved (%s, case %#)",
    async (decision, expected, first) => {
      // The lookahead finds the last move element of the paragraph, the one around the text, and
      // puts the range start before it; "$&" writes the matched tag back. The range thus starts
      // inside the paragraph and ends after it.
      const half = (tag: string) =>
        moved(tag, run("Three four.")).replace(/<w:move(?!.*<w:move)/, `<w:${tag}RangeStart w:id="7" w:name="m"/>$&`) +
        `<w:${tag}RangeEnd w:id="7"/>`;
      const struck = p(del(run("Five six."), "Vera"), revisedMark("del", "Vera"));
      const clauses = p(first) + half("moveFrom") + struck + p(bookmark(run("Seven.")));
      let editor = await openTracking(clauses + p("a") + half("moveTo") + p("b"));
      // Read before the user's own move, as the cards that must be there again once that move is
      // resolved.
      const others = cards();
      editor.select("|b");
      const target = editorSelection.caret!;
      editor
        .select("[One two.¶Three four.¶Five six.¶Seven.¶]")
        .run(() => moveTextRange(target, editorSelection.ranges));
      editor = new TestEditor(editor.save());
      editor.run(() => resolveGroup(revisionGroups.groups[0]!, decision));
      editor = new TestEditor(editor.save());
      expect([others, cards()]).toEqual([["Moved: Three four.", "Deleted: Five six."], others]);
      // With the outer move resolved, the remaining changes are rejected one by one. The paragraph
      // that others had moved returns to its place among the clauses, wherever these now are, and
      // the bookmark must still exist exactly once.
      for (const _ of others) editor.run(() => resolveGroup(revisionGroups.groups[0]!, "reject"));
      expect([editor.plainText, editor.savedBody.match(/bookmarkStart/g)!.length]).toEqual([expected, 1]);
    },
  );

  it.each([
    ["moves", "a¶b¶One.¶c¶"],
    ["deletes", "a¶b¶c¶"],
  ])(
    "leaves no empty paragraph after another author %s a moved one and only the first move is rejected",
    async (act, done) => {
      for (const [decision, text] of [
        ["accept", done],
        ["reject", "One.¶a¶b¶c¶"],
      ] as const) {
        const editor = await openTracking(p("One.") + p("a") + p("b") + p("c"));
        const moveBefore = (target: string, selection: string) => {
          // The select method returns the editor, so the expression continues to the caret that
          // has just been set.
          const position = editor.select(`|${target}`) && editorSelection.caret!;
          editor.select(selection).run(() => moveTextRange(position, editorSelection.ranges));
        };
        localSession.userName = "Boris";
        moveBefore("b", "[One.¶]");
        localSession.userName = "Анна";
        // The first move leaves "One.¶a¶One.¶b¶c¶". The surrounding "a¶" and "b" select the new
        // copy instead of the one at the old position.
        if (act === "moves") moveBefore("c", "a¶[One.¶]b");
        else editor.select("a¶[One.¶]b").run(deleteBackward);
        // The first move is rejected while the second change still depends on its text. Accepting
        // the second one then applies to the paragraph as usual, and rejecting it returns "One."
        // to the start, without an empty paragraph in either case.
        settleOf("Boris", "reject");
        settleOf("Анна", decision);
        expect([editor.plainText, cards()]).toEqual([text, []]);
      }
    },
  );

  // Moves text within a paragraph and leaves the paragraph mark alone.
  const words = (side: string, name: string, text: string) =>
    named(side, name, `${revisionElementStart(`move${side}`, "Boris")}>${run(text)}</w:move${side}>`);
  /** Some applications end a move before the mark of its last paragraph. */
  const ended = (side: string, name: string, text: string) =>
    p(words(side, name, text), revisedMark(`move${side}`, "Boris"));
  // One named range may span several paragraphs, so a move of "One" and "1." is a single one.
  const clauses = (side: string, name: string, ...texts: string[]) =>
    named(side, name, texts.map((text) => moved(`move${side}`, run(text))).join(""));
  const [oldOne, oldTwo] = [clauses("From", "a", "One 1."), ended("From", "b", "Two 2.")] as const;
  const [newOne, newTwo] = [clauses("To", "a", "One 1."), ended("To", "b", "Two 2.")] as const;
  // Each row holds a body with two neighbouring moves, then its text with both accepted and with
  // both rejected. If the moves share a name, it can't separate them. At the end of the text, the
  // mark of "x" is the one marked as moved, because the last paragraph of a document has to keep
  // its own.
  it.each([
    [
      "at their new positions",
      oldOne + p("x") + oldTwo + newOne + newTwo + p("y"),
      "x¶One 1.¶Two 2.¶y¶",
      "One 1.¶x¶Two 2.¶y¶",
    ],
    [
      "at their old positions",
      oldOne + oldTwo + p("x") + newTwo + newOne + p("y"),
      "x¶Two 2.¶One 1.¶y¶",
      "One 1.¶Two 2.¶x¶y¶",
    ],
    [
      "with several paragraphs",
      clauses("From", "a", "One", "1.") + oldTwo + p("x") + clauses("To", "a", "One", "1.") + newTwo + p("y"),
      "x¶One¶1.¶Two 2.¶y¶",
      "One¶1.¶Two 2.¶x¶y¶",
    ],
    [
      "if the moves have the same name",
      (oldOne + p("x") + oldTwo + newOne + newTwo + p("y")).replaceAll('w:name="b"', 'w:name="a"'),
      "x¶One 1.¶Two 2.¶y¶",
      "One 1.¶x¶Two 2.¶y¶",
    ],
    [
      "within a paragraph",
      p(
        words("From", "a", "One 1") +
          run("x") +
          words("From", "b", "Two 2") +
          run("y") +
          words("To", "a", "One 1") +
          words("To", "b", "Two 2"),
      ),
      "xyOne 1Two 2¶",
      "One 1xTwo 2y¶",
    ],
    [
      "at the end of the text",
      oldOne + oldTwo + p("x", revisedMark("moveTo", "Boris")) + newOne + p(words("To", "b", "Two 2.")),
      "x¶One 1.¶Two 2.¶",
      "One 1.¶Two 2.¶x¶",
    ],
  ])(
    "separates paragraphs that another application has moved next to each other: %s",
    async (_, body, accepted, rejected) => {
      // Lists the names of the moves in the saved XML for one side, sorted so that the order of
      // the halves doesn't matter.
      const namesOf = (xml: string, side: string) =>
        Array.from(
          xml.matchAll(new RegExp(`move${side}RangeStart [^>]*w:name="(.*?)"`, "g")),
          ([, name]) => name,
        ).sort();
      for (const [decision, text] of [
        ["accept", accepted],
        ["reject", rejected],
      ] as const) {
        for (const first of [0, 1]) {
          let editor = await openEditor(body);
          expect(cards()).toEqual([expect.stringMatching(/^Moved: One/), expect.stringMatching(/^Moved: Two/)]);
          // Resolves either move first and then the one that is left, with the number of moves
          // expected after each step.
          for (const [index, left] of [
            [first, 1],
            [0, 0],
          ] as const) {
            editor.run(() => resolveGroup(revisionGroups.groups[index]!, decision));
            const xml = editor.savedBody;
            expect([namesOf(xml, "From").length, cards().length]).toEqual([left, left]);
            // Both sides must name the same moves after each step; a half without its partner
            // would no longer be a move when the file is read again.
            expect(namesOf(xml, "To")).toEqual(namesOf(xml, "From"));
            // Reopening between the steps makes the second decision depend on what was saved, not
            // on what the editor still had in memory.
            editor = new TestEditor(editor.save());
          }
          expect(editor.plainText).toBe(text);
        }
      }
    },
  );

  it("keeps the name of a move in the file when its text is moved on without tracking", async () => {
    const editor = await openEditor(oldOne + p("x") + newOne + p("y") + p("z"));
    // The preceding "x¶" selects the text at its new position, since the old copy stands before
    // "x".
    editor.select("x¶[One 1.¶]");
    const { ranges } = editorSelection;
    editor.select("|z").run(() => moveTextRange(editorSelection.caret!, ranges));
    // The order in the pattern shows that the destination now follows "y", and that both halves
    // still have the name "a".
    expect(editor.savedBody).toMatch(
      /moveFromRangeStart [^>]*w:name="a".*<w:t>y<.*moveToRangeStart [^>]*w:name="a".*One 1/,
    );
  });

  // Deleted text is left out of a quote as long as other text remains. If nothing but a space
  // remains, the quote shows the text as it was before that last deletion: the third row gives
  // "20", which had replaced "30" by then, and not both numbers.
  it.each([
    [run("a ") + del(run("30")) + ins(run("20")) + run(" percent"), "a 20 percent"],
    [del(run("30 percent")) + run(" "), "30 percent"],
    [del(run("a ")) + del(run("30"), "Boris") + ins(del(run("20")), "Boris") + del(run(" percent")), "a 20 percent"],
  ])("quotes the present text of a comment: case %#", async (text, quote) => {
    const comments = `<w:comments><w:comment w:id="1" w:author="Boris">${p(run("Look"))}</w:comment></w:comments>`;
    await openEditor(p(commented(text)), { comments });
    const [{ range }] = commentStore.threads as [CommentNode];
    expect(plainTextOf(summarisePresentText(range!, range!.end))).toBe(quote);
  });

  it("notifies the user how many revisions are left in notes", async () => {
    // The note has two groups: "x" with the deleted "y", and "z" after the hyphen. Accepting
    // everything from the body leaves them open, so the message counts 2, and the accepted "a" has
    // no card any more.
    const footnotes = `<w:footnotes><w:footnote w:id="1">${p(ins(run("x")) + del(run("y")) + run("-") + ins(run("z")))}</w:footnote></w:footnotes>`;
    await openEditor(p(`${ins(run("a"))}<w:r><w:footnoteReference w:id="1"/></w:r>`), { footnotes });
    resolveAll("accept");
    expect(cards()).toEqual(["Replaced: y / with: x", "Added: z"]);
    expect(toastStore.toasts.at(-1)!.title).toBe("2 changes are left");
  });
});

it("an unsent answer stays with the text of its thread, and returns to the thread after undo", async () => {
  const editor = (await openEditor(p("one two") + p("three"))).select("[two]");
  addComment(findCommentTarget(), "Why?");
  // An unsent answer is stored under the key of its card's reply field, so it can be found again
  // only while the same key is derived from the thread.
  const key = replyKeyOf(reviewKeyOf(reviewStore.cards[0]!));
  commentStore.unsent.set(key, "Wait");
  editor.select("one[ two]");
  deleteBackward();
  editor.select("thr|ee");
  const [draft] = commentStore.drafts;
  // Deleting the commented text takes the thread away, and the answer lives on as a draft that
  // remembers its first key and that its text was lost.
  expect([draft!.firstKey, draft!.hasLostText]).toEqual([key, true]);
  commandManager.undo();
  // Undo has to remove the draft and put the answer back under the original key; a leftover of
  // either would show it twice.
  expect([commentStore.drafts, [...commentStore.unsent]]).toEqual([[], [[key, "Wait"]]]);
});

describe("the discussion of a revision", () => {
  // The lookahead matches the last row of the table, which becomes an inserted row.
  const row = table(["A1"], ["A2"]).replace(
    /<w:tr>(?!.*<w:tr>)/,
    `<w:tr><w:trPr>${revisionElementStart("ins")}/></w:trPr>`,
  );
  // The first entry of a thread is skipped, so that just what follows it is compared.
  const said = () =>
    commentStore.threads.map((thread) =>
      commentThreadOf(thread)
        .slice(1)
        .map(({ text }) => text),
    );

  it.each([
    [p(run("a") + del(run("old")) + run("b")), "accept", "Deleted: old", "Change accepted"],
    [p(ins(run("new"))), "reject", "Added: new", "Change rejected"],
    [row + p(), "reject", "Added: table row", "Change rejected"],
  ] as const)("survives saving and resolving the revision: case %#", async (body, decision, words, answer) => {
    let editor = await openEditor(body);
    editor.run(() => answerRevisionGroup(revisionGroups.groups[0]!, "Why?"));
    editor = new TestEditor(editor.save());
    const [group] = revisionGroups.groups;
    // The discussion of an open revision can't be deleted as a comment, and it isn't listed among
    // the comment threads until the revision is resolved.
    expect(deleteComment(group!.discussion!)).toBe(false);
    expect(said()).toEqual([]);

    editor.run(() => resolveGroup(group!, decision));
    new TestEditor(editor.save());
    expect(said()).toEqual([["Why?", answer]]);
    const thread = commentStore.threads[0] as RevisionCommentNode;
    // Once resolved, the revision has no card to describe it, so the thread keeps that description
    // itself, word for word as the card had it.
    expect(thread.finalization!.richText.map(({ text }) => text).join("")).toBe(words);
    // The thread needs a living range even where the decision removed the text it was about, as
    // with the rejected "new".
    expect([thread.done, thread.range?.isAlive]).toEqual([true, true]);
  });

  it("is separate for each part of a revision that was split", async () => {
    (await openEditor(p(ins(run("ab"))))).select("a|b");
    // Typing in the middle splits the insertion into "a" and "b", so the loop below answers two
    // separate groups.
    typeText("-");
    for (const [index, group] of revisionGroups.groups.entries()) answerRevisionGroup(group, `Why ${index}?`);
    const said = revisionGroups.groups.map(({ discussion }) => commentThreadOf(discussion!).map(({ text }) => text));
    expect(said.map((texts) => texts.at(-1))).toEqual(["Why 0?", "Why 1?"]);
  });

  it("keeps an unsent answer as a new comment after the revision was resolved, until that is undone", async () => {
    await openEditor(p(ins(run("new"))));
    const key = replyKeyOf(reviewKeyOf(reviewStore.cards[0]!));
    commentStore.unsent.set(key, "Wait");
    resolveAll("accept");
    // The answer is now found under the key of the card itself and no longer under a reply key,
    // because it has become a new comment instead of an answer.
    expect(reviewStore.cards.map((card) => commentStore.unsent.get(reviewKeyOf(card)))).toEqual(["Wait"]);
    commandManager.undo();
    expect([replyKeyOf(reviewKeyOf(reviewStore.cards[0]!)), ...commentStore.unsent]).toEqual([key, [key, "Wait"]]);
  });

  it("keeps its own card next to another revision, and stays listed after its text was deleted", async () => {
    const editor = (await openTracking(p(ins(run("a")) + run("-")))).select("-|");
    typeText("b");
    for (const group of revisionGroups.groups) answerRevisionGroup(group, "Why?");
    editor.select("[-]");
    deleteBackward();
    // Without discussions these changes would join into one replacement of "-" with "ab". Since
    // each insertion has its own thread, "b" stays separate and neither thread loses its card.
    expect(cards()).toEqual(["Replaced: - / with: a", "Added: b"]);
    editor.select("[b]");
    deleteBackward();
    // Deleting one's own insertion removes the revision altogether. Its thread is then listed with
    // the comments, while that of "a" still belongs to an open revision and isn't.
    expect(said()).toEqual([["Why?"]]);
  });
});
