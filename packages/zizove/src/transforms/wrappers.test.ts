/*
 * Opens small documents, optionally edits them, and compares the saved XML character by character,
 * to check that wrappers such as content controls, links and smart tags survive while the text in
 * them stays editable. The first group saves without a change, the second edits text or structure.
 * The third edits controls that are bound to a custom XML part, and compares that part as well as
 * the body.
 */
import { contentTypes, type PackageSnapshot, relationshipTypes } from "@zorvy/core-contracts";
import type { OOJSON } from "@zorvy/ooxml-transformer";
import { describe, expect, it } from "vitest";
import type { ModelTreeNode } from "../common/ModelTreeNode.ts";
import type { DocumentNode } from "../model/document/DocumentNode.ts";
import { TextNode } from "../model/inline/TextNode.ts";
import { ParagraphNode } from "../model/paragraphs/ParagraphNode.ts";
import { openAndSave } from "../testing/openAndSave.ts";
import { run } from "../testing/textXml.ts";

const p = (content: string) => `<w:p>${content}</w:p>`;
/**
 * The extra properties come before `<w:text/>`, which `dated` later replaces to get another kind
 * of control.
 */
const control = (content: string, properties = "") =>
  `<w:sdt><w:sdtPr>${properties}<w:text/></w:sdtPr><w:sdtContent>${content}</w:sdtContent></w:sdt>`;
/**
 * Has neither properties nor content, so it contributes no text but still has to be saved.
 */
const empty = "<w:sdt><w:sdtContent/></w:sdt>";
const [a, b, c] = [run("a"), run("b"), run("c")];

function textsOf(node: ModelTreeNode): TextNode[] {
  // Goes depth first, so the texts come in document order. Other nodes without children contribute
  // nothing.
  return node instanceof TextNode ? [node] : [...node.stableChildren].flatMap(textsOf);
}

describe("text in wrappers can be edited, and is saved in the same wrappers", () => {
  // Each body holds the editable texts a, b and c in this order, however deeply they are wrapped.
  // In the phonetic guide, the "x" above the base text isn't expected among them, but has to be
  // saved. In the case with a fallback, "c" comes from the fallback.
  it.each([
    ["nested controls in a line", p(control(a + control(b, `<w:id w:val="7"/>`)) + control(c))],
    ["an empty control", p(a + control("<w:r/>") + b) + empty + p(c)],
    ["controls around paragraphs, two of them identical", control(p(a)) + control(p(b) + control(p(c)))],
    [
      "a control at the end of a cell",
      `<w:tbl><w:tblPr/><w:tblGrid/><w:tr><w:tc>${control(p(a + b))}</w:tc></w:tr></w:tbl>${p(c)}`,
    ],
    ["a control around two sections", control(p(`<w:pPr><w:sectPr/></w:pPr>${a}`) + p(b + c))],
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
    ["text directions", p(`<w:dir w:val="rtl">${a}<w:bdo w:val="ltr">${b}</w:bdo></w:dir>${c}`)],
    [
      "a phonetic guide",
      p(`${a}<w:r><w:ruby><w:rt>${run("x")}</w:rt><w:rubyBase>${b}</w:rubyBase></w:ruby></w:r>${c}`),
    ],
    [
      "a character with a fallback for older programs",
      p(
        `${a + b}<w:r><mc:AlternateContent><mc:Choice Requires="w16se"><w16se:symEx w16se:char="63"/></mc:Choice><mc:Fallback><w:t>c</w:t></mc:Fallback></mc:AlternateContent></w:r>`,
      ),
    ],
    [
      "a tab with its own position",
      p(`${a + b}<w:r><w:ptab w:alignment="right" w:relativeTo="margin" w:leader="dot"/></w:r>${c}`),
    ],
  ])("%s", async (_, body) => {
    let texts: string[] = [];
    const saved = await openAndSave(body, {
      // Only collects the texts and changes nothing, so the saved body has to equal the one that
      // was opened.
      change: (document) => (texts = textsOf(document).map(({ value }) => value)),
    });
    expect(texts).toEqual(["a", "b", "c"]);
    expect(saved.body).toBe(body);
  });
});

describe("after an edit, a save", () => {
  const bound = `<w:showingPlcHdr/><w:dataBinding w:xpath="/x"/>`;
  // Starts with a space because it is inserted directly after the tag name.
  const picked = ' w:fullDate="2013-04-16T00:00:00Z"';
  const dated = (content: string, attributes = "") =>
    control(content).replace("<w:text/>", `<w:date${attributes}><w:dateFormat w:val="M/d/yyyy"/></w:date>`);
  // The edits below start from this node. Its next sibling can be the end marker of a control,
  // which is what the case of the lost marker removes: the inner control with id 7 disappears, and
  // its text stays in the outer one.
  const first = (document: DocumentNode) => textsOf(document)[0]!;
  // Each row has a name, the body to open, the edit and the body expected after the save. Where
  // two controls are alike and one is edited, the other shows that its properties are left alone.
  it.each<[string, string, (document: DocumentNode) => void, string]>([
    [
      "writes new text between the markers of a control into the control",
      p(control(a)),
      (document) => new TextNode().setValue("b").appendToTarget(first(document)),
      p(control(a + b)),
    ],
    [
      "writes a new paragraph between those of a control into the control",
      control(p(a) + p(b)),
      (document) => new ParagraphNode().appendToTarget(first(document).parent!),
      control(`${p(a)}<w:p/>${p(b)}`),
    ],
    [
      "keeps the text of a control that has lost a marker",
      p(control(control(a, `<w:id w:val="7"/>`) + b)),
      (document) => first(document).nextSibling!.removeSelf(),
      p(control(a + b)),
    ],
    [
      "drops placeholder state and data binding only from controls whose words have changed",
      p(control(a, bound) + control(b, bound)),
      (document) => first(document).setValue("c"),
      p(control(c) + control(b, bound)),
    ],
    [
      "drops the selected date only from controls whose text has changed",
      p(dated(a, picked) + dated(b, picked)),
      (document) => first(document).setValue("c"),
      p(dated(c) + dated(b, picked)),
    ],
  ])("%s", async (_, body, change, expected) => {
    expect((await openAndSave(body, { change })).body).toBe(expected);
  });
});

describe("editing a control that is bound to data", () => {
  // Has a capital letter here but is written in lower case to the properties part, so the two ids
  // have to match regardless of case.
  const store = "{00000000-0000-0000-0000-00000000000A}";
  const bound = (xpath: string, kind = "<w:text/>", text = "old") => {
    // An empty path gives no binding at all, which is how the expected bodies express that it was
    // removed.
    const binding = xpath && `<w:dataBinding w:xpath="${xpath}" w:storeItemID="${store}"/>`;
    return p(`<w:sdt><w:sdtPr>${binding}${kind}</w:sdtPr><w:sdtContent>${run(text)}</w:sdtContent></w:sdt>`);
  };
  // An empty day leaves out the attribute, as expected after text that isn't a date.
  const date = (day: string) =>
    `<w:date${day && ` w:fullDate="${day}T00:00:00Z"`}><w:dateFormat w:val="dd.MM.yyyy"/></w:date>`;
  const entry = (text: string, value: number) => `<w:listItem w:displayText="${text}" w:value="${value}"/>`;
  // The values differ from the displayed texts, so choosing "new" has to write 2 to the data.
  const list = `<w:dropDownList>${entry("old", 1)}${entry("new", 2)}</w:dropDownList>`;
  const lines = '<w:text w:multiLine="1"/>';
  // Ends the current text and run, adds a line break and opens another run, which `bound` closes.
  // With "new" before it, the data should receive "new\nc".
  const nextLine = "</w:t></w:r><w:r><w:br/></w:r><w:r><w:t>c";
  // Positions count from one, so this selects the second `x`, which holds "b" at first. The
  // binding doesn't declare the prefix, and the path still has to find the element.
  const second = "/ns0:form[1]/ns0:x[2]";
  // The data part as it is expected after a save. With "a" and "b" it equals what `addData` puts
  // in.
  const data = (first: string, other: string, id = "i") => `<form><x id="${id}">${first}</x><x>${other}</x></form>`;

  /** Adds a custom XML part. Its id is in a second part. */
  function addData(snapshot: PackageSnapshot): void {
    const relationship = (Target: string): OOJSON => ({
      t_: "rel:Relationships",
      c_: [{ t_: "rel:Relationship", Id: "data", Type: relationshipTypes.customXmlProps, Target }],
    });
    const PartName = "/word/properties.xml";
    const type = { t_: "ct:Override", PartName, ContentType: contentTypes.customXmlProperties };
    // Appended to the existing list, so the content types of the other parts remain.
    (snapshot["[Content_Types].xml"] as OOJSON).c_!.push(type);
    // The document leads to the data, and the data to the properties, whose item id is the one
    // that the bindings name.
    Object.assign(snapshot, {
      "word/_rels/document.xml.rels": relationship("data.xml"),
      "word/data.xml": {
        t_: "form",
        c_: [
          { t_: "x", id: "i", v_: "a" },
          { t_: "x", v_: "b" },
        ],
      },
      "word/_rels/data.xml.rels": relationship("properties.xml"),
      "word/properties.xml": { t_: "customXml:datastoreItem", "customXml:itemID": store.toLowerCase() },
    });
  }

  // Each row has a name, the body to open, the expected body and the expected data. "01.05.2025"
  // fits the format dd.MM.yyyy and is written as 2025-05-01. "31.04.2025" names a day that April
  // doesn't have, so the text is kept, the binding goes and the data stays as it was.
  it.each([
    ["writes its text", bound(second), bound(second, undefined, "new"), data("a", "new")],
    [
      "writes lines",
      bound(second, lines, `old${nextLine}`),
      bound(second, lines, `new${nextLine}`),
      data("a", "new\nc"),
    ],
    ["writes an attribute", bound("/form/x/@id"), bound("/form/x/@id", undefined, "new"), data("a", "b", "new")],
    ["writes the value of a list entry", bound(second, list), bound(second, list, "new"), data("a", "2")],
    [
      "writes a date",
      bound(second, date("2013-04-16")),
      bound(second, date("2025-05-01"), "01.05.2025"),
      data("a", "2025-05-01T00:00:00"),
    ],
    [
      "removes the data binding if the text isn't a date",
      bound(second, date("2013-04-16")),
      bound("", date(""), "31.04.2025"),
      data("a", "b"),
    ],
    [
      "removes the data binding if the text isn't in the list",
      bound(second, list),
      bound("", list, "newer"),
      data("a", "b"),
    ],
    ["removes a data binding without data", bound("/form/y"), bound("", undefined, "new"), data("a", "b")],
  ])("%s", async (_, body, expected, written) => {
    // The text to type is the first one in the expected body, so rows needn't repeat it. In the
    // case with lines this is just "new", and the second line remains untouched.
    const text = /<w:t>(.*?)<\/w:t>/.exec(expected)![1]!;
    const change = (document: DocumentNode) => void textsOf(document)[0]!.setValue(text);
    const saved = await openAndSave(body, { prepare: addData, change });
    // Compared as a pair, so that a failure shows the body and the data together.
    expect([saved.body, saved.part("data.xml")]).toEqual([expected, written]);
  });
});
