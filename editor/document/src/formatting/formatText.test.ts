/*
 * Tests how formatting commands change the saved XML, and what the controls display for a
 * selection or a caret. The table of cases covers commands on a selection or in a paragraph. The
 * separate tests follow formatting that is chosen before any text is typed, and the summary of a
 * long selection.
 */
import { describe, expect, it, vi } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { openEditor } from "../testing/index.ts";
import { link, p, run } from "../testing/xml.ts";
import { typeText } from "../typing/typeText.ts";
import { clearFormatting, formatText, toggleFontStyle } from "./formatText.ts";
import { selectionFontStyleStore } from "./SelectionFontStyleStore.ts";

const b = "<w:b/>";
/**
 * Switches between the two given values. A mixed selection becomes bold, and one that is entirely
 * bold loses it.
 */
const toggleBold = () => toggleFontStyle("bold", true, false);
const look = '<w:ind w:left="300"/><w:jc w:val="center"/>';
const strong = '<w:pStyle w:val="Strong"/>';
/**
 * The style is bold and red, so text in it can only become plain through explicit values: `bold:
 * false` differs from the inherited `true` and is written as `w:val="0"`. In a paragraph without
 * the style, `false` equals the inherited value and the property is removed, which lets "a", "b"
 * and "c" join into one run.
 */
const styles = `<w:styles><w:style w:type="paragraph" w:styleId="Strong"><w:name w:val="Strong"/><w:rPr>${b}<w:color w:val="FF0000"/></w:rPr></w:style></w:styles>`;

describe("formatting text", () => {
  // Each row has a name, the body, the selection, the command and the expected body. The font
  // cases rely on `w:rFonts` being replaced as a whole: theme attributes disappear, and only the
  // East Asian font is carried over. The clearing cases differ in reach: a whole paragraph or a
  // caret also resets indents and alignment, a single word doesn't.
  it.each<[string, string, string, () => unknown, string]>([
    ["formats a part of a text", p("abc"), "a[b]c", toggleBold, p(run("a") + run("b", b) + run("c"))],
    ["makes all of a mixed selection bold", p(run("a", b) + run("bc")), "[ab]", toggleBold, p(run("ab", b) + run("c"))],
    ["joins text with the same formatting", p(run("a") + run("b", b) + run("c")), "[b]", toggleBold, p("abc")],
    [
      "formats the paragraph mark with all of the text",
      p("ab"),
      "[ab]",
      toggleBold,
      p(run("ab", b), `<w:rPr>${b}</w:rPr>`),
    ],
    ["formats an empty paragraph at a caret", p(), "|¶", toggleBold, p("", `<w:rPr>${b}</w:rPr>`)],
    [
      "overrides a style",
      p("ab", strong),
      "[a]b",
      () => formatText({ bold: false, color: undefined }),
      p(run("a", '<w:b w:val="0"/><w:color w:val="auto"/>') + run("b"), strong),
    ],
    [
      "removes a theme font when another font is chosen",
      p(run("a", '<w:rFonts w:asciiTheme="minorHAnsi" w:hAnsiTheme="minorHAnsi"/>') + run("b")),
      "[a]b",
      () => formatText({ fontFamily: "Tinos" }),
      p(run("a", '<w:rFonts w:ascii="Tinos" w:hAnsi="Tinos" w:cs="Tinos"/>') + run("b")),
    ],
    [
      "keeps the East Asian font when another font is chosen",
      p(run("a", '<w:rFonts w:eastAsia="SimSun"/>') + run("b")),
      "[a]b",
      () => formatText({ fontFamily: "Tinos" }),
      p(run("a", '<w:rFonts w:ascii="Tinos" w:hAnsi="Tinos" w:eastAsia="SimSun" w:cs="Tinos"/>') + run("b")),
    ],
    [
      "replaces a highlight by shading",
      p(run("a", '<w:highlight w:val="yellow"/>') + run("b")),
      "[a]b",
      () => formatText({ shdColor: "#00FF00" }),
      p(run("a", '<w:shd w:val="clear" w:color="auto" w:fill="00FF00"/>') + run("b")),
    ],
    [
      "clears everything but the language and the formatting of links",
      p(run("a", `<w:rStyle w:val="Loud"/>${b}<w:bCs/><w:lang w:val="kk-KZ"/>`) + link("b")),
      "[ab]",
      clearFormatting,
      p(run("a", '<w:lang w:val="kk-KZ"/>') + link("b")),
    ],
    [
      "clears a completely selected paragraph, except its style",
      p("ab", strong + look),
      "[ab]",
      clearFormatting,
      p("ab", strong),
    ],
    ["clears the paragraph at a caret", p("ab", look), "a|b", clearFormatting, p("ab")],
    [
      "keeps the paragraph formatting if a single word is cleared",
      p(run("a", b) + run("b"), look),
      "[a]b",
      clearFormatting,
      p("ab", look),
    ],
  ])("%s", async (_, body, selection, command, expected) => {
    const editor = (await openEditor(body, { styles })).select(selection);
    // Read before the command, to check below that formatting leaves the text as it was.
    const { text } = editor;
    editor.run(command);
    expect(editor.savedBody).toBe(expected);
    expect(editor.text).toBe(text);
  });

  it("keeps the formatting chosen at a caret for the next typed text, until the caret moves", async () => {
    const editor = (await openEditor(p(run("ab", b)), { styles })).select("a|b");
    formatText({ italic: true, fontFamily: "Tinos" });
    // Adds to the first choice instead of replacing it: italic stays, and only the font changes.
    formatText({ fontFamily: "Times New Roman" });
    expect(selectionFontStyleStore.values).toMatchObject({ bold: true, italic: true, fontFamily: "Times New Roman" });
    // Formatting chosen at a caret is no change to the document until text is typed, so there is
    // nothing to undo.
    expect(commandManager.canUndo).toBe(false);
    typeText("x");
    // The new run has no `w:rFonts`, because the last chosen font equals the inherited one and
    // such values are removed.
    expect(editor.savedBody).toBe(p(run("a", b) + run("x", `${b}<w:i/>`) + run("b", b)));
    // Chosen at the caret but never used for typing, so moving the caret discards it and the bold
    // of "b" is displayed again.
    toggleBold();
    editor.select("b|");
    expect(selectionFontStyleStore.values).toMatchObject({ bold: true, italic: false });
  });

  it("omits values that differ within the selection, also far into a long one", async () => {
    // Only the last of 501 paragraphs has another size, 40 half-points or 20 points, so a summary
    // that stops early would still report 11.
    const editor = await openEditor(p(run("a", b)).repeat(500) + p(run("z", `${b}<w:sz w:val="40"/>`)));
    editor.select("[a¶a]");
    expect(selectionFontStyleStore.values).toMatchObject({ bold: true, fontSize: 11 });
    editor.selectAt(0, editor.plainText.length);
    // The store may finish reading a long selection later, so the test waits until the size is
    // dropped. A differing value must be absent as a key.
    await vi.waitFor(() => expect(selectionFontStyleStore.values).not.toHaveProperty("fontSize"));
    expect(selectionFontStyleStore.values.bold).toBe(true);
  });
});
