/*
 * Runs editing commands on small documents written as XML strings and compares the resulting text
 * and the saved XML with exact expectations. The first group turns tracking on, edits, and checks
 * which insertions, deletions and formatting changes are recorded. The second group mostly starts
 * from documents with revisions, accepts or rejects them, and checks that the content is right and
 * no revision markup is left behind. Selections are given as text, with `|` for the caret and
 * brackets around a range. Commands act on the editor opened last and on shared services, so a
 * test opens its document, selects, and then acts; hooks reset the user name, clock, feature flags
 * and notification.
 */
import { FeatureFlagKey } from "@zorvy/constants";
import { toastStore } from "@zorvy/design-system/core";
import { featureFlags, localSession } from "@zorvy/editor-shared";
import { service } from "@zorvy/signals";
import { ComplexFieldHyperlinkIdentity, RevisionDisplayMode, TextIdentity } from "@zorvy/zizove";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { copyContentTo, moveTextRange } from "../clipboard/drag/moveTextRange.ts";
import { pasteText } from "../clipboard/paste/pasteFragment.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { command } from "../editing/command.ts";
import { edit, trackingSwitch } from "../editing/TrackingSwitch.ts";
import { insertContents } from "../fields/contents/insertContents.ts";
import { applyFields } from "../fields/updateFields.ts";
import { toggleFontStyle } from "../formatting/formatText.ts";
import { allSections } from "../pageSetup/sections.ts";
import { formatParagraphs } from "../paragraphs/formatParagraphs.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { characterAfter } from "../positions/positions.ts";
import { selectedRect } from "../positions/TableRect.ts";
import { resolveSelection } from "../review/resolveCommands.ts";
import { insertTableColumns, removeSelectedTableColumns } from "../tables/structure/columns.ts";
import { deleteTable } from "../tables/structure/deleteTable.ts";
import { insertTable } from "../tables/structure/insertTable.ts";
import { insertTableRowsAction, removeSelectedTableRows } from "../tables/structure/rows.ts";
import { openEditor, TestEditor } from "../testing/index.ts";
import { openTable, sketchedTable } from "../testing/sketchedTables.ts";
import { checkResolving } from "../testing/trackAtRandom.ts";
import {
  bookmark,
  checkBoxField,
  control,
  del,
  equation,
  field,
  ins,
  link,
  p,
  placeholderControl,
  revisedMark,
  revisionElementStart,
  run,
  table,
} from "../testing/xml.ts";
import { deleteBackward, deleteForward } from "../typing/handleDeletionKeys.ts";
import { handleEnterKey } from "../typing/handleEnterKey.ts";
import { typeText } from "../typing/typeText.ts";
import { revisionMode, setTracking } from "./RevisionMode.ts";
import { hasRevisions, resolveAllRevisions, resolveRevisions } from "./resolveRevisions.ts";

/**
 * Numeric ids are removed from the saved XML before comparing. The expected strings must therefore
 * contain none, because they don't pass through this function.
 */
const withoutIds = (xml: string) => xml.replace(/ w:id="\d+"/g, "");
/**
 * Running this twice on the same selection takes bold off again, which the case about restoring
 * the old formatting relies on.
 */
const bold = () => toggleFontStyle("bold", true, false);

/**
 * Returns a function, so a case table can hold the action without running it before the editor is
 * open. The array evaluates the two calls in order.
 */
function twice(command: () => unknown) {
  return () => [command(), command()];
}

/**
 * Tracking is turned on after the document is open, so the given body is the starting state and
 * only later edits are tracked.
 */
async function openTracking(body: string) {
  const editor = await openEditor(body);
  setTracking(true);
  return editor;
}

// The expected XML includes an author and a date, so both must be fixed for exact comparison. Only
// `Date` is faked: real timers keep running, so awaiting an editor can't hang on a stopped clock.
beforeEach(() => {
  service.instantiate(revisionMode);
  localSession.userName = "Анна";
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-05-01T10:00:31Z") });
});

// Flags and notifications live outside the editor and would leak into the next test. For example,
// deleting an embedded document raises the notification, and the test of rows and columns then
// expects none after its first step.
afterEach(() => {
  vi.useRealTimers();
  featureFlags.overrideFlagsSet.clear();
  toastStore.close("untracked-change");
});

describe("while changes are tracked", () => {
  // Bold is the current formatting, and the empty `w:rPr` inside the change element is the old
  // one. `revisionElementStart` leaves its tag open, so callers add `>` for an element with
  // content or `/>` for an empty one.
  const changedRun = `<w:b/>${revisionElementStart("rPrChange")}><w:rPr/></w:rPrChange>`;

  // Columns: title, initial body, selection, action, expected text with the caret, expected XML.
  // In the text, `¶` ends a paragraph and `◻` stands for an object such as an equation. Deleted
  // text still counts as text: two Backspaces in `abc|d` give `a|bcd¶`, with "bc" inside a
  // deletion. Typing is done key by key where a case must show that neighbouring keys share one
  // revision.
  it.each<[string, string, string, () => unknown, string, string]>([
    [
      "typing results in one insertion",
      p("ad"),
      "a|d",
      () => [..."bc"].map((key) => typeText(key)),
      "abc|d¶",
      p(run("a") + ins(run("bc")) + run("d")),
    ],
    [
      "Backspace moves the caret before the deleted text",
      p("abcd"),
      "c|",
      twice(deleteBackward),
      "a|bcd¶",
      p(run("a") + del(run("bc")) + run("d")),
    ],
    [
      "Delete moves the caret after the deleted text",
      p("abcd"),
      "a|",
      twice(deleteForward),
      "abc|d¶",
      p(run("a") + del(run("bc")) + run("d")),
    ],
    [
      "Backspace skips text that is deleted already",
      p(run("a") + del(run("bcd"))),
      "a|",
      twice(deleteForward),
      "abc|d¶",
      p(run("a") + del(run("bcd"))),
    ],
    [
      "replaced text is inserted before the deleted text",
      p("an old one"),
      "[old]",
      () => [..."new"].map((key) => typeText(key)),
      "an new|old one¶",
      p(run("an ") + ins(run("new")) + del(run("old")) + run(" one")),
    ],
    [
      "text typed after deleting is inserted before the deleted text",
      p("old"),
      "old|",
      () => [deleteBackward(), deleteBackward(), deleteBackward(), typeText("new")],
      "new|old¶",
      p(ins(run("new")) + del(run("old"))),
    ],
    [
      "text typed into placeholder text is inserted before it",
      p(placeholderControl(run("Name"))),
      "Na|me",
      () => [..."Anna"].map((key) => typeText(key)),
      "Anna|Name¶",
      p(control(ins(run("Anna")) + del(run("Name")))),
    ],
    [
      "the user's own insertion is deleted without a revision",
      p("a"),
      "a|",
      () => [typeText("b"), deleteBackward()],
      "a|¶",
      p("a"),
    ],
    [
      "another author's insertion is marked as deleted",
      p(ins(run("b"), "Boris")),
      "b|",
      deleteBackward,
      "|b¶",
      p(ins(del(run("b")), "Boris")),
    ],
    [
      "an equation between paragraphs is marked as deleted",
      equation + p("b"),
      "◻|",
      deleteBackward,
      "|◻¶b¶",
      p(del(equation)) + p("b"),
    ],
    [
      "Enter inserts a paragraph mark as a revision",
      p("ab"),
      "a|b",
      () => typeText("\n"),
      "a¶|b¶",
      p("a", revisedMark("ins")) + p("b"),
    ],
    [
      "Enter after a deleted paragraph begins one that remains after accepting",
      p(del(run("a")), revisedMark("del")) + p("b"),
      "a|",
      () => [handleEnterKey(), typeText("x")],
      "a¶x|¶b¶",
      p(del(run("a")), revisedMark("del")) + p(ins(run("x")), revisedMark("ins")) + p("b"),
    ],
    [
      "Enter after the last paragraph of a deleted section begins a paragraph in the next section",
      p(del(run("a")), `${revisedMark("del")}<w:sectPr/>`) + p("b"),
      "a|",
      () => [handleEnterKey(), typeText("x")],
      "a¶x|¶b¶",
      p(del(run("a")), `${revisedMark("del")}<w:sectPr/>`) + p(ins(run("x")), revisedMark("ins")) + p("b"),
    ],
    [
      "joining paragraphs marks the paragraph mark as deleted",
      p("a") + p("b"),
      "|b",
      deleteBackward,
      "a|¶b¶",
      p("a", revisedMark("del")) + p("b"),
    ],
    [
      "the user's own paragraph mark is deleted without a revision",
      p("ab"),
      "a|b",
      () => [typeText("\n"), deleteBackward()],
      "a|b¶",
      p("ab"),
    ],
    ["formatting text keeps the old formatting", p("ab"), "[a]", bold, "[a]b¶", p(run("a", changedRun) + run("b"))],
    ["restoring the old formatting removes the revision", p("a"), "[a]", twice(bold), "[a]¶", p("a")],
    [
      "formatting a paragraph keeps the old formatting",
      p("a"),
      "a|",
      () => formatParagraphs({ textAlign: "center" }),
      "a|¶",
      p("a", `<w:jc w:val="center"/>${revisionElementStart("pPrChange")}><w:pPr/></w:pPrChange>`),
    ],
  ])("%s", async (_, body, selection, act, text, saved) => {
    // Bold may also be saved with `<w:bCs/>`, which the expected strings omit. The pattern has no
    // global flag, so one occurrence is removed, which is enough for a single bold run.
    const editor = (await openTracking(body)).select(selection);
    act();
    expect([editor.text, withoutIds(editor.savedBody).replace(/<w:bCs\/>/, "")]).toEqual([text, saved]);
  });

  // Typing gives the paragraphs "a", "new", the empty centered one and "b". Comparing the XML
  // rather than the text matters here: if the centering were lost, the text would still be the
  // same.
  it("restores the formatting of an empty paragraph that was joined with a new one above it", async () => {
    const body = p("a") + p("", '<w:jc w:val="center"/>') + p("b");
    const editor = (await openTracking(body)).select("a|");
    typeText("\nnew");
    editor.select("a¶new¶|¶b¶").run(deleteForward);
    resolveAllRevisions("reject");
    expect(editor.savedBody).toBe(body);
  });

  // "b" is typed before the switch. A single undo after it already removes "b", so the switch
  // takes no undo step of its own, yet the current point must differ from the earlier one. Redo
  // brings back "ab" but not the old point, because the document still differs in its tracking
  // setting.
  it("isn't switched by undo, and switching it marks the document as changed", async () => {
    const editor = (await openEditor(p("a"))).select("a|");
    typeText("b");
    const point = commandManager.currentPoint;
    setTracking(true);
    expect(commandManager.currentPoint).not.toBe(point);
    commandManager.undo();
    expect([editor.plainText, revisionMode.isTracking]).toEqual(["a¶", true]);
    commandManager.redo();
    expect([editor.plainText, commandManager.currentPoint === point]).toEqual(["ab¶", false]);
  });

  // The first case wraps the whole link in an insertion, so its new target "b" belongs to that
  // insertion. The second leaves the link unrevised, so deleting it must save the target "top"
  // that it had before the change.
  it.each([
    ["changing the target of an inserted link adds no revision", ins, () => {}, "b"],
    ["deleting a retargeted link restores its old target", (runs: string) => runs, deleteBackward, "top"],
  ])("%s", async (_, holder, act, target) => {
    // A complex field is a series of runs: begin, code, separate, result, end. The holder has to
    // wrap all of them to make the whole link an insertion.
    const part = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
    const code = '<w:r><w:instrText>HYPERLINK \\l "top"</w:instrText></w:r>';
    const body = p(holder(part("begin") + code + part("separate") + run("a") + part("end")));
    const editor = (await openTracking(body)).select("[a]");
    const start = [...editor.document.sections[0]!.firstChild!.stableChildren].find(ComplexFieldHyperlinkIdentity.is)!;
    command({ actionName: "retarget" }, () => edit().updateElement(start, { anchor: "b" }))();
    act();
    // The matches come in document order, so exactly one revision tag followed by one field code
    // is expected. The space after `ins` or `del` in the pattern keeps `<w:instrText>` from
    // counting as an insertion.
    expect(editor.savedBody.match(/<w:(ins|del) |HYPERLINK [^<]*/g)).toEqual([
      expect.anything(),
      `HYPERLINK \\l "${target}"`,
    ]);
  });

  // Changing the user name midway decides whose revision each step creates. Boris edits the
  // heading and the fields are applied while he is the user, so the table of contents that Анна
  // inserted gets text of his. Her deletion must then leave it in the document, marked as deleted,
  // until it is accepted. `pageOf` supplies page numbers without a layout.
  it("keeps another author's text as a revision when the user deletes their own inserted table of contents around it", async () => {
    const heading = p("a", '<w:pStyle w:val="Heading1"/>');
    const editor = (await openTracking(heading + p("b"))).select("|b");
    const contents = insertContents()!;
    localSession.userName = "Boris";
    editor.select("|a").run(() => typeText("x"));
    const pageOf = () => ({ pageNumber: 1, pageNumberStyle: { fmt: "decimal" as const } });
    applyFields([contents], { isReady: true, pageOf });
    localSession.userName = "Анна";
    editor.selectAt(3, editor.plainText.indexOf("b")).run(deleteBackward);
    expect([contents.hasRoot, Boolean(contents.del)]).toEqual([true, true]);
    resolveAllRevisions("accept");
    expect(editor.plainText).toBe("xa¶b¶");
  });

  // The name decides whether an insertion from a saved document counts as the user's own. For
  // "Анна", "b" vanishes without a trace. For "User", it stays as a deletion inside the earlier
  // insertion, and the new author is written as "User " with a trailing space, which tells the two
  // apart.
  it.each([
    ["Анна", ins(run("c"))],
    ["User", ins(del(run("b"), "User ") + run("c"), "User")],
  ])("deletes what %s has inserted in an earlier session, unless that name is a common default", async (name, left) => {
    localSession.userName = name;
    const editor = (await openTracking(p("a"))).select("a|");
    typeText("bc");
    const reopened = new TestEditor(editor.save()).select("b|");
    // The "d" is typed in the current session, so it is deleted without a revision under both
    // names and appears in neither expected result.
    for (const act of [deleteBackward, () => typeText("d"), deleteBackward]) act();
    expect([revisionMode.isTracking, withoutIds(reopened.savedBody)]).toEqual([true, p(run("a") + left)]);
  });

  // Typing, resolving and undoing are all tried, because each could alter the document in its own
  // way. The body has an insertion and a deletion, so resolving would have something to change.
  it.each([RevisionDisplayMode.Final, RevisionDisplayMode.Original])(
    'changes nothing in the preview "%s"',
    async (mode) => {
      const body = p(ins(run("a")) + del(run("b")));
      const editor = await openTracking(body);
      editor.document.revisions.mode = mode;
      typeText("x");
      resolveAllRevisions("accept");
      commandManager.undo();
      expect(withoutIds(editor.savedBody)).toBe(body);
    },
  );

  it("deletes an embedded document untracked, and notifies the user", async () => {
    const editor = await openTracking(`${p("a")}<w:altChunk/>${p("b")}`);
    editor.select("a¶[◻]").run(deleteBackward);
    expect([editor.savedBody.includes("altChunk"), toastStore.has("untracked-change")]).toEqual([false, true]);
  });

  // New rows are tracked without the flag, while a new column is saved without `w:cellIns` and
  // raises the notification.
  it("tracks inserted and deleted rows, and changes columns untracked with a notification unless their tracking is enabled", async () => {
    const editor = (await openTracking(table(["a", "b"], ["c", "d"]) + p())).select("a|");
    editor.run(() => insertTableRowsAction("next"));
    expect([editor.savedBody.includes("<w:trPr><w:ins"), toastStore.has("untracked-change")]).toEqual([true, false]);
    editor.run(() => insertTableColumns("next", selectedRect()!));
    expect([editor.savedBody.includes("<w:cellIns"), toastStore.has("untracked-change")]).toEqual([false, true]);

    // The table now has three rows and three columns. With the flag, the row of "c" and the column
    // of "b" are marked as deleted. Accepting leaves two rows of two cells, which together with
    // the paragraph after the table give the five marks in `a¶¶¶¶¶`.
    featureFlags.overrideFlagsSet.add(FeatureFlagKey.REVISION_TABLES);
    editor.select("c|").run(removeSelectedTableRows);
    editor.select("b|").run(removeSelectedTableColumns);
    const reopened = new TestEditor(editor.save());
    expect(reopened.savedBody).toMatch(/<w:cellDel .*<w:trPr><w:del /);
    reopened.run(() => resolveAllRevisions("accept"));
    expect(reopened.plainText).toBe("a¶¶¶¶¶");
    expect(reopened.savedBody).not.toMatch(/w:author|Change/);
  });
});

describe("resolving revisions", () => {
  // Both halves of a move share the name "m", which pairs them, while each range has its own id
  // linking its start to its end.
  const moved = (side: "From" | "To", id: number) =>
    `<w:move${side}RangeStart w:id="${id}" w:name="m"/>${revisionElementStart(`move${side}`)}>${run("m")}</w:move${side}><w:move${side}RangeEnd w:id="${id}"/>`;
  // `reduce` has no initial value, so its first call has index 1 and the `undefined` entry is
  // never used. Index 1 puts the field code between begin and separate, and index 2 puts the
  // result "1" between separate and end.
  const pageField = ["begin", "separate", "end"]
    .map((type) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`)
    .reduce(
      (xml, next, index) => xml + [undefined, "<w:r><w:instrText>PAGE</w:instrText></w:r>", run("1")][index] + next,
    );
  const centered = '<w:jc w:val="center"/>';
  // The section properties belong to a paragraph whose mark is an insertion, so rejecting the mark
  // also removes the break and joins the two sections.
  const sectionBreak = `${revisedMark("ins")}<w:sectPr><w:pgSz w:w="9000" w:h="9000"/></w:sectPr>`;
  // `gridBefore` makes this row start one column later, so its first cell, "d", lies below "b" in
  // the grid. Both are marked as deleted and form one column, although they have different
  // positions within their rows.
  const lateRow = `<w:tr><w:trPr><w:gridBefore w:val="1"/></w:trPr><w:tc><w:tcPr>${revisionElementStart("cellDel")}/></w:tcPr>${p("d")}</w:tc><w:tc>${p("e")}</w:tc></w:tr>`;
  const grid = table(["a", "b", "c"])
    .replace(`<w:tc>${p("b")}`, `<w:tc><w:tcPr>${revisionElementStart("cellDel")}/></w:tcPr>${p("b")}`)
    .replace("</w:tbl>", `${lateRow}</w:tbl>`);

  // The last two columns are the text after accepting and after rejecting. With marks inserted
  // after "a" and deleted after "b", accepting gives `a¶bc¶` and rejecting gives `ab¶c¶`. The mark
  // of the last paragraph has nothing to join with, so that case has the same text both times.
  it.each<[string, string, string, string]>([
    ["a replacement", p(ins(run("new")) + del(run("old"))), "new¶", "old¶"],
    ["paragraph marks", p("a", revisedMark("ins")) + p("b", revisedMark("del")) + p("c"), "a¶bc¶", "ab¶c¶"],
    ["a move", p(moved("From", 1) + run("a") + moved("To", 2)), "am¶", "ma¶"],
    ["a page number", p(run("a") + del(pageField)), "a¶", "a◻¶"],
    ["a section break", p("a", sectionBreak) + p("b"), "a¶b¶", "ab¶"],
    ["an empty paragraph before a table", p("", revisedMark("del")) + table(["a"]) + p(), "a¶¶", "¶a¶¶"],
    ["a column at the start of a row", grid + p(), "a¶c¶e¶¶", "a¶b¶c¶d¶e¶¶"],
    [
      "the last paragraph mark, and a revision in an equation",
      p(`<m:oMath>${del("<m:r><m:t>x</m:t></m:r>")}</m:oMath>`, revisedMark("ins")),
      "◻¶",
      "◻¶",
    ],
  ])("leaves no trace of %s", async (_, body, accepted, rejected) => {
    for (const [decision, text] of [
      ["accept", accepted],
      ["reject", rejected],
    ] as const) {
      // Resolving changes the document, so each decision needs a newly opened one.
      const editor = await openEditor(body);
      expect(hasRevisions()).toBe(true);
      editor.run(() => resolveAllRevisions(decision));
      expect(hasRevisions()).toBe(false);
      expect(editor.plainText).toBe(text);
      expect(editor.savedBody).not.toMatch(/w:author|Range(Start|End)/);
    }
  });

  it.each<[string, string, string, () => unknown]>([
    [
      "a deleted paragraph before a table that contains only a bookmark",
      p(bookmark("")) + table(["a"]) + p(),
      "|¶a",
      deleteForward,
    ],
    [
      "a space that was moved past a check box",
      p(run("a ") + checkBoxField() + run("b")),
      "a[ ]",
      () => moveTextRange(characterAfter(editorSelection.first.to).to, editorSelection.ranges),
    ],
  ])("restores %s if all revisions are rejected", async (_, body, selection, change) => {
    // The original is taken from a save rather than from `body`, so anything that saving itself
    // changes is the same on both sides. Checking for revisions before rejecting shows that the
    // change was made and tracked.
    const editor = (await openTracking(body)).select(selection);
    const original = editor.savedBody;
    editor.run(change);
    expect(hasRevisions()).toBe(true);
    resolveAllRevisions("reject");
    expect(editor.savedBody).toBe(original);
  });

  // An empty tag matches all revisions, "move" matches both halves of a move, and "moveFrom" just
  // the old position. The list is read anew on each call, so a later call without a tag picks up
  // whatever is left.
  const accept = (tag = "") => {
    const all = Array.from(commandManager.document.revisions.revisions, ([, revision]) => revision);
    resolveRevisions(
      all.filter(({ unsupported }) => `${unsupported.__tag}`.startsWith(tag)),
      "accept",
    );
  };
  it.each<[string, () => unknown]>([
    ["is accepted while it contains another author's suggestion", () => accept("move")],
    ["is accepted only at its old position", () => accept("moveFrom")],
    ["has lost its text", deleteBackward],
  ])("saves no half of a move that %s", async (_, act) => {
    // `$&` puts the matched end marker back, so the inserted "x" lands inside the range of the
    // move's target, just before its end.
    const target = moved("To", 2).replace("<w:moveToRangeEnd", `${ins(run("x"))}$&`);
    const editor = await openEditor(p(moved("From", 1) + run("a")) + p(run("b") + target) + p("c"));
    editor.select("[bmx¶]").run(act);
    // A half without its partner would no longer describe a move, so neither may be saved as one.
    // Revisions that remain must still be resolvable by the final `accept()`.
    expect(editor.savedBody).not.toMatch(/w:move/);
    accept();
    expect(hasRevisions()).toBe(false);
  });

  // The old position holds "abc" in one run, the new one a bold "a", a "b" and a bookmarked "c".
  // Nodes can't be matched one to one, and the bookmark exists only at the new position. The first
  // part of the split XML is the first paragraph, where the bookmark must end up.
  it("moves a bookmark back with moved text that is split into more nodes than the original", async () => {
    const bookmark = `<w:bookmarkStart w:id="7" w:name="b"/>${run("c")}<w:bookmarkEnd w:id="7"/>`;
    const target = moved("To", 2).replace(run("m"), run("a", "<w:b/>") + run("b") + bookmark);
    const editor = await openEditor(p(moved("From", 1).replace(run("m"), run("abc"))) + p(run("x") + target));
    resolveAllRevisions("reject");
    expect(editor.savedBody.split("</w:p>")[0]).toContain('w:name="b"');
  });

  // The inserted text and the break disappear together, leaving just "b". The title page setting
  // was on the section that ends at the rejected break, so it must pass to the section that
  // remains.
  it("keeps the first page of a section if its section break is rejected with all its text", async () => {
    const first = sectionBreak.replace("</w:sectPr>", "<w:titlePg/></w:sectPr>");
    const editor = await openEditor(p(ins(run("a")), first) + p("b"));
    resolveAllRevisions("reject");
    expect([editor.plainText, editor.document.sections[0]!.titlePg]).toEqual(["b¶", true]);
  });

  it("joins sections if their inserted break is rejected, also after another paragraph was inserted before it", async () => {
    const editor = (await openTracking(p("x") + p("a", sectionBreak) + p("b"))).select("a|");
    // The target is remembered before selecting the source, because the selection can't describe
    // both.
    const position = editorSelection.caret!;
    editor.select("[x¶]").run(() => copyContentTo(position, editorSelection.ranges));
    expect(editor.plainText).toBe("x¶a¶x¶b¶");
    resolveAllRevisions("reject");
    expect(editor.plainText).toBe("x¶ab¶");
  });

  const heading = (tag: string) => `<w:outlineLvl w:val="0"/>${revisedMark(tag)}`;
  // `replaceAll` marks each row separately, so no revision covers the table as a whole. The table
  // must still go as one when its last row does.
  const goneRows = (tag: string) =>
    table(["a"], ["b"]).replaceAll("<w:tr>", `<w:tr><w:trPr>${revisionElementStart(tag)}/></w:trPr>`);
  const apart = sketchedTable("a _ / _ b");
  const merged = sketchedTable("a b / ^ c").replace(p("a"), p() + p());
  // `replace` with a string changes the first match only, so one row of `merged` and one cell of
  // `apart` are marked. In the last case, the insertion is closed before the field's result and
  // opened again after it, which leaves the "1" unmarked between inserted parts.
  it.each([
    ["a heading that was inserted before a paragraph", p(ins(run("a")), heading("ins")) + p("b")],
    ["a heading that was deleted", p(del(run("a")), heading("del")) + p("b")],
    [
      "a deleted row with the start of a merged cell",
      merged.replace("<w:trPr>", `<w:trPr>${revisionElementStart("del")}/>`) + p(),
    ],
    [
      "a deleted cell in a row with fewer columns",
      apart.replace("<w:tcPr>", `<w:tcPr>${revisionElementStart("cellDel")}/>`) + p(),
    ],
    ["empty paragraphs", p("a") + p("", heading("ins")) + p("", heading("del")) + p("", centered)],
    ["a section break after a paragraph", p("a") + p("", sectionBreak) + p("b", centered)],
    ["a table whose rows were deleted one by one", p("c", revisedMark("del")) + goneRows("del") + p("d")],
    ["a table whose rows were inserted one by one", p("c", revisedMark("ins")) + goneRows("ins") + p("d")],
    [
      "a page number whose result isn't marked",
      p(ins(pageField.replace(run("1"), `</w:ins>${run("1")}${revisionElementStart("ins")}>`))),
    ],
  ])("results in what the previews display for %s", async (_, body) => checkResolving(await openEditor(body)));

  // The second row holds nothing but deleted text and goes when all is accepted. The first is kept
  // for the new or restored word: with "x" typed before "ab", the result is `x¶¶`, one cell and
  // the paragraph after the table.
  it.each<[string, string, () => unknown, string]>([
    ["a typed", "|ab", () => typeText("x"), "x¶¶"],
    ["a pasted", "ab|", () => pasteText("x\n"), "x¶¶¶"],
    ["a restored", "[a]b", () => resolveSelection("reject"), "a¶¶"],
  ])("keeps %s word in a deleted table with its row, as the preview does", async (_, selection, act, left) => {
    const editor = (await openTracking(table(["ab"], ["c"]) + p())).select("|c");
    deleteTable(selectedRect()!.table);
    editor.select(selection).run(act);
    checkResolving(editor);
    resolveAllRevisions("accept");
    expect(editor.plainText).toBe(left);
  });

  // Without the flag, removing columns wouldn't be tracked and there would be nothing to resolve.
  // The check runs on the live document and on a reopened one, because saving has to carry the
  // same information.
  it("keeps all columns of a merged cell if text is inserted into one of them, also after saving", async () => {
    featureFlags.overrideFlagsSet.add(FeatureFlagKey.REVISION_TABLES);
    const editor = await openTable("a < b / c f g", "cf");
    setTracking(true);
    removeSelectedTableColumns();
    editor.select("|f").run(() => typeText("x"));
    checkResolving(editor);
    checkResolving(new TestEditor(editor.save()));
  });

  // The row with "new" is the user's own insertion, so it goes at once. The other rows are only
  // marked as deleted, which is why "a" and "b" are still in the text.
  it("deletes rows that the user has inserted when their table is deleted with the text around it", async () => {
    const editor = (await openTracking(p("x") + table(["a"], ["b"]) + p("y"))).select("|b");
    insertTableRowsAction("next");
    typeText("new");
    editor.select("[x¶a¶b¶new¶y]").run(deleteBackward);
    expect(editor.plainText).toBe("x¶a¶b¶y¶");
    checkResolving(editor);
  });

  // The table part belongs to one author and the "X" in it to another. Rejecting the part must not
  // take the other author's text along, so the part around it stays: for a row, `a¶b¶¶X¶¶` still
  // has both new cells.
  it.each<[string, string, () => unknown, string, string]>([
    ["row", "|b", () => insertTableRowsAction("next"), "a¶b¶¶|¶", "a¶b¶¶X¶¶"],
    ["column", "|b", () => insertTableColumns("next", selectedRect()!), "a¶b¶|¶", "a¶b¶X¶¶"],
    ["table", "a¶b¶|", () => insertTable(3, 1), "a¶b¶¶|", "a¶b¶X¶¶"],
  ])(
    "keeps another user's word in a new %s if only the table part is rejected",
    async (_, position, insert, at, left) => {
      const editor = (await openTracking(table(["a", "b"]) + p())).select(position);
      insert();
      localSession.userName = "Борис";
      editor.select(at);
      typeText("X");
      // Separates revisions of text from those of other nodes, such as rows or cells. It reads the
      // document on each call, so the counts after rejecting are current: one text revision left
      // and none of the other kind.
      const revisionsOn = (isText: boolean) =>
        Array.from(editor.document.revisions.revisions, ([, revision]) => revision).filter(
          (revision) => TextIdentity.is(revision.getTreeNode()) === isText,
        );
      resolveRevisions(revisionsOn(false), "reject");
      expect([editor.plainText, revisionsOn(true).length, revisionsOn(false).length]).toEqual([left, 1, 0]);
    },
  );

  // The link's runs are all marked as deleted, so accepting must remove the link element too and
  // not leave an empty one. The exact comparison also shows that "a" and the moved "m" end up in
  // one run, and that the field after the range end is untouched.
  it("deletes a link without text, and the range markers of a move after its last part", async () => {
    const emptied = link("b").replace(/<w:r>.*<\/w:r>/, (text) => del(text));
    const editor = await openEditor(p(run("a") + emptied + moved("To", 2) + field("REF x", "c")));
    editor.run(() =>
      resolveRevisions(
        [...editor.document.revisions.revisions].map(([, revision]) => revision),
        "accept",
      ),
    );
    expect(editor.savedBody).toBe(p(run("am") + field("REF x", "c")));
  });

  // The properties inside `pPrChange` are the old ones. Accepting keeps the centering, and
  // rejecting replaces it entirely with `keepNext`.
  it("gives a paragraph the formatting that was decided on", async () => {
    const body = p("a", `${centered}${revisionElementStart("pPrChange")}><w:pPr><w:keepNext/></w:pPr></w:pPrChange>`);
    for (const [decision, properties] of [
      ["accept", centered],
      ["reject", "<w:keepNext/>"],
    ] as const) {
      const editor = await openEditor(body);
      editor.run(() => resolveAllRevisions(decision));
      expect(editor.savedBody).toBe(p("a", properties));
    }
  });

  // The document opens with a recorded change from pitch 300 to 400, and the test then adds a
  // vertical alignment. Both patterns end at `</w:sectPr>`, so no change element may follow the
  // grid. The pattern for rejecting also leaves no room for the alignment, so a later change must
  // not replace the old settings that were recorded first.
  it.each([
    ["accept", /<w:docGrid w:linePitch="400"\/><\/w:sectPr>/],
    ["reject", /<w:sectPr><w:pgSz [^>]*><w:docGrid w:linePitch="300"\/><\/w:sectPr>/],
  ] as const)(
    'gives a section the settings that were decided on by "%s", also after another change',
    async (decision, saved) => {
      const page = (pitch: number) => `<w:pgSz w:w="9000" w:h="9000"/><w:docGrid w:linePitch="${pitch}"/>`;
      const change = `${revisionElementStart("sectPrChange")}><w:sectPr>${page(300)}</w:sectPr></w:sectPrChange>`;
      const editor = await openTracking(`${p("a")}<w:sectPr>${page(400)}${change}</w:sectPr>`);
      command({ actionName: "center" }, () =>
        edit().updateSectionProperties(allSections()[0]!, { vAlign: "center" }),
      )();
      editor.run(() => resolveAllRevisions(decision));
      expect(editor.savedPart("document.xml")).toMatch(saved);
    },
  );

  // There are two insertions, one in the body and one in the footnote, but the returned number is
  // 1 because the one in the note is left alone.
  it("keeps revisions in notes, and returns their number", async () => {
    const footnotes = `<w:footnotes><w:footnote w:id="1">${p(ins(run("n")))}</w:footnote></w:footnotes>`;
    await openEditor(p(`${ins(run("a"))}<w:r><w:footnoteReference w:id="1"/></w:r>`), { footnotes });
    expect(resolveAllRevisions("accept")).toBe(1);
  });

  // The deleted "a" comes before the paragraph mark whose joining fails, so part of the work may
  // already be done when the error is thrown. The error must reach the caller, and the state must
  // equal the one from before. The mock throws once and then no longer interferes.
  it("changes nothing if it fails halfway", async () => {
    const editor = await openEditor(p(del(run("a"))) + p("b", revisedMark("del")) + p("c"));
    const { state } = editor;
    vi.spyOn(trackingSwitch.plain, "joinWithNext").mockImplementationOnce(() => {
      throw new Error("failed");
    });
    expect(() => resolveAllRevisions("accept")).toThrow("failed");
    expect(editor.state).toEqual(state);
  });
});
