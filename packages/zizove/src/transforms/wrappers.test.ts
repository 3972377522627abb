import { describe, expect, it } from "vitest";
import type { ModelTreeNode } from "../common/ModelTreeNode.ts";
import type { DocumentNode } from "../model/document/DocumentNode.ts";
import { TextNode } from "../model/inline/TextNode.ts";
import { ParagraphNode } from "../model/paragraphs/ParagraphNode.ts";
import { openAndSave } from "../testing/openAndSave.ts";
import { run } from "../testing/textXml.ts";

const p = (content: string) => `<w:p>${content}</w:p>`;
const control = (content: string, properties = "") =>
  `<w:sdt><w:sdtPr>${properties}<w:text/></w:sdtPr><w:sdtContent>${content}</w:sdtContent></w:sdt>`;
const empty = "<w:sdt><w:sdtContent/></w:sdt>";
const [a, b, c] = [run("a"), run("b"), run("c")];

function textsOf(node: ModelTreeNode): TextNode[] {
  return node instanceof TextNode ? [node] : [...node.stableChildren].flatMap(textsOf);
}

describe("text in wrappers is text of the model, and goes back into them", () => {
  it.each([
    ["controls in a line, one within the other", p(control(a + control(b, `<w:id w:val="7"/>`)) + control(c))],
    ["an empty control", p(a + control("<w:r/>") + b) + empty + p(c)],
    ["controls around paragraphs, two of them alike", control(p(a)) + control(p(b) + control(p(c)))],
    [
      "a control that ends a cell",
      `<w:tbl><w:tblPr/><w:tblGrid/><w:tr><w:tc>${control(p(a + b))}</w:tc></w:tr></w:tbl>${p(c)}`,
    ],
    ["a control over two sections", control(p(`<w:pPr><w:sectPr/></w:pPr>${a}`) + p(b + c))],
    [
      "custom elements",
      `<w:customXml w:element="x">${p(`<w:customXml w:element="y">${a}</w:customXml>${b + c}`)}</w:customXml>`,
    ],
    [
      "a smart tag in a link",
      p(`<w:hyperlink w:anchor="x"><w:smartTag w:element="x">${a + b}</w:smartTag></w:hyperlink>${c}`),
    ],
    ["a link in a control", p(control(`${a}<w:hyperlink w:anchor="x">${b}</w:hyperlink>`) + c)],
    ["an inserted control", p(`<w:ins w:id="0" w:author="A">${a + control(b)}</w:ins>${c}`)],
    ["directions", p(`<w:dir w:val="rtl">${a}<w:bdo w:val="ltr">${b}</w:bdo></w:dir>${c}`)],
    ["a reading aid", p(`${a}<w:r><w:ruby><w:rt>${run("x")}</w:rt><w:rubyBase>${b}</w:rubyBase></w:ruby></w:r>${c}`)],
    [
      "a character that newer programs write as a symbol",
      p(
        `${a + b}<w:r><mc:AlternateContent><mc:Choice Requires="w16se"><w16se:symEx w16se:char="63"/></mc:Choice><mc:Fallback><w:t>c</w:t></mc:Fallback></mc:AlternateContent></w:r>`,
      ),
    ],
    [
      "a tab with its own stop",
      p(`${a + b}<w:r><w:ptab w:alignment="right" w:relativeTo="margin" w:leader="dot"/></w:r>${c}`),
    ],
  ])("%s", async (_, body) => {
    let texts: string[] = [];
    const saved = await openAndSave(body, {
      change: (document) => (texts = textsOf(document).map(({ value }) => value)),
    });
    expect(texts).toEqual(["a", "b", "c"]);
    expect(saved.body).toBe(body);
  });
});

describe("after an edit", () => {
  const bound = `<w:showingPlcHdr/><w:dataBinding w:xpath="/x"/>`;
  const picked = ' w:fullDate="2013-04-16T00:00:00Z"';
  const dated = (content: string, attributes = "") =>
    control(content).replace("<w:text/>", `<w:date${attributes}><w:dateFormat w:val="M/d/yyyy"/></w:date>`);
  const first = (document: DocumentNode) => textsOf(document)[0]!;
  it.each<[string, string, (document: DocumentNode) => void, string]>([
    [
      "new text between the ends of a control is in it",
      p(control(a)),
      (document) => new TextNode().setValue("b").appendToTarget(first(document)),
      p(control(a + b)),
    ],
    [
      "a new paragraph between those of a control is in it",
      control(p(a) + p(b)),
      (document) => new ParagraphNode().appendToTarget(first(document).parent!),
      control(`${p(a)}<w:p/>${p(b)}`),
    ],
    [
      "a control that has lost an end leaves its text",
      p(control(control(a, `<w:id w:val="7"/>`) + b)),
      (document) => first(document).nextSibling!.removeSelf(),
      p(control(a + b)),
    ],
    [
      "only a control with other words stops being a prompt and showing bound data",
      p(control(a, bound) + control(b, bound)),
      (document) => first(document).setValue("c"),
      p(control(c) + control(b, bound)),
    ],
    [
      "only a date that was typed over loses the one that was picked",
      p(dated(a, picked) + dated(b, picked)),
      (document) => first(document).setValue("c"),
      p(dated(c) + dated(b, picked)),
    ],
  ])("%s", async (_, body, change, expected) => {
    expect((await openAndSave(body, { change })).body).toBe(expected);
  });
});
