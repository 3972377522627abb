/*
 * Runs paragraph commands in an editor opened from WordprocessingML and checks the outcome from
 * two sides: the saved XML or text, and the values that `paragraphSettingsStore` displays. The XML
 * states lengths in twips while settings are in pixels, at 15 twips to the pixel. In selections
 * and expected texts, "|" is the caret, brackets enclose a range and "¶" ends a paragraph.
 */
import { describe, expect, it } from "vitest";
import { openEditor } from "../testing/index.ts";
import { p } from "../testing/xml.ts";
import { changeIndent } from "./changeIndent.ts";
import { formatParagraphs } from "./formatParagraphs.ts";
import { handleTabKey } from "./handleTabKey.ts";
import type { ParagraphSettings } from "./ParagraphSettings.ts";
import { paragraphSettingsStore } from "./ParagraphSettingsStore.ts";

const styled = '<w:pStyle w:val="Styled"/>';
/**
 * Each property here is one that a case has to override or match: a tab stop at 1500 twips (100
 * pixels), automatic spacing before, and centred text.
 */
const styles = `<w:styles><w:style w:type="paragraph" w:styleId="Styled"><w:name w:val="Styled"/><w:pPr><w:tabs><w:tab w:val="left" w:pos="1500"/></w:tabs><w:spacing w:beforeAutospacing="1"/><w:jc w:val="center"/></w:pPr></w:style></w:styles>`;

describe("formatting paragraphs", () => {
  // A row gives the name, the paragraph properties before, the change and the properties expected
  // in the saved file. For the line spacing, 1.15 lines of 240 twips make 276.
  it.each<[string, string, Partial<ParagraphSettings>, string]>([
    ["aligns", "", { textAlign: "end" }, '<w:jc w:val="right"/>'],
    ["stores no value that the style has already", `${styled}<w:jc w:val="both"/>`, { textAlign: "center" }, styled],
    [
      "overrides automatic spacing",
      styled,
      { spacingBefore: 8 },
      `${styled}<w:spacing w:before="120" w:beforeAutospacing="0"/>`,
    ],
    [
      "removes an indent that is defined in characters",
      '<w:ind w:leftChars="200" w:right="90"/>',
      { indentStart: 20 },
      '<w:ind w:left="300" w:right="90"/>',
    ],
    [
      "sets the line spacing",
      '<w:spacing w:line="300" w:lineRule="exact"/>',
      { lineSpacing: { rule: "auto", value: 1.15 } },
      '<w:spacing w:line="276" w:lineRule="auto"/>',
    ],
    [
      "moves a tab stop of the style",
      styled,
      { tabStops: [{ val: "left", pos: 120 }] },
      `${styled}<w:tabs><w:tab w:val="clear" w:pos="1500"/><w:tab w:val="left" w:pos="1800"/></w:tabs>`,
    ],
  ])("%s", async (_, pPr, change, expected) => {
    const editor = await openEditor(p("a", pPr), { styles });
    editor.run(() => formatParagraphs(change));
    expect(editor.savedBody).toBe(p("a", expected));
    // Arrays must match in full here, so the tab stop cleared from the style may not appear among
    // the displayed ones.
    expect(paragraphSettingsStore.values).toMatchObject(change);
  });

  it("omits values that differ between the selected paragraphs", async () => {
    // The first paragraph is centred by its style and the second isn't, while neither has an
    // indent, so only the alignment differs.
    (await openEditor(p("a", styled) + p("b"), { styles })).select("[a¶b]");
    expect(paragraphSettingsStore.values).toMatchObject({ indentStart: 0 });
    expect(paragraphSettingsStore.values).not.toHaveProperty("textAlign");
  });
});

describe("indenting", () => {
  // These are functions because the keys act on the selection, which exists only after the editor
  // of a case has been opened.
  const [tab, shiftTab] = [() => handleTabKey(1), () => handleTabKey(-1)];
  const [increase, decrease] = [() => changeIndent(1), () => changeIndent(-1)];

  // Expected values are in pixels, and one step is 48. With a left indent of 720 twips (48 pixels)
  // and a hanging one of 24, unindenting would reach 0 but stops at 24, where the first line
  // touches the edge. A start of 12000 twips (800 pixels) is already past the right limit, so it
  // stays as it is.
  it.each<[string, string, string, () => unknown, [start: number, firstLine: number]]>([
    ["Tab indents the first line first", "", "|ab", tab, [0, 48]],
    ["Tab then moves the other lines", 'w:firstLine="720"', "|ab", tab, [48, 0]],
    ["Tab indents all lines of several paragraphs", "", "a[b¶c]", tab, [48, 0]],
    ["Shift+Tab removes the first-line indent", 'w:firstLine="720"', "|ab", shiftTab, [0, 0]],
    ["Shift+Tab ends a hanging indent", 'w:left="1440" w:hanging="360"', "|ab", shiftTab, [48, 0]],
    ["Shift+Tab shrinks a plain indent, down to 0", 'w:left="300"', "|ab", shiftTab, [0, 0]],
    ["the button doesn't change the first-line indent", 'w:firstLine="720"', "|ab", increase, [48, 48]],
    ["unindenting stops at the left edge of the column", 'w:left="720" w:hanging="360"', "a|b", decrease, [24, -24]],
    ["indenting stops at the right edge of the column", 'w:left="12000"', "a|b", increase, [800, 0]],
  ])("%s", async (_, ind, selection, command, [indentStart, firstLineHanging]) => {
    const editor = (await openEditor(p("ab", ind && `<w:ind ${ind}/>`) + p("c"))).select(selection);
    editor.run(command);
    // The store reads the selected paragraphs, so the caret returns to the first one, even where
    // the case selected into the second.
    editor.select("|ab");
    expect(paragraphSettingsStore.values).toMatchObject({ indentStart, firstLineHanging });
  });

  // An empty paragraph has its caret at the start and at the end at once, and the latter makes Tab
  // type instead of indent.
  it.each<[string, string, string, () => unknown, string]>([
    ["Tab types a tab within text", p("abc"), "a[b]c", tab, "a\t|c¶"],
    ["Tab types a tab in an empty paragraph", p(), "|¶", tab, "\t|¶"],
  ])("%s", async (_, body, selection, command, expected) => {
    const editor = (await openEditor(body)).select(selection);
    editor.run(command);
    expect(editor.text).toBe(expected);
  });
});
