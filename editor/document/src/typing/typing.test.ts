import { appStore } from "@zorvy/editor-shared";
import { describe, expect, it } from "vitest";
import { cutRanges } from "../clipboard/cutRanges.ts";
import { moveTextRange } from "../clipboard/drag/moveTextRange.ts";
import { pasteText } from "../clipboard/paste/pasteFragment.ts";
import { commandManager } from "../editing/CommandManager.ts";
import { insertPictureFromAsset } from "../pictures/insertion/insertPictureFromAsset.ts";
import { selectPicture } from "../pictures/selectPicture.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { toCaretPosition } from "../positions/positions.ts";
import { cellOf } from "../positions/TableRect.ts";
import type { HitTarget } from "../selection/pointer/HitTarget.ts";
import { textSelectionTool } from "../selection/pointer/textSelectionTool.ts";
import { selectTable } from "../tables/selectRect.ts";
import { openEditor, TestEditor } from "../testing/index.ts";
import { sampleImage } from "../testing/sampleImage.ts";
import {
  bookmark,
  checkBoxField,
  commented,
  control,
  equation,
  field,
  formField,
  link,
  p,
  placeholderControl,
  run,
  table,
} from "../testing/xml.ts";
import { deleteBackward, deleteForward, deleteWord } from "./handleDeletionKeys.ts";
import { handleEnterKey } from "./handleEnterKey.ts";
import { insertParagraphMark } from "./insertParagraphMark.ts";
import { typeText } from "./typeText.ts";

const type = (text: string) => () => typeText(text);
const page = field("PAGE", "12");
const comments = `<w:comments><w:comment w:id="1" w:author="A">${p("why")}</w:comment></w:comments>`;
const sectionBreak = p("one", '<w:sectPr><w:pgSz w:w="9000" w:h="9000"/></w:sectPr>');

describe("typing and deleting", () => {
  it.each<[string, string, string, () => unknown, string]>([
    ["types between letters", p("ac"), "a|c", type("b"), "ab|c¶"],
    ["types into an empty paragraph", p(), "|¶", type("é"), "é|¶"],
    ["keeps the end of a paragraph that is typed over", p("one") + p("two"), "[one¶]", type("-"), "-|¶two¶"],
    ["types over paragraphs", p("one") + p("two") + p("three"), "o[ne¶two¶th]ree", type("-"), "o-|ree¶"],
    ["drops control characters", p(), "|¶", type("a\0\x1b\ud800b\tc\vd\r\ne"), "ab\tc↵d¶e|¶"],
    ["splits a paragraph", p("one"), "o|ne", insertParagraphMark, "o¶|ne¶"],
    ["splits before all text", p("one"), "|one", insertParagraphMark, "¶|one¶"],
    [
      "inserts a paragraph with Enter above a table at the start of the document",
      table(["a"]) + p(),
      "|a",
      handleEnterKey,
      "|¶a¶¶",
    ],
    [
      "splits the first cell of any other table with Enter",
      p("x") + table(["a"]) + p(),
      "|a",
      handleEnterKey,
      "x¶¶|a¶¶",
    ],
    ["deletes a character with its accent", p("ae\u0301b"), "e\u0301|", deleteBackward, "a|b¶"],
    ["deletes an emoji that consists of several characters", p("a👨‍👩‍👧b"), "a|", deleteForward, "a|b¶"],
    ["deletes a word backwards", p("one two three"), "two |", () => deleteWord("left"), "one |three¶"],
    ["deletes a word forwards", p("one two three"), "|two", () => deleteWord("right"), "one |three¶"],
    ["joins paragraphs backwards", p("one") + p("two"), "¶|two", deleteBackward, "one|two¶"],
    ["joins paragraphs forwards", p("one") + p("two"), "one|", deleteForward, "one|two¶"],
    ["joins sections", sectionBreak + p("two"), "¶|two", deleteBackward, "one|two¶"],
    ["does nothing on Backspace at the start of the document", p("one"), "|one", deleteBackward, "|one¶"],
    ["does nothing on Delete at the end of the document", p("one"), "one|", deleteForward, "one|¶"],
    ["keeps the last paragraph", p("one") + p("two"), "[one¶two¶]", deleteBackward, "|¶"],
    ["keeps cells apart", table(["a", "b"]) + p(), "¶|b", deleteBackward, "a¶|b¶¶"],
    ["keeps text out of a table", table(["a", "b"]) + p("c"), "¶|c", deleteBackward, "a¶b¶|c¶"],
    ["deletes a table in the range", p("xy") + table(["a", "b"]) + p("zw"), "x[y¶a¶b¶z]w", deleteForward, "x|w¶"],
    [
      "empties the cells that a range ends in",
      p("xy") + table(["a", "bc"]) + p(),
      "x[y¶a¶b]c",
      deleteForward,
      "x|¶¶c¶¶",
    ],
    ["deletes a page number as one character", p(run("a") + page), "◻|", deleteBackward, "a|¶"],
    ["deletes a check box as one character", p(run("a") + checkBoxField() + run("b")), "◻|", deleteBackward, "a|b¶"],
    ["types after a page number", p(run("a") + page), "◻|", type("b"), "a◻b|¶"],
    ["deletes an equation as one character", p(run("a") + equation + run("b")), "◻|", deleteBackward, "a|b¶"],
  ])("%s", async (_, body, selection, command, expected) => {
    const editor = (await openEditor(body)).select(selection);
    editor.run(command);
    expect(editor.text).toBe(expected);
  });

  it.each<[string, string, string, () => unknown, string]>([
    [
      "continues with the formatting on the left",
      p(run("a", "<w:b/>") + run("c")),
      "a|c",
      type("b"),
      p(run("ab", "<w:b/>") + run("c")),
    ],
    [
      "gives new text the formatting of the text that it replaces",
      p(run("a") + run("b", "<w:i/>")),
      "a[b]",
      type("c"),
      p(run("a") + run("c", "<w:i/>")),
    ],
    ["joins text with the same formatting", p(run("a") + run("b", "<w:i/>") + run("c")), "b|", deleteBackward, p("ac")],
    ["types outside a link at its end", p(run("a") + link("b")), "b|", type("c"), p(run("a") + link("b") + run("c"))],
    ["types outside a link at its start", p(link("b")), "|b", type("a"), p(run("a") + link("b"))],
    [
      "keeps a link whose text is partly deleted",
      p(run("ab") + link("cd")),
      "a[bc]d",
      deleteForward,
      p(run("a") + link("d")),
    ],
    [
      "keeps the link, but not the field around it, when all its text is replaced",
      p(field("REF top", "a").replace(run("a"), link("a"))),
      "[a]",
      type("c"),
      p(link("c")),
    ],
    ["deletes a link without text", p(run("a") + link("b")), "b|", deleteBackward, p("a")],
    ["deletes a bookmark in the range", p(run("a") + bookmark(run("b")) + run("c")), "[abc]", deleteForward, "<w:p/>"],
    [
      "keeps a bookmark with its heading",
      p(bookmark(run("a"))),
      "|a",
      insertParagraphMark,
      `<w:p/>${p(bookmark(run("a")))}`,
    ],
    [
      "keeps the formatting of the paragraph that has text",
      p("", '<w:jc w:val="center"/>') + p("a"),
      "|a",
      deleteBackward,
      p("a"),
    ],
    [
      "keeps paragraph ids unique",
      `<w:p w14:paraId="0000000A">${run("ab")}</w:p>`,
      "a|b",
      insertParagraphMark,
      `<w:p w14:paraId="0000000A">${run("a")}</w:p>${p("b")}`,
    ],
    ["saves empty paragraphs after a table", table(["a"]), "¶|¶", insertParagraphMark, "<w:p/><w:p/>"],
  ])("%s", async (_, body, selection, command, expected) => {
    const editor = (await openEditor(body)).select(selection);
    editor.run(command);
    expect(editor.savedBody.replace(/<w:tbl>.*<\/w:tbl>/, "")).toBe(expected);
  });

  it.each([
    ["when it is deleted with part of the table", p("ab"), "[ab¶s]", deleteBackward, "|¶¶t¶"],
    ["when it is empty", p(), "|¶s", deleteForward, "|¶s¶t¶"],
  ])("keeps the only paragraph before or after a table %s", async (_, paragraph, selection, command, expected) => {
    const editor = await openEditor(paragraph + table(["s", "t"]) + p());
    editor.document.sections[0]!.lastChild!.removeSelf();
    editor.select(selection).run(command);
    expect(editor.text).toBe(expected);
  });

  it.each([
    ["defined by a style", '<w:rStyle w:val="a3"/><w:b/>', "", "<w:b/>"],
    ["defined by direct formatting", '<w:b/><w:color w:val="808080"/>', "", "<w:b/>"],
    [
      "with the formatting defined for answers",
      '<w:i/><w:color w:val="808080"/>',
      '<w:color w:val="0000FF"/>',
      '<w:color w:val="0000FF"/>',
    ],
  ])("replaces placeholder text without its grey colour: %s", async (_, formatting, answers, expected) => {
    const styles = `<w:styles><w:style w:type="character" w:styleId="a3"><w:name w:val="Placeholder Text"/><w:rPr><w:color
      w:val="808080"/></w:rPr></w:style></w:styles>`;
    const asking = placeholderControl(run("name", formatting)).replace(
      "<w:sdtPr>",
      `$&${answers && `<w:rPr>${answers}</w:rPr>`}`,
    );
    const editor = (await openEditor(p(asking), { styles })).select("[name]");
    editor.run(type("Anna"));
    expect(editor.savedBody).toContain(run("Anna", expected));
  });

  const retype = (text: string) => [typeText(text.slice(0, 1)), typeText(text.slice(1))];

  const insideParagraph = (hold: typeof control) => (word: string) => p(run("x ") + hold(run(word)) + run(" y"));
  const aroundParagraph = (hold: typeof control) => (word: string) => p("x") + hold(p(word)) + p("y");
  const aroundCell = (hold: typeof control) => (word: string) =>
    table(["x", "y"]).replace(/<w:tc>(?=<w:p><w:r><w:t>y).*?<\/w:tc>/, hold(`<w:tc>${p(word)}</w:tc>`)) + p();

  it.each([
    ["typing inside", insideParagraph, "[Na|me]", retype],
    ["typing directly after it", insideParagraph, "[Name]|", retype],
    ["pasting inside", insideParagraph, "[Na|me]", pasteText],
    ["typing in a control around a paragraph", aroundParagraph, "|[Name]", retype],
    ["typing in a control around a cell", aroundCell, "[Na|me]", retype],
    ["typing over the selected first part", insideParagraph, "|[Na|me]", retype],
    ["typing over a selected word in a control around a cell", aroundCell, "[|Name|]", retype],
  ])("%s replaces placeholder text", async (_, position, pattern, act) => {
    const editor = await openEditor(position(placeholderControl)("[Name]"));
    const start = editor.plainText.indexOf("[Name]");
    const from = pattern.indexOf("|");
    const to = Math.max(from, pattern.replace("|", "").indexOf("|"));
    editor.selectAt(start + from, start + to).run(() => act("Anna"));
    expect(editor.savedBody).toBe((await openEditor(position(control)("Anna"))).savedBody);
  });

  const clickFirstLetter = (editor: TestEditor) => {
    const { from } = editor.select("[Name]") && editorSelection.first;
    const originalEvent = { button: 0, detail: 1, shiftKey: false };
    textSelectionTool.press!({ textCursor: toCaretPosition(from), modelNode: from.node, originalEvent } as HitTarget);
  };

  it("puts text typed after a click on the first letter of placeholder text into its content control", async () => {
    const editor = await openEditor(insideParagraph(placeholderControl)("Name"));
    clickFirstLetter(editor);
    retype("Anna");
    expect(editor.plainText).toBe("x Anna y¶");
  });

  it.each<[string, (editor: TestEditor) => unknown, () => unknown]>([
    ["Enter is pressed after it", (editor) => editor.select("Name|"), insertParagraphMark],
    ["a line break is inserted after it", (editor) => editor.select("Name|"), () => typeText("\v")],
    ["Enter is pressed before it", clickFirstLetter, insertParagraphMark],
  ])("keeps placeholder text if %s", async (_, position, act) => {
    const editor = await openEditor(insideParagraph(placeholderControl)("Name"));
    position(editor);
    editor.run(act);
    expect(editor.savedBody.match(/<w:sdt>|<w:showingPlcHdr\/>|Name/g)).toEqual([
      "<w:sdt>",
      "<w:showingPlcHdr/>",
      "Name",
    ]);
  });

  const deleteLetters = () => {
    editorSelection.setCaret(editorSelection.first.to);
    for (const _ of "old") deleteBackward();
  };
  const holders = { control, formField, commented, bookmark };

  it.each<[string, (text: string) => unknown, Partial<typeof holders>, typeof link?]>([
    ["typing", retype, holders, link],
    ["deleting and then typing", (text) => [deleteBackward(), retype(text)], holders],
    ["deleting each letter and then typing", (text) => [deleteLetters(), retype(text)], holders],
    [
      "cutting and then pasting",
      (text) => [cutRanges(editorSelection.ranges), pasteText(text)],
      { control, formField },
    ],
    ["pasting", pasteText, holders, link],
  ])("%s keeps new words in the same elements as the old ones", async (_, act, inThese, inLink) => {
    const around = Object.values(inThese).map((holder) => (text: string) => holder(run(text)));
    for (const hold of [...around, ...(inLink ? [inLink] : [])]) {
      for (const context of ["_", "_ b", "a _"]) {
        const body = (word: string) => p(run("x") + hold(context.replace("_", word)) + run("y"));
        const editor = (await openEditor(body("old"), { comments })).select("[old]");
        act("new");
        const { savedBody } = editor;
        expect(savedBody).toBe((await openEditor(body("new"), { comments })).savedBody);
      }
    }
  });

  it.each([control, formField])(
    "keeps new text in the content control or form field of a selected cell",
    async (holder) => {
      const body = (...words: string[]) => table(words.map((word) => p(holder(word && run(word))))) + p();
      const editor = (await openEditor(body("old", "other"))).select("|old");
      selectTable(cellOf(editorSelection.first.from.node)!.table!);
      typeText("new");
      expect(editor.savedBody).toBe(
        (await openEditor(body("new", ""))).savedBody.replace("<w:sdtContent/>", "<w:sdtContent><w:r/></w:sdtContent>"),
      );
    },
  );

  it("changes neither selected cells nor a selected picture on Enter", async () => {
    const editor = (await openEditor(table(["a", "b"]) + p())).select("|a");
    selectTable(cellOf(editorSelection.first.from.node)!.table!);
    editor.run(handleEnterKey);
    editor.select("a|");
    selectPicture(insertPictureFromAsset({ asset: sampleImage, width: 60, height: 40 })!);
    const { savedBody } = editor;
    editor.run(handleEnterKey);
    expect([editor.savedBody === savedBody, editor.text.replace(/[[\]|]/g, "")]).toEqual([true, "a◻¶b¶¶"]);
  });

  it("leaves an empty run in an emptied content control, which other applications need", async () => {
    const editor = (await openEditor(p(run("x") + control(run("ab"))))).select("[ab]");
    editor.run(deleteBackward);
    expect(editor.savedBody).toBe(p(run("x") + control("<w:r/>")));
  });

  it.each([control, formField])("types into an empty content control or form field", async (holder) => {
    const editor = (await openEditor(p(run("x") + holder("") + run("y")))).select("x|y");
    for (const letter of "new") typeText(letter);
    expect(editor.savedBody).toBe((await openEditor(p(run("x") + holder(run("new")) + run("y")))).savedBody);
  });

  it("divides a content control when its paragraph is split, and joins it when the paragraphs are joined", async () => {
    const whole = p(run("x") + control(run("ab")) + run("y"));
    const editor = (await openEditor(whole)).select("a|b");
    editor.run(() => typeText("\n"));
    expect(editor.savedBody).toBe(p(run("x") + control(run("a"))) + p(control(run("b")) + run("y")));
    const reopened = new TestEditor(editor.save()).select("|b");
    reopened.run(deleteBackward);
    expect(reopened.savedBody).toBe(whole);
    reopened.select("b|y").run(() => typeText("\n"));
    expect(reopened.savedBody).toBe(p(run("x") + control(run("ab"))) + p("y"));
  });

  it("deletes a form field with its bookmark, which can begin in the field's code", async () => {
    const form = formField(run("b"));
    const start = /<w:bookmarkStart[^>]*>/.exec(form)![0];
    const body = form.replace(start, "").replace("<w:r><w:instrText", `${start}<w:r><w:instrText`);
    const editor = (await openEditor(p(run("xa") + body + run("cy")))).select("[abc]");
    editor.run(deleteBackward);
    expect(editor.savedBody).toBe(p("xy"));
  });

  it("doesn't format text as a link after the link was deleted", async () => {
    const editor = (await openEditor(p(link("old")))).select("[old]");
    deleteBackward();
    typeText("new");
    expect(editor.savedBody).toBe(p("new"));
  });

  it("types over the text of a comment on two paragraphs inside the comment", async () => {
    const [start, end] = commented("|").split("|") as [string, string];
    const editor = await openEditor(p(start + run("ab")) + p(run("c") + end + run("d")), { comments });
    editor.select("[ab¶c]").run(() => typeText("x"));
    expect(editor.savedBody).toMatch(/commentRangeStart.*>x<.*commentRangeEnd.*>d</);
  });

  it("deletes a comment with all of its text, and keeps one whose text is partly deleted", async () => {
    const editor = await openEditor(p(run("a") + commented(run("bc")) + run("d")), { comments });
    editor.select("[ab]").run(deleteForward);
    expect(editor.savedBody).toMatch(/commentRangeStart.*>c<.*commentRangeEnd/);
    typeText("x");
    editor.select("[xcd]").run(deleteForward);
    expect(editor.document.comments.isEmpty).toBe(true);
    commandManager.undo();
    expect(editor.savedPart("comments.xml")).toContain("why");
  });

  it.each(["footnote", "endnote"])(
    "deletes %ss with their references, and saves the others in the order of the text",
    async (kind) => {
      const noted = (id: number, tag = "t") =>
        `<w:r><w:${tag}>${id}</w:${tag}></w:r><w:r><w:${kind}Reference w:id="${id}"/></w:r>`;
      const box = `<w:txbxContent>${p(noted(4))}</w:txbxContent>`;
      const alternatives = `<mc:AlternateContent><mc:Choice Requires="wps"><w:drawing><wps:txbx>${box}</wps:txbx></w:drawing></mc:Choice>
      <mc:Fallback><w:pict><v:textbox>${box}</v:textbox></w:pict></mc:Fallback></mc:AlternateContent>`;
      const note = (id: number | string) => `<w:${kind} w:id="${id}">${p(`${id}`)}</w:${kind}>`;
      const separator = `<w:${kind} w:type="separator" w:id="0">${p("-")}</w:${kind}>`;
      const notes = `<w:${kind}s>${separator}${[6, 2, 3, 4, 5, 1, 7].map(note).join("")}</w:${kind}s>`;
      const body = [
        p(noted(1) + run("a")),
        table([p(noted(2))]),
        p(control(noted(3))),
        p(`<w:r>${alternatives}</w:r>${run("b")}`),
        p(`<w:del w:id="9" w:author="B">${noted(5, "delText")}</w:del>${noted(6)}`),
      ].join("");
      const editor = await openEditor(body, { [`${kind}s`]: notes });
      expect(editor.savedPart(`${kind}s.xml`)).toBe(notes);
      const { savedBody } = editor;

      /**
       * Returns the notes in the order in which they are saved. Checks that each reference has the id of its note, and
       * that the ids ascend.
       */
      const saved = () => {
        const found = [...editor.savedPart(`${kind}s.xml`)!.matchAll(/<w:\w+note w:id="(\d+)".*?<w:t>(\d+)</g)];
        const text = new Map(found.map(([, id, words]) => [id, words]));
        const references = editor.savedBody.matchAll(/>(\d+)<\/w:\w+><\/w:r><w:r><w:\w+Reference w:id="(\d+)"/g);
        for (const [, words, id] of references) expect(text.get(id)).toBe(words);
        expect([...text.keys()]).toEqual([...text.keys()].sort());
        return [...text.values()].join("");
      };
      editor.select("[2◻]").run(deleteForward);
      expect(saved()).toBe("134567");
      editor.select("b|");
      const target = editorSelection.caret!;
      editor.select("[1◻]");
      moveTextRange(target, editorSelection.ranges);
      expect([saved(), saved()]).toEqual(["341567", "341567"]);
      commandManager.undo();
      commandManager.undo();
      expect([editor.savedPart(`${kind}s.xml`), editor.savedBody]).toEqual([notes, savedBody]);
    },
  );

  const inList = '<w:numPr><w:ilvl w:val="0"/><w:numId w:val="2"/></w:numPr>';

  it.each([
    ["a heading", "", "", ""],
    ["a heading in a list", "", inList, inList],
    ["a heading that is numbered by its style", `<w:pPr>${inList}</w:pPr>`, inList, ""],
  ])("gives the paragraph after %s the style defined for it", async (_, ofStyle, own, left) => {
    const styles = `<w:styles><w:style w:type="paragraph" w:default="1" w:styleId="a"><w:name w:val="Normal"/></w:style>
      <w:style w:type="paragraph" w:styleId="h"><w:name w:val="Head"/><w:next w:val="a"/>${ofStyle}</w:style></w:styles>`;
    const editor = await openEditor(p("one", `<w:pStyle w:val="h"/>${own}`), { styles });
    editor.select("one|").run(type("\ntwo"));
    expect(editor.savedBody).toBe(p("one", `<w:pStyle w:val="h"/>${own}`) + p("two", left));
  });

  it("undoes consecutive typing in one step until the caret moves or the kind of edit changes", async () => {
    const editor = (await openEditor(p("."))).select("|.");
    for (const letter of "abc") typeText(letter);
    deleteBackward();
    deleteBackward();
    typeText("d");
    editorSelection.setCaret(editorSelection.caret!);
    typeText("e");
    const texts = [editor.text];
    while (commandManager.canUndo) {
      commandManager.undo();
      texts.push(editor.text);
    }
    expect(texts).toEqual(["ade|.¶", "ad|.¶", "a|.¶", "abc|.¶", "|.¶"]);
    editor.select(".|");
    commandManager.redo();
    expect(editor.text).toBe("abc|.¶");
  });

  it("changes nothing while the document is in view mode", async () => {
    const editor = (await openEditor(p("a"))).select("a|");
    appStore.appMode = "View";
    typeText("b");
    expect(editor.plainText).toBe("a¶");
  });
});

it("an empty paragraph at the end of a section is saved", async () => {
  const editor = await openEditor(p("one", "<w:sectPr/>") + p("two"));
  editor.select("one|").run(() => typeText("\n"));
  expect(new TestEditor(editor.save()).plainText).toBe("one¶¶two¶");
});

it("a new paragraph mark keeps text effects in the order that files require", async () => {
  const effects = '<w:emboss/><w14:numForm w14:val="oldStyle"/>';
  const editor = (await openEditor(p(run("a", effects)))).select("a|");
  editor.run(() => insertParagraphMark());
  expect(editor.savedBody).toContain(p("", `<w:rPr>${effects}</w:rPr>`));
});
