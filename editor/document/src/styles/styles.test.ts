import { tocStyleSet } from "@zorvy/zizove/testing";
import { describe, expect, it } from "vitest";
import { command } from "../editing/command.ts";
import { formatText } from "../formatting/formatText.ts";
import { selectionFontStyleStore } from "../formatting/SelectionFontStyleStore.ts";
import { formatParagraphs } from "../paragraphs/formatParagraphs.ts";
import { paragraphSettingsStore } from "../paragraphs/ParagraphSettingsStore.ts";
import { openEditor, TestEditor } from "../testing/index.ts";
import { link, p, run } from "../testing/xml.ts";
import { insertParagraphMark } from "../typing/insertParagraphMark.ts";
import { typeText } from "../typing/typeText.ts";
import { applyParagraphStyle } from "./applyParagraphStyle.ts";
import { importStyle } from "./importStyle.ts";
import { redefineStyleFromSelection } from "./redefineStyleFromSelection.ts";

const [b, i] = ["<w:b/>", "<w:i/>"];
const title = '<w:pStyle w:val="Title"/>';
const styles = `<w:styles><w:style w:type="paragraph" w:default="1" w:styleId="a"><w:name w:val="Normal"/></w:style>
<w:style w:type="character" w:styleId="Heading2"><w:name w:val="Strong"/></w:style></w:styles>`;

describe("styles", () => {
  it.each([
    ["takes away what all runs say", p(run("a", b) + run("b", b + i)), "Title", p(run("a") + run("b", i), title)],
    ["keeps the one bold word", p(run("a", b) + run("b")), "Title", p(run("a", b) + run("b"), title)],
    ["clears all the second time", p(run("a", b) + run("b"), title), "Title", p("ab", title)],
    ["keeps a link a link", p(link("a")), "Title", p(link("a"), title)],
    ["doesn't name the default style", p("a", title), "a", p("a")],
    ["takes none that is for single words", p("a"), "Heading2", p("a", '<w:pStyle w:val="Heading2_1"/>')],
  ])("%s", async (_, body, styleId, expected) => {
    const editor = await openEditor(body, { styles });
    editor.run(() => applyParagraphStyle(styleId));
    expect(editor.savedBody).toBe(expected);
  });

  it("makes all paragraphs of a style look like the selected one", async () => {
    const model = p(run("a", `${i}<w:color w:val="FF0000"/>`), `${title}<w:ind w:left="300"/><w:jc w:val="center"/>`);
    const editor = (await openEditor(model + p("b", title), { styles })).select("a|");
    editor.run(() => redefineStyleFromSelection("Title"));
    new TestEditor(editor.save()).select("b|");
    expect(selectionFontStyleStore.values).toMatchObject({ italic: true, color: "#FF0000", fontSize: 26 });
    expect(paragraphSettingsStore.values).toMatchObject({ textAlign: "center", indentStart: 20 });
  });

  it("reaches all that was written behind the selected paragraph, each time", async () => {
    const editor = (await openEditor(p("a"), { styles })).select("[a]");
    const update = (textAlign: "center" | "end", size: number) => {
      editor.select("[a]");
      formatParagraphs({ textAlign, indentStart: size });
      formatText({ fontSize: size, bold: true });
      editor.run(() => redefineStyleFromSelection("a"));
    };
    const write = (place: string, text: string) => {
      editor.select(place);
      insertParagraphMark();
      typeText(text);
    };
    formatParagraphs({ textAlign: "center", indentStart: 20 });
    formatText({ fontSize: 20, bold: true });
    write("a|", "b");
    update("center", 20);
    write("b|", "c");
    update("end", 30);
    for (const place of ["|a", "|b", "|c"]) {
      editor.select(place);
      expect(selectionFontStyleStore.values).toMatchObject({ fontSize: 30, bold: true });
      expect(paragraphSettingsStore.values).toMatchObject({ textAlign: "end", indentStart: 30 });
    }
    expect(editor.savedBody).toBe(p("a") + p("b") + p("c"));
  });

  it("takes the look of a numbered paragraph for the default style, but numbers no other with it", async () => {
    const numbering = `<w:numbering><w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:numFmt w:val="decimal"/>
<w:lvlText w:val="%1."/><w:pPr><w:ind w:left="720" w:hanging="360"/></w:pPr></w:lvl></w:abstractNum>
<w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num></w:numbering>`;
    const item = p("a", '<w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr><w:jc w:val="center"/>');
    const editor = (await openEditor(item + p("b", title), { styles, numbering })).select("a|");
    editor.run(() => redefineStyleFromSelection("a"));
    const [titled] = editor.document.paragraphs!.withStyle("Title");
    expect(titled?.styles.numberingId).toBeUndefined();
    editor.select("b|");
    expect(paragraphSettingsStore.values).toMatchObject({ textAlign: "center", indentStart: 0 });
  });

  it("imports a style by its name, after its base, and onto the document's own", async () => {
    const editor = await openEditor(p(), { styles });
    editor.document.styles.removeClass("Heading1");
    editor.run(command({ actionName: "import" }, () => importStyle("paragraph", "toc heading", tocStyleSet("zorvy"))));
    const heading = editor.document.styles.getById("TOCHeading");
    expect([heading?.basedOn, heading?.basedOnStyle?.basedOn, heading?.next]).toEqual(["Heading1", "a", "a"]);
  });
});
