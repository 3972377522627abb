/*
 * Opens small documents in a real editor and checks which paragraphs become headings, with what
 * text, and where a click puts the caret.
 */
import { expect, test } from "vitest";
import { openEditor } from "../testing/index.ts";
import { del, ins, p, run } from "../testing/xml.ts";
import { documentOutline } from "./DocumentOutline.ts";
import { extractLvlFromStyleName } from "./OutlineItem.ts";

/**
 * The stored value is one less than the level shown: `level(0)` gives 1, and `level(2)` gives 3.
 */
const level = (value: number) => `<w:outlineLvl w:val="${value}"/>`;

test("the outline lists the headings with visible text, and a click goes to the start of that text", async () => {
  const broken = `<w:r><w:br w:type="page"/><w:t>Two</w:t><w:tab/><w:t>words</w:t></w:r>${run("hidden", "<w:vanish/>")}`;
  const editor = await openEditor(
    p("One", level(0)) +
      p("text") +
      p(" ", level(0)) +
      p("body", level(9)) +
      p(broken, level(2)) +
      p(run("Price ") + del(run("30")) + ins(run("20")), level(0)) +
      p(del(run("Old")), level(0)),
  );
  const { outlineList } = documentOutline;
  // The blank heading and the one with value 9 are left out. Deleted text is shown only in the
  // last heading, which has no other.
  expect(outlineList.map(({ lvl, text }) => `${lvl} ${text}`)).toEqual(["1 One", "3 Two words", "1 Price 20", "1 Old"]);
  outlineList[0]!.onClick();
  expect(editor.text).toContain("|One");
  outlineList[1]!.onClick();
  expect(editor.text).toContain("↵|Two");
});

test("the level of a heading is read from the name of its style", () => {
  expect(["Title", "Заголовок 3", "Quote", undefined].map(extractLvlFromStyleName)).toEqual([
    0,
    3,
    undefined,
    undefined,
  ]);
});
