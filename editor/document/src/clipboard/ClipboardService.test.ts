/*
 * Checks which text, caret and revisions are left after cutting, copying, pasting and dragging.
 * The tests open an editor from document XML and choose places by patterns, in which `|` is the
 * caret, `[` and `]` enclose a selection and `¶` ends a paragraph. What is pasted comes either
 * straight from a function given to `pasteFrom` or from the simulated clipboard, which hands back
 * the last copy. Tests with tracked changes instantiate the revision mode before they switch
 * tracking on. Since the session is shared, those that change the user's name have to put it back.
 */
import { AssetManager, desktopService, localSession } from "@zorvy/editor-shared";
import { type ClipboardUse, onClipboardUse } from "@zorvy/editor-shared/clipboard";
import { assetManager } from "@zorvy/graphics";
import { service } from "@zorvy/signals";
import { keyValueStore, ok, type Result, withResolvers } from "@zorvy/utils";
import { InlineDrawingNode, nodesBetween, TreePictureNode } from "@zorvy/zizove";
import { describe, expect, onTestFinished, test, vi } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { insertContents } from "../fields/contents/insertContents.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { cellOf } from "../positions/TableRect.ts";
import { revisionGroups } from "../review/groups/RevisionGroups.ts";
import { resolveGroup } from "../review/resolveCommands.ts";
import { selectRect } from "../tables/selectRect.ts";
import { openEditor, type TestEditor } from "../testing/index.ts";
import { mixedDocumentParts } from "../testing/mixedDocument.ts";
import { sampleBytes } from "../testing/sampleImage.ts";
import { del, ins, p, revisedMark, revisionElementStart, run, table } from "../testing/xml.ts";
import { revisionMode, setTracking } from "../tracking/RevisionMode.ts";
import { resolveAllRevisions } from "../tracking/resolveRevisions.ts";
import { insertParagraphMark } from "../typing/insertParagraphMark.ts";
import { typeText } from "../typing/typeText.ts";
import { clipboardService } from "./ClipboardService.ts";
import { copyContentTo, moveTextRange } from "./drag/moveTextRange.ts";
import { newParagraph } from "./Fragment.ts";

service.override(assetManager, AssetManager);

type Step = "paste" | ((editor: TestEditor) => unknown);
const select = (pattern: string) => (editor: TestEditor) => editor.select(pattern);

test.each<[string, Step[], string]>([
  ["two consecutive pastes keep their order", ["paste", "paste"], "a12|¶b c¶"],
  ["text typed in the meantime comes after the pasted text", ["paste", () => typeText("x")], "a1x|¶b c¶"],
  ["a waiting paste keeps its position", ["paste", select("b|"), "paste", select("|c")], "a1¶b2 |c¶"],
  ["a selection made in the meantime stays", ["paste", select("[b]"), "paste", select("[c]")], "a1¶2 [c]¶"],
  ["the caret ends up after the last paste", ["paste", select("c|"), "paste"], "a1¶b c2|¶"],
])("pasting works while the clipboard is slow: %s", async (_, steps, expected) => {
  const editor = (await openEditor(p("a") + p("b c"))).select("a|");
  const clipboard = withResolvers<void>();
  const pastes: Promise<void>[] = [];
  for (const step of steps) {
    // Taken before the paste is added to the list, so the first one brings "1" and the second "2".
    // Each paste keeps its own number, however late the clipboard answers.
    const plainText = String(pastes.length + 1);
    if (step === "paste") pastes.push(clipboardService.pasteFrom(() => clipboard.promise.then(() => ({ plainText }))));
    else step(editor);
    // Each key has its own task in the event loop.
    await new Promise((resolve) => setTimeout(resolve));
  }
  // Until here no paste has received its text, so all steps have run while the pastes were
  // waiting. In the third case the caret has already moved on to "|c" when "1" arrives behind "a"
  // and "2" behind "b".
  clipboard.resolve();
  await Promise.all(pastes);
  expect(editor.text).toBe(expected);
});

/** Simulates the clipboard. Returns a function that pastes the last copy. */
function openClipboard(): () => Promise<void> {
  const ClipboardItem = class {
    constructor(readonly forms: object) {}
  };
  // Resolves only when all forms of the copy are there, as they may be promises. If one of them
  // fails, so does the write.
  const write = ([{ forms }]: [{ forms: object }]) => Promise.all(Object.values(forms));
  vi.stubGlobal("ClipboardItem", ClipboardItem);
  vi.stubGlobal("navigator", { clipboard: { write } });
  for (const use of ["getItem", "setItem"] as const) vi.spyOn(keyValueStore, use).mockResolvedValue(undefined);
  let copied: ClipboardUse["content"];
  // Other uses than a copy leave `copied` as it is, so the same content can be pasted several
  // times.
  const end = onClipboardUse(({ action, content }) => {
    if (action === "copy") copied = content;
  });
  onTestFinished(() => {
    end();
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  });
  // Looks at `copied` when the paste reads the clipboard, not when this function is made.
  // Something must have been copied by then, or there are no forms to wait for.
  return () =>
    clipboardService.pasteFrom(async () => ({ plainText: await copied.plainText, lmScrivo: await copied.lmScrivo }));
}

test("text that is cut and pasted is one revision, however much later it is pasted", async () => {
  // Only the date is simulated. Timers stay real, so that nothing that waits for one during a
  // paste gets stuck. The paste comes 4 minutes and 1 second after the cut, and in another minute
  // of the clock.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-05-01T10:00:59Z") });
  onTestFinished(() => void vi.useRealTimers());
  openClipboard();
  const editor = await openEditor(p("one two three"));
  service.instantiate(revisionMode);
  setTracking(true);
  editor.select("one[ two]");
  await clipboardService.cut();
  vi.setSystemTime("2026-05-01T10:05:00Z");
  editor.select("three|");
  await clipboardService.pasteFrom(async () => ({ plainText: " two" }));
  expect(revisionGroups.groups.map(({ isMove }) => isMove)).toEqual([true]);
  editor.select("|one");
  // This text was never cut, so it has to become a plain insertion. It stands in front of the
  // move, hence `false` comes first.
  await clipboardService.pasteFrom(async () => ({ plainText: " three" }));
  expect(revisionGroups.groups.map(({ isMove }) => isMove)).toEqual([false, true]);
});

test("inserted text that was cut and pasted stays a single revision when its author continues typing", async () => {
  openClipboard();
  const editor = await openEditor(p("one") + p("end"));
  service.instantiate(revisionMode);
  setTracking(true);
  editor.select("one|");
  typeText(" new words");
  editor.select("one[ new words]");
  await clipboardService.cut();
  editor.select("end|");
  typeText(".");
  await clipboardService.pasteFrom(async () => ({ plainText: " new words" }));
  editor.select("new| words");
  typeText("er");
  // One group with one revision: the cut has left no deletion at the old place, and "er" has
  // joined the insertion instead of starting another one.
  expect(revisionGroups.groups.map(({ revisions }) => revisions.length)).toEqual([1]);
});

test("text replaced by moved text is restored when the move is rejected, also after another user has edited the moved text", async () => {
  openClipboard();
  const editor = await openEditor(p("one two three."));
  service.instantiate(revisionMode);
  setTracking(true);
  editor.select("[two]");
  await clipboardService.cut();
  // After another edit, pasting inserts a copy instead of moving the original.
  editor.select(".|").run(() => typeText("!"));
  editor.select("[three]");
  await clipboardService.pasteFrom(async () => ({ plainText: "two" }));
  const { userName } = localSession;
  onTestFinished(() => void (localSession.userName = userName));
  localSession.userName = "Борис";
  // The replaced "three" is still in the text as a tracked deletion right behind the pasted "two",
  // which is why the pattern reads "twothree".
  editor.select("t|wothree").run(() => typeText("-"));
  resolveGroup(revisionGroups.groups.find(({ isMove }) => isMove)!, "reject");
  // Rejecting brings "three" back and returns "two" to its old place together with the hyphen of
  // the other user. The "!" isn't part of the move and stays.
  expect(editor.plainText).toBe("one t-wo three.!¶");
});

describe("revisions", () => {
  const text = p(run("a ") + del(run("old")) + ins(run("new")), revisedMark("ins"));
  // Three rows: "b" without a change, "c" deleted and "d" inserted. The lookaheads find the row by
  // the beginning of its first cell without consuming it, so only the row's opening tag is
  // replaced.
  const rows = table(["b"], [p(del(run("c")))], ["d"])
    .replace(/<w:tr>(?=<w:tc><w:p><w:del)/, `<w:tr><w:trPr>${revisionElementStart("del")}/></w:trPr>`)
    .replace(/<w:tr>(?=<w:tc><w:p><w:r><w:t>d)/, `<w:tr><w:trPr>${revisionElementStart("ins")}/></w:trPr>`);

  test.each([
    ["words", text + p("x"), "a [oldnew]"],
    ["paragraphs", text + text + p("x"), "[a oldnew¶a oldnew¶]x"],
    ["a table with text", text + rows + p("x"), "[a oldnew¶b¶c¶d¶]x"],
    ["rows", rows + p("x"), "[c¶d¶]"],
  ])("stay unresolved in %s after cutting and pasting", async (_, body, selection) => {
    const paste = openClipboard();
    const editor = await openEditor(body);
    // Compares the ids of the revisions as well as the XML, so a revision that was made anew with
    // the same look would be noticed. They are sorted because their order in the map may differ
    // after pasting.
    const formatting = () => [editor.savedBody, [...editor.document.revisions.revisions].map(([id]) => id).sort()];
    const before = formatting();
    editor.select(selection);
    const cell = cellOf(editorSelection.first.from.node);
    // The text selection alone wouldn't take whole rows. Rows count from 0, so 1 and 2 are those
    // of "c" and "d", and "b" keeps the table in place.
    if (cell) selectRect({ table: cell.table!, rows: [1, 2], columns: [0, 0] });
    await clipboardService.cut();
    // Without this, a cut that did nothing would pass the comparison below.
    expect(formatting()).not.toEqual(before);
    await paste();
    expect(formatting()).toEqual(before);
  });

  test.each([
    ["copied text", () => clipboardService.copy(), () => {}, /<w:t>xa new</],
    [
      "text that is moved as a tracked change",
      () => clipboardService.cut(),
      () => setTracking(true),
      /<w:ins [^>]*><w:r><w:t>a new</,
    ],
  ])("are accepted in %s", async (_, take, prepare, expected) => {
    const paste = openClipboard();
    const editor = (await openEditor(text + p("x"))).select("[a oldnew]");
    service.instantiate(revisionMode);
    await take();
    // Comes between taking and pasting, so in the second case the cut itself isn't tracked, only
    // the insertion. In both cases "old" must be missing, and "new" must be in one run with "a ".
    prepare();
    editor.select("x|");
    await paste();
    expect(editor.savedBody).toMatch(expected);
  });
});

describe("whole paragraphs", () => {
  // Only "two" gets level 1, the other clauses have level 0. A paragraph that loses its own
  // properties on the way can thus be told from its neighbours.
  const item = (level: number) => `<w:numPr><w:ilvl w:val="${level}"/><w:numId w:val="1"/></w:numPr>`;
  const clauses = p("one", item(0)) + p("two", item(1)) + p("six", item(0)) + p("ten", item(0));
  const cell = table([p("one", item(0)) + p("two", item(0))], ["x"]) + p("z");

  // A text selected from its beginning to its end moves as a paragraph even without its mark:
  // "[two]" to "ten|" gives "ten¶two¶". It becomes mere text when the target is inside other
  // words, as in "otenne", or when it is all that a cell has. The cell then keeps an empty
  // paragraph, the one between "two¶" and "z¶".
  test.each([
    ["after another one", clauses, "[two¶]", "six|", "one¶six¶two¶ten¶"],
    ["after another one, if their mark isn't selected,", clauses, "[one¶two]", "six|", "six¶one¶two¶ten¶"],
    ["before another one, if their mark isn't selected,", clauses, "[six]", "|one", "six¶one¶two¶ten¶"],
    ["after the last one", clauses, "[two]", "ten|", "one¶six¶ten¶two¶"],
    ["from the end of the document", clauses, "[ten¶]", "one|", "one¶ten¶two¶six¶"],
    ["from the end of the document, if their mark isn't selected,", clauses, "[six¶ten]", "|two", "one¶six¶ten¶two¶"],
    ["into an empty one", p("") + clauses, "[two¶]", "¶|¶", "two¶one¶six¶ten¶"],
    ["into other text, which they become part of,", clauses, "[ten]", "o|ne", "otenne¶two¶six¶"],
    ["before a table", clauses + cell, "[two]", "ten|", "one¶six¶ten¶two¶one¶two¶x¶z¶"],
    ["with a table between them", p("a") + cell + clauses, "[a¶one¶two¶x¶z]", "six|", "one¶two¶six¶a¶one¶two¶x¶z¶ten¶"],
    ["within a cell", cell, "[two]", "|one", "two¶one¶x¶z¶"],
    ["out of a cell, as mere text if it is the only one,", cell, "[x]", "one|", "onex¶two¶¶z¶"],
    ["if only the end of the first one is selected", clauses, "one[¶]", "six|", "onetwo¶six¶¶ten¶"],
    ["as mere text if only some words are selected", clauses, "t[wo]", "six|", "one¶t¶sixwo¶ten¶"],
  ])("can be moved %s without leaving an empty one", async (_, body, selection, target, expected) => {
    const paste = openClipboard();
    for (const way of ["drag", "paste", "paste later"]) {
      // Each of the 14 cases runs in 9 rounds, 3 ways times 3 decisions, and each round opens a
      // new editor. Without a decision tracking is off.
      for (const decision of [undefined, "accept", "reject"] as const) {
        const editor = await openEditor(p("y") + body, mixedDocumentParts);
        // Drops the extra first paragraph, which is only there to be typed into. The "x" is
        // optional, since just one of the ways types it, and rejecting all changes removes it
        // again.
        const textNow = () => editor.plainText.replace(/^x?y¶/, "");
        const before = textNow();
        service.instantiate(revisionMode);
        setTracking(decision !== undefined);
        // The target is looked up while the text is still whole, because the cut may change what
        // the pattern would match. The same position then serves for dragging and for the caret
        // after the cut.
        const position = editor.select(target) && editorSelection.caret!;
        editor.select(selection);
        if (way === "drag") editor.run(() => moveTextRange(position, editorSelection.ranges));
        else {
          await clipboardService.cut();
          // After another edit, pasting inserts a copy instead of moving the original.
          if (way !== "paste") editor.select("|y¶") && typeText("x");
          editorSelection.setCaret(position);
          const isCut = editor.plainText;
          await paste();
          // One undo must take back the paste and nothing of the cut. The redo after it means that
          // the decision below is made on the restored paste, not on the first one.
          commandManager.undo();
          expect(editor.plainText).toBe(isCut);
          commandManager.redo();
        }
        if (decision) resolveAllRevisions(decision);
        // A rejected move has to give exactly the text from before, an accepted or untracked one
        // the expected text. The way and the decision stand on both sides so that a failure shows
        // its round.
        expect([way, decision, textNow()]).toEqual([way, decision, decision === "reject" ? before : expected]);
      }
    }
  });

  // Unlike a move, copying "[two]" without its mark to "six|" gives "sixtwo". With a mark in the
  // selection whole paragraphs are inserted, also for "[one¶two]", where the last mark is missing.
  // The caret ends behind the last pasted word, or before "two" if it was at the beginning of that
  // paragraph.
  test.each([
    ["[two¶]", "one|", "one¶two|¶two¶six¶ten¶"],
    ["[one¶two]", "ten|", "one¶two¶six¶ten¶one¶two|¶"],
    ["[ten¶]", "|two", "one¶ten¶|two¶six¶ten¶"],
    ["[two]", "six|", "one¶two¶sixtwo|¶ten¶"],
  ])("are copied as whole paragraphs: %s to %s", async (selection, target, expected) => {
    const paste = openClipboard();
    const editor = (await openEditor(clauses, mixedDocumentParts)).select(selection);
    await clipboardService.copy();
    editor.select(target);
    await paste();
    expect(editor.text).toBe(expected);
  });

  test("keep the font size of their numbers when they are copied to the end of the document", async () => {
    const big = '<w:rPr><w:sz w:val="28"/></w:rPr>';
    const editor = await openEditor(p("one", item(0) + big) + p("x", big), mixedDocumentParts);
    const position = editor.select("x|") && editorSelection.caret!;
    editor.select("[one¶]").run(() => copyContentTo(position, editorSelection.ranges));
    // Splitting gives one part more than there are matches. The document starts with two of these
    // properties, and the copy has to add the third without taking that of "x".
    expect(editor.savedBody.split(big).length - 1).toBe(3);
  });

  test("replace the empty paragraph that they are pasted into", async () => {
    const paste = openClipboard();
    const editor = (await openEditor(clauses, mixedDocumentParts)).select("[two¶]");
    await clipboardService.cut();
    editor.select("six|").run(insertParagraphMark);
    await paste();
    expect(editor.text).toBe("one¶six¶two|¶ten¶");
    expect(editor.savedBody).toContain(p("two", item(1)).replaceAll(' w:val="1"', ""));
  });

  // If the same user makes the new line, it becomes part of the move and one group remains. If
  // Boris makes it, his paragraph mark stays a revision of its own beside the move, hence `[true,
  // false]`.
  test.each([
    ["User", "[two]", "six|", [true], "one¶six¶two¶ten¶"],
    ["Boris", "[six]", "|six", [true, false], "one¶two¶six¶ten¶"],
  ])(
    "are one revision if they are pasted into a new paragraph of %s: %s at %s",
    async (author, selection, line, moves, expected) => {
      const paste = openClipboard();
      const editor = (await openEditor(clauses, mixedDocumentParts)).select(selection);
      service.instantiate(revisionMode);
      setTracking(true);
      await clipboardService.cut();
      const { userName } = localSession;
      localSession.userName = author;
      // The cut is tracked, so "six" is still in the text and "|six" can be found. Only this mark
      // is made under the other name, which is changed back before the paste.
      editor.select(line).run(insertParagraphMark);
      localSession.userName = userName;
      editor.select("¶|¶");
      await paste();
      expect(revisionGroups.groups.map(({ isMove }) => isMove)).toEqual(moves);
      resolveAllRevisions("accept");
      expect(editor.plainText).toBe(expected);
    },
  );
});

test("a heading that is cut and pasted keeps its bookmark for a new table of contents", async () => {
  const paste = openClipboard();
  const editor = await openEditor(p("One", '<w:pStyle w:val="Heading1"/>') + p("Two") + p("Three"), {
    styles:
      '<w:styles><w:style w:type="paragraph" w:styleId="Heading1"><w:name w:val="heading 1"/></w:style></w:styles>',
  });
  editor.select("|Two").run(insertContents);
  // The table of contents has given the heading a bookmark. Its name is read from the saved XML,
  // as the number in it isn't known beforehand.
  const [bookmark] = /<w:bookmarkStart [^>]*w:name="_Toc\d+"/.exec(editor.savedBody)!;
  const [name] = /_Toc\d+/.exec(bookmark)!;
  editor.select("[One¶]");
  await clipboardService.cut();
  editor.select("|Three");
  // After another edit, pasting inserts a copy instead of moving the original.
  editor.run(() => typeText("x"));
  await paste();
  // The same name must survive although a copy is inserted, since the table of contents made
  // before refers to it.
  expect(editor.savedBody).toContain(`w:name="${name}"`);
});

test("moving another author's tracked insertion marks it as deleted, and inserts a copy by the user", async () => {
  const paste = openClipboard();
  for (const isDragged of [true, false]) {
    const editor = await openEditor(p(run("a") + ins(run("new"), "Борис")) + p("x"));
    service.instantiate(revisionMode);
    setTracking(true);
    editor.select("x|");
    const position = editorSelection.caret!;
    editor.select("[new]");
    if (isDragged) editor.run(() => moveTextRange(position, editorSelection.ranges));
    else {
      await clipboardService.cut();
      editorSelection.setCaret(position);
      await paste();
    }
    // Gives the element's name and its author in the order of the document. The pattern also looks
    // for moves, so the exact list shows that none was written.
    const authors = Array.from(
      editor.savedBody.matchAll(/<w:(ins|del|moveTo|moveFrom) [^>]*w:author="([^"]*)"/g),
      ([, ...kind]) => kind.join(" "),
    );
    expect(authors).toEqual(["ins Борис", "del User", "ins User"]);
  }
});

test("other authors' revisions move with text that is cut and pasted, but aren't copied when it is pasted again", async () => {
  const paste = openClipboard();
  const editor = await openEditor(p(run("a") + del(run("old"), "Борис") + ins(run("new"), "Борис")) + p("x") + p("y"));
  service.instantiate(revisionMode);
  setTracking(true);
  // Looks at the content of each insertion and deletion, so a word that is split between two of
  // them isn't found.
  const authorsOf = (word: string) =>
    Array.from(editor.savedBody.matchAll(/<w:(ins|del) [^>]*w:author="([^"]*)"[^>]*>(.*?)<\/w:\1>/g))
      .filter(([, , , content]) => content!.includes(word))
      .map(([, kind, author]) => `${kind} ${author}`);
  editor.select("[aoldnew¶]");
  await clipboardService.cut();
  editor.select("|y");
  const isCut = editor.savedBody;
  await paste();
  // "new" is there only once, still as the insertion of its author: it has left the old place,
  // where "a" and "old" remain as deletions.
  expect([editor.text, authorsOf("new")]).toEqual(["aold¶x¶aoldnew¶|y¶", ["ins Борис"]]);
  const isPasted = editor.savedBody;
  commandManager.undo();
  expect(editor.savedBody).toBe(isCut);
  commandManager.redo();
  expect(editor.savedBody).toBe(isPasted);
  await paste();
  // The second paste is a copy: it leaves out the deleted "old", and "new" belongs to the user who
  // pastes. The insertion pasted first keeps its author.
  expect([editor.text, authorsOf("new")]).toEqual(["aold¶x¶aoldnew¶anew¶|y¶", ["ins Борис", "ins User"]]);
  // Only the second copy has "an" at the beginning of a paragraph, as "old" stands between the two
  // letters in the first one.
  editor.select("¶an|ew");
  typeText("-");
  expect(authorsOf("n-ew")).toEqual(["ins User"]);
});

// The picture measures 60 by 30. A known width of 20 is kept, and the height follows from the
// proportions: 20 × 30 / 60 = 10.
test.each([
  ["none", {}, [60, 30]],
  ["only a width", { cx: 20 }, [20, 10]],
])(
  "text is pasted immediately, and its picture gets its size after the download if its known size is %s",
  async (_, known, [cx, cy]) => {
    const editor = (await openEditor(p("a"))).select("a|");
    const answer = withResolvers<Result<Uint8Array, string>>();
    service.mock(desktopService, { api: { FetchPastedImage: { ask: () => answer.promise } } as never });
    vi.stubGlobal("createImageBitmap", async () => ({ width: 60, height: 30 }));
    onTestFinished(() => void vi.unstubAllGlobals());
    const drawing = { _typeName: InlineDrawingNode._typeName, extent: known };
    const picture = { _typeName: TreePictureNode._typeName, embed: "1", drawing };
    const fragment = {
      blocks: [newParagraph([picture])],
      images: { 1: "https://example.com/a" },
      inlineLastParagraph: true,
    };
    // The download has no answer yet, so this would never finish if pasting waited for the
    // picture.
    await clipboardService.pasteFrom(async () => ({ lmScrivo: JSON.stringify(fragment) }));
    expect(editor.text).toBe("a◻|¶");

    const nodes = () => [...nodesBetween(editor.document.head!, editor.document.tail!)];
    const extent = () => nodes().flatMap((node) => (TreePictureNode.is(node) ? node.drawing!.extent : []))[0];
    answer.resolve(ok(sampleBytes));
    await expect.poll(extent).toEqual({ cx, cy });
    // After one undo and one redo the size must be there again, although it was only found out
    // after the paste.
    for (const step of ["undo", "redo"] as const) commandManager[step]();
    expect(extent()).toEqual({ cx, cy });
  },
);
