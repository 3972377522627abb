/*
 * Runs list commands on small documents and compares the resulting labels and indents as one
 * string. The fixtures are XML strings for paragraphs, numbering and styles, and a selection
 * string marks where a command acts: `|` is the caret, brackets enclose a range and `¶` ends a
 * paragraph. Most scenarios check the open document and then a copy reopened from the saved file,
 * so a change that is displayed but not saved also fails. Expected indents are in pixels, whereas
 * the XML states twips, 15 to a pixel.
 */
import { ParagraphIdentity, type ParagraphNode } from "@zorvy/zizove";
import { describe, expect, it } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { insertColumnBreak, insertPageBreak, insertSectionBreak } from "../pageSetup/breaks.ts";
import { changeIndent } from "../paragraphs/changeIndent.ts";
import { handleTabKey } from "../paragraphs/handleTabKey.ts";
import { paragraphsToFormat } from "../positions/selectedNodes.ts";
import { insertTable } from "../tables/structure/insertTable.ts";
import { openEditor, TestEditor } from "../testing/index.ts";
import { p, table } from "../testing/xml.ts";
import { setTracking } from "../tracking/RevisionMode.ts";
import { deleteBackward, deleteForward } from "../typing/handleDeletionKeys.ts";
import { handleEnterKey } from "../typing/handleEnterKey.ts";
import { applyListToSelection, toggleList } from "./applyListToSelection.ts";
import { continueNumbering, restartNumbering } from "./continueNumbering.ts";
import { listDefinitions } from "./listDefinitions.ts";

/**
 * Level 0 starts at 600 twips, or 40 pixels, and level 1 at 1200, or 80. The hanging of 300 twips
 * is 20 pixels. Labels end in `>`, which tells them apart from those of the built-in definitions,
 * such as `1.` or `1)`.
 */
const level = (ilvl: number) =>
  `<w:lvl w:ilvl="${ilvl}"><w:start w:val="1"/><w:numFmt w:val="decimal"/><w:lvlText w:val="%${ilvl + 1}>"/><w:pPr><w:ind w:left="${600 * (ilvl + 1)}" w:hanging="300"/></w:pPr></w:lvl>`;
/**
 * The list has just two levels, so level 1 is the last one an item can move to. The style `Item`
 * joins the list without any direct numbering on the paragraph.
 */
const parts = {
  numbering: `<w:numbering><w:abstractNum w:abstractNumId="0">${level(0)}${level(1)}</w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num></w:numbering>`,
  styles: `<w:styles><w:style w:type="paragraph" w:styleId="Item"><w:name w:val="Item"/><w:pPr><w:numPr><w:numId w:val="1"/></w:numPr></w:pPr></w:style></w:styles>`,
};
/**
 * `inList` below replaces the text of the `numId` element, so its spelling here must stay the
 * same.
 */
const item = (text: string, ilvl = 0, more = "") =>
  p(text, `<w:numPr><w:ilvl w:val="${ilvl}"/><w:numId w:val="1"/></w:numPr>${more}`);
const list = item("a") + item("b", 1) + item("c");
/**
 * 900 twips are 60 pixels, 20 more than the list gives at level 0, so a kept direct indent is
 * recognizable in the results.
 */
const indented = '<w:ind w:left="900"/>';

/** Returns the label and the left indent of each paragraph. */
function itemsOf({ document }: TestEditor): string {
  // Covers direct children of the first section. Paragraphs in tables are left out, as is
  // everything after a section break, which is why that case expects two items instead of three.
  const paragraphs = [...document.sections[0]!.children].filter(ParagraphIdentity.is);
  return paragraphs.map(({ numberingNode, ind }) => `${numberingNode?.value ?? ""}${ind.start}`).join(" ");
}

/** Returns the label of each paragraph outside tables. */
function labelsOf({ document }: TestEditor): string {
  // An unlabeled paragraph adds an empty string, so two spaces in a row in an expected value stand
  // for one such paragraph between two items.
  const paragraphs = [...document.sections[0]!.children].filter(ParagraphIdentity.is);
  return paragraphs.map(({ numberingNode }) => numberingNode?.value ?? "").join(" ");
}

describe("lists", () => {
  // Wrapped in functions because the command must run after the editor is open and the selection
  // is set.
  const [bullets, numbers] = [() => toggleList("bullet"), () => toggleList("numbered")];
  const legal = () => applyListToSelection(listDefinitions.numbered[1]!);
  const [tab, shiftTab] = [() => handleTabKey(1), () => handleTabKey(-1)];

  // Each row holds a name, the body, the selection, the command and the expected labels with
  // indents. Tab on the first item adds 48 pixels: 40 becomes 88, and the direct indent of 60
  // becomes 108. Shift+Tab takes off only 20, as the labels then touch the margin. Tab on a later
  // item with a direct indent of 60 gives 100: the 80 of level 1 plus the 20 by which it was
  // indented before.
  it.each<[string, string, string, () => unknown, string]>([
    ["makes a list with its own indents", p("a", indented) + p("b"), "[a¶b]", numbers, "1.48 2.48"],
    ["continues the list directly above", list + p("d"), "d|", numbers, "1>40 1>80 2>40 3>40"],
    ["restarts after other text", item("a") + p("b") + p("c"), "c|", numbers, "1>40 0 1.48"],
    ["changes a touched list as a whole", list, "b|", bullets, "•48 ◦96 •48"],
    ["changes the labels of a list", list, "c|", legal, "1.48 1.1.96 2.48"],
    ["removes items from a list", list, "[b¶c]", numbers, "1>40 0 0"],
    ["removes an item whose style belongs to the list", p("a", '<w:pStyle w:val="Item"/>'), "a|", numbers, "0"],
    ["Tab at the first item indents the whole list", list + item("d", 0, indented), "|a", tab, "1>88 1>128 2>88 3>108"],
    ["Shift+Tab at the first item unindents the whole list up to the margin", list, "|a", shiftTab, "1>20 1>60 2>20"],
    ["Tab at another item moves it one level down", item("a") + item("b", 0, indented), "|b", tab, "1>40 1>100"],
    ["Tab doesn't move an item beyond the last level", list, "[b¶c]", tab, "1>40 1>80 2>80"],
    ["Shift+Tab moves an item one level up", list, "|b", shiftTab, "1>40 2>40 3>40"],
    [
      "Shift+Tab at the top level reduces a direct indent",
      item("a") + item("b", 0, indented),
      "|b",
      shiftTab,
      "1>40 2>40",
    ],
    ["indenting within the text only affects the paragraph", list, "c|", () => changeIndent(1), "1>40 1>80 2>88"],
    ["Enter begins the next item", item("a"), "a|", handleEnterKey, "1>40 2>40"],
    ["Enter in an empty item moves it one level up", item("a") + item("", 1), "a¶|", handleEnterKey, "1>40 2>40"],
    ["Enter in an empty item at the top level ends the list", item("a") + item(""), "a¶|", handleEnterKey, "1>40 0"],
    ["Backspace first removes the number", list, "|b", deleteBackward, "1>40 0 2>40"],
    ["a page break before an item gets no number", list, "|c", insertPageBreak, "1>40 1>80 0 2>40"],
    ["a column break before an item gets no number", list, "|c", insertColumnBreak, "1>40 1>80 0 2>40"],
    ["a section break before an item gets no number", list, "|c", () => insertSectionBreak("nextPage"), "1>40 1>80"],
    ["a break within an item doesn't move its number", list, "b|", insertPageBreak, "1>40 1>80 2>80 2>40"],
  ])("%s", async (_, body, selection, command, expected) => {
    const editor = (await openEditor(body, parts)).select(selection);
    editor.run(command);
    expect(itemsOf(editor)).toBe(expected);
    // Reopening the saved file shows whether the new indents and list memberships survive the
    // export.
    expect(itemsOf(new TestEditor(editor.save()))).toBe(expected);
  });

  // Here each level is a separate list with one level, joined through a paragraph style. Moving an
  // item therefore has to change its style and list instead of its level number.
  describe("with a style for each level", () => {
    const numbers = [1, 2, 3];
    // `replace` changes the first match, which is the left indent: the lists start at 40, 80 and
    // 120 pixels. The `pStyle` element links the level back to its style and has to come before
    // `lvlText` in the format's element order.
    const lists = numbers.map(
      (id) =>
        `<w:abstractNum w:abstractNumId="${id}">${level(0)
          .replace("600", `${600 * id}`)
          .replace("<w:lvlText", `<w:pStyle w:val="L${id}"/><w:lvlText`)}</w:abstractNum>`,
    );
    const nums = numbers.map((id) => `<w:num w:numId="${id}"><w:abstractNumId w:val="${id}"/></w:num>`);
    // The names become "List Number", "List Number 2" and "List Number 3", while the ids are `L1`
    // to `L3`.
    const styles = numbers.map(
      (id) =>
        `<w:style w:type="paragraph" w:styleId="L${id}"><w:name w:val="List Number${id > 1 ? ` ${id}` : ""}"/><w:pPr><w:numPr><w:numId w:val="${id}"/></w:numPr></w:pPr></w:style>`,
    );
    const levels = {
      numbering: `<w:numbering>${lists.join("")}${nums.join("")}</w:numbering>`,
      styles: `<w:styles>${styles.join("")}</w:styles>`,
    };
    const at = (id: number, text: string, more = "") => p(text, `<w:pStyle w:val="L${id}"/>${more}`);
    // Before any command this reads `1>40 1>80 1>120 2>60 2>40 3>120`. The three lists count
    // independently, so moving an item also renumbers the later items of the list it leaves and of
    // the one it joins.
    const body = at(1, "a") + at(2, "b") + at(3, "c") + at(3, "d", indented) + at(1, "e") + at(3, "");

    // In the row with `[b¶c]`, the second paragraph is already in the last list and stays there,
    // while the first one joins it as `1>120`.
    it.each<[string, string, () => unknown, string]>([
      ["Tab moves an item one level down", "|e", tab, "1>40 1>80 1>120 2>60 2>80 3>120"],
      ["Tab doesn't move an item beyond the last level", "[b¶c]", tab, "1>40 1>120 2>120 3>60 2>40 4>120"],
      ["Shift+Tab moves an item one level up", "|d", shiftTab, "1>40 1>80 1>120 2>80 2>40 2>120"],
      ["Shift+Tab also moves the first item of a level", "|c", shiftTab, "1>40 1>80 2>80 1>60 2>40 2>120"],
      ["Enter in an empty item moves it one level up", "e¶|", handleEnterKey, "1>40 1>80 1>120 2>60 2>40 2>80"],
    ])("%s", async (_, selection, command, expected) => {
      const editor = (await openEditor(body, levels)).select(selection);
      editor.run(command);
      expect(itemsOf(editor)).toBe(expected);
      expect(itemsOf(new TestEditor(editor.save()))).toBe(expected);
    });
  });

  it("undoes deleting a selection, single characters and a label in separate steps", async () => {
    const editor = (await openEditor(item("ab cd"), parts)).select("ab[ cd]");
    // The first key deletes the selected " cd", the next two delete "b" and "a", and the last one
    // removes the label of the empty item.
    for (const key of [deleteForward, deleteBackward, deleteBackward, deleteBackward]) key();
    const states: string[] = [];
    // Each state is recorded before its undo, so the first entry shows the end result. Four key
    // presses give three undo steps, because the two single characters are undone together.
    for (let steps = 0; steps < 4; steps++) {
      states.push(labelsOf(editor) + editor.plainText);
      commandManager.undo();
    }
    expect(states).toEqual(["¶", "1>¶", "1>ab¶", "1>ab cd¶"]);
  });

  describe("numbering", () => {
    // Turns the label of level 1 into `%1.%2>`, which shows the heading's number before that of
    // the clause, as in `1.2>`.
    const ofClause = level(1).replace("%2", "%1.%2");
    const inList = (numId: number, text: string, ilvl = 0, more = "") =>
      item(text, ilvl, more).replace('numId w:val="1"', `numId w:val="${numId}"`);
    // Lists 2 and 3 look exactly like list 1 but have definitions of their own, so continuing one
    // from another needs a real change. List 4 has the clause labels.
    const definitions = [2, 3, 4].map(
      (id) => `<w:abstractNum w:abstractNumId="${id}">${level(0)}${id === 4 ? ofClause : level(1)}</w:abstractNum>`,
    );
    const lists = [2, 3, 4].map((id) => `<w:num w:numId="${id}"><w:abstractNumId w:val="${id}"/></w:num>`);
    // Definitions must precede the lists in the numbering part, hence the two insertion points.
    // The space after `<w:num` keeps the search from matching `<w:numbering>` or `<w:numFmt`.
    const numbering = parts.numbering
      .replace("<w:num ", `${definitions.join("")}<w:num `)
      .replace("</w:numbering>", `${lists.join("")}</w:numbering>`);
    // Looks up the paragraph when the command runs, so it is the one selected by that step.
    const onItem = (act: (item: ParagraphNode) => unknown) => () => act(paragraphsToFormat()[0]!);
    const parentheses = () => applyListToSelection(listDefinitions.numbered[2]!);
    const looks = { numbers, bullets, legal, parentheses };
    const keys = { pageBreak: insertPageBreak, backspace: deleteBackward };
    // The keys of this object are the words used in the steps below. A new command has to be added
    // here before a row can name it.
    const commands = { ...looks, ...keys, continue: onItem(continueNumbering), restart: onItem(restartNumbering) };
    const heading = (text: string) => inList(4, text, 0, '<w:outlineLvl w:val="0"/>');
    // Labeled `1> 1.1> 1.2> 2> 2.1>` at the start. The rows that switch numbering off and on again
    // expect exactly this string back.
    const clauses = heading("a") + inList(4, "b", 1) + inList(4, "c", 1) + heading("d") + inList(4, "e", 1);

    // The third value lists steps separated by a comma and a space, each a command name and a
    // place. In "legal a, numbers c", the untouched paragraph between the two stays unlabeled, so
    // `1.  2.` has two spaces.
    it.each([
      ["continues after a table, whatever the labels are", list + table(["x"]) + p("d"), "numbers d", "1> 1> 2> 3>"],
      ["continues after text if the labels are the same", p("a") + p("b") + p("c"), "legal a, numbers c", "1.  2."],
      [
        "restarts below a heading",
        `${p("a")}${p("b", '<w:outlineLvl w:val="0"/>')}${p("c")}`,
        "numbers a, numbers c",
        "1.  1.",
      ],
      ["restarts far below the previous list", p("a") + p("x").repeat(4) + p("c"), "numbers a, numbers c", "1.     1."],
      ["continues by command", list + p("x") + inList(2, "d") + inList(2, "e"), "continue d", "1> 1> 2>  3> 4>"],
      [
        "continues other headings by command, and skips a normal list",
        heading("a") + heading("b") + inList(2, "x") + inList(3, "d", 0, '<w:outlineLvl w:val="0"/>'),
        "continue d",
        "1> 2> 1> 3>",
      ],
      ["skips the items in a table", item("a") + table([inList(2, "x")]) + inList(3, "b"), "continue b", "1> 2>"],
      ["restarts by command", list + item("d") + item("e", 1) + item("f"), "restart d", "1> 1> 2> 1> 1> 2>"],
      [
        "restarts a lower level by command",
        list + item("d", 1) + item("e", 1) + item("f"),
        "restart e",
        "1> 1> 2> 1> 1> 3>",
      ],
      ["is unchanged after a page break before an item was deleted", list, "pageBreak |c, backspace |c", "1> 1> 2>"],
      ["continues again by command after a restart", list + item("d"), "restart c, continue c", "1> 1> 2> 3>"],
      ["changes with the other clauses and headings", clauses, "parentheses e", "1) a) b) 2) a)"],
      ["is restored for clauses at their former level", clauses, "numbers c, numbers c", "1> 1.1> 1.2> 2> 2.1>"],
      ["is restored for clauses if only a heading is near", clauses, "numbers e, numbers e", "1> 1.1> 1.2> 2> 2.1>"],
    ])("%s", async (_, body, steps, expected) => {
      // Runs each scenario without and with tracked changes. The displayed labels must be the
      // same, although the edits may be recorded differently.
      for (const isTracked of [false, true]) {
        const editor = await openEditor(body, { numbering });
        setTracking(isTracked);
        for (const [name, at] of steps.split(", ").map((step) => step.split(" "))) {
          // A bare letter puts the caret after it, whereas `|c` puts it before. Page breaks and
          // Backspace depend on the caret being at the start of the item.
          editor.select(at!.startsWith("|") ? at! : `${at}|`).run(commands[name as keyof typeof commands]);
        }
        expect(labelsOf(editor)).toBe(expected);
        expect(labelsOf(new TestEditor(editor.save()))).toBe(expected);
      }
    });
  });

  it("doesn't treat a paragraph in a list without labels as an item", async () => {
    // Removing the templates leaves both levels with an empty label text, so `listModeOf` returns
    // `undefined` for their paragraphs although they still belong to a list.
    const editor = await openEditor(list, { numbering: parts.numbering.replaceAll(/%\d>/g, "") });
    editor.select("b|").run(bullets);
    // Just the selected paragraph becomes a bullet, at 48 pixels instead of 80. Its neighbors keep
    // the 40 pixels of their list, as they weren't treated as parts of the same visible list.
    expect(itemsOf(editor)).toBe("40 •48 40");
    // With no label to remove first, Backspace joins the paragraph to the previous one at once.
    editor.select("|c").run(deleteBackward);
    expect(editor.text).toBe("a¶b|c¶");
  });

  it("saves the first list of a document", async () => {
    // The body is opened without a numbering or styles part, so the list has to bring along all
    // that the saved file needs.
    const editor = await openEditor(p("a"));
    editor.run(bullets);
    expect(itemsOf(new TestEditor(editor.save()))).toBe("•48");
  });
});

// The paragraphs around the new table are compared, not those in its cells. In `1>  2>` one
// paragraph without a number lies between the items, and in ` 1>` it precedes the item, so the
// count never skips a number.
it.each([
  ["between two items", item("a") + item("b"), "a|", "1> 2>"],
  ["between an item and a table", item("a") + table(["x"]) + item("b"), "a|", "1>  2>"],
  ["within an item", item("ab") + item("c"), "a|b", "1>  2>"],
  ["between a table and an item", table(["x"]) + item("a"), "|a", " 1>"],
])("a table that is inserted %s adds no list item", async (_, body, at, expected) => {
  const editor = await openEditor(body, parts);
  editor.select(at).run(() => insertTable(1, 1));
  expect(labelsOf(editor)).toBe(expected);
});
