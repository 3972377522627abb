/*
 * Builds small WordprocessingML bodies, opens and saves them through `openAndSave`, and compares
 * the saved body with an exact string. The helpers at the top produce the markup, so their
 * attribute order and spacing have to match what a save writes. The first table expects the body
 * to come back unchanged, and also checks which fields it was read as. The last table applies a
 * change to the model between reading and writing, and compares the outcome with a separate
 * expected body. The tests between them cover content controls around tables of contents and page
 * numbers.
 */
import { describe, expect, it } from "vitest";
import { nodesBetween } from "../../../common/walk.ts";
import { openAndSave } from "../../../testing/openAndSave.ts";
import type { DocumentNode } from "../../document/DocumentNode.ts";
import { TextNode } from "../../inline/TextNode.ts";
import { ParagraphNode } from "../../paragraphs/ParagraphNode.ts";
import { DelRevisionNode } from "../../revisions/revisionNodes.ts";
import { FieldLockNode } from "../FieldLockNode.ts";
import { PageNumber } from "../PageNumber.ts";

/**
 * Cases that create revisions through `node.update` use the same author and date as this string,
 * or the comparison would fail. The `w:id` is left to each case.
 */
const by = `w:author="A" w:date="2024-05-01T10:00:00Z"`;
/**
 * With an empty `rPr` the `&&` yields the empty string, so a run without formatting has no `w:rPr`
 * element at all.
 */
const run = (content: string, rPr = "") => `<w:r>${rPr && `<w:rPr>${rPr}</w:rPr>`}${content}</w:r>`;
const text = (value: string) => run(`<w:t>${value}</w:t>`);
/**
 * Each marker stands in a run of its own. Without `content` the element closes itself, which is
 * also how a save is expected to write it.
 */
const mark = (type: string, content = "") =>
  run(`<w:fldChar w:fldCharType="${type}"${content ? `>${content}</w:fldChar>` : "/>"}`);
const code = (value: string) => run(`<w:instrText xml:space="preserve">${value}</w:instrText>`);
/**
 * An instruction that starts with `<` is taken as finished markup, which lets cases nest fields
 * and revisions in it. Anything else is wrapped by `code`, so `field("PAGE")` gives five runs:
 * begin, instruction, separate, the text `1` and end.
 */
const field = (instruction: string, result = text("1")) =>
  `${mark("begin")}${instruction.startsWith("<") ? instruction : code(instruction)}${mark("separate")}${result}${mark("end")}`;
const paragraph = (...content: string[]) => `<w:p>${content.join("")}</w:p>`;

/**
 * The fields come in document order, so a link is listed before the page reference inside its
 * result. The `tail!` requires a document that isn't empty.
 */
function fieldsOf(document: DocumentNode): FieldLockNode[] {
  return [...nodesBetween(document, document.tail!)].filter((node) => node instanceof FieldLockNode) as FieldLockNode[];
}

// The `fields` column states what each body was read as, so markup that survives but was read as
// the wrong kind of field still fails. For the unpaired markers the list is empty: neither becomes
// a field, yet both have to be saved.
describe("a save preserves", () => {
  it.each<[name: string, body: string, fields: string[]]>([
    [
      "page numbers and references",
      paragraph(field(" PAGE  \\* MERGEFORMAT "), field(" PAGEREF _Toc1 \\h ")),
      ["PageNumber PAGE  \\* MERGEFORMAT: 1", "PageReference PAGEREF _Toc1 \\h: 1"],
    ],
    [
      "number formats, form fields and merge fields",
      paragraph(
        field("PAGE \\# 0.0"),
        `${mark("begin", `<w:ffData><w:name w:val="a"/></w:ffData>`)}${code("FORMCHECKBOX")}${mark("end")}`,
        `<w:r><w:fldChar w:fldCharType="begin" w:fldLock="1"/></w:r>${code("MERGEFIELD a")}${mark("end")}`,
      ),
      [
        "UnsupportedComplexField PAGE \\# 0.0: 1",
        "UnsupportedComplexField FORMCHECKBOX: ",
        "UnsupportedComplexField MERGEFIELD a: ",
      ],
    ],
    [
      "fields nested in an instruction",
      paragraph(field(`${code("IF ")}${field("MERGEFIELD x", text("old"))}${code(' = "1" yes no')}`, text("yes"))),
      ['UnsupportedComplexField IF  = "1" yes no: yes'],
    ],
    [
      "the empty run between a field with a page break and a revision",
      paragraph(field("REF a", run('<w:br w:type="page"/>')), `<w:r/><w:ins w:id="0" ${by}>${text("new")}</w:ins>`),
      ["UnsupportedComplexField REF a: \u0085"],
    ],
    [
      "an instruction of several paragraphs",
      paragraph(text("a"), mark("begin"), code("IF "), field("MERGEFIELD x", text("old")), code(' = "1" "yes')) +
        `<w:p><w:pPr><w:jc w:val="center"/></w:pPr>${code("or")}</w:p>` +
        paragraph(code('" no'), mark("separate"), text("yes"), mark("end"), text("b")),
      ['UnsupportedComplexField IF  = "1" "yesor" no: yes'],
    ],
    [
      "a partly inserted instruction",
      paragraph(field(`${code("PAGE")}<w:ins w:id="0" ${by}>${code(" \\* roman")}</w:ins>`)),
      ["UnsupportedComplexField PAGE \\* roman: 1"],
    ],
    [
      "deleted fields",
      paragraph(
        `<w:del w:id="0" ${by}>${mark("begin")}<w:r><w:delInstrText>PAGE</w:delInstrText></w:r>${mark("separate")}<w:r><w:delText>1</w:delText></w:r>${mark("end")}</w:del>`,
      ),
      ["PageNumber PAGE: 1"],
    ],
    [
      "a deleted instruction of several paragraphs",
      paragraph(`<w:del w:id="0" ${by}>${mark("begin")}<w:r><w:delInstrText>IF</w:delInstrText></w:r></w:del>`) +
        paragraph(`<w:del w:id="1" ${by}>${mark("separate")}${mark("end")}</w:del>`),
      ["UnsupportedComplexField IF: "],
    ],
    [
      "paragraphs that are deleted with their instruction",
      paragraph(
        `<w:pPr><w:rPr><w:del w:id="1" ${by}/></w:rPr></w:pPr>`,
        `<w:del w:id="0" ${by}>${mark("begin")}<w:r><w:delInstrText>IF</w:delInstrText></w:r></w:del>`,
      ) + paragraph(`<w:del w:id="2" ${by}>${mark("separate")}${mark("end")}</w:del>`),
      ["UnsupportedComplexField IF: "],
    ],
    [
      "unpaired field markers",
      paragraph(text("a"), mark("end"), text("b"), mark("begin"), code("PAGE"), mark("separate"), text("c")),
      [],
    ],
    [
      "links and simple fields",
      paragraph(
        `<w:hyperlink w:tooltip="t" w:history="1" w:anchor="b">${text("a")}${field("PAGEREF b")}</w:hyperlink>`,
        `<w:fldSimple w:instr=" SEQ Table \\* ARABIC " w:dirty="1">${text("2")}</w:fldSimple>`,
        field(' HYPERLINK  "http://x/y#z" '),
      ),
      [
        'ComplexFieldHyperlink HYPERLINK \\l "b" \\o "t": a1',
        "PageReference PAGEREF b: 1",
        "UnsupportedComplexField  SEQ Table \\* ARABIC : 2",
        'ComplexFieldHyperlink HYPERLINK "http://x/y#z": 1',
      ],
    ],
    [
      "a link whose target was changed",
      paragraph(
        field(
          `<w:ins w:id="0" ${by}>${code('HYPERLINK "new"')}</w:ins><w:del w:id="1" ${by}><w:r><w:delInstrText>HYPERLINK "old"</w:delInstrText></w:r></w:del>`,
        ),
      ),
      ['ComplexFieldHyperlink HYPERLINK "new": 1'],
    ],
  ])("%s", async (_, body, fields) => {
    const found: string[] = [];
    // Reads the model without altering it, so the saved body has to equal the input.
    const change = (document: DocumentNode) => {
      for (const node of fieldsOf(document)) {
        const texts = Array.from(nodesBetween(node, node.end), (inner) => ("value" in inner ? inner.value : ""));
        // The pieces are joined without a separator. A field nested in the instruction leaves no
        // text here, so `IF ` and ` = "1" yes no` meet with two spaces between them.
        found.push(`${node._typeName} ${node.instrText.join("")}: ${texts.join("")}`);
      }
    };
    expect((await openAndSave(body, { change })).body).toBe(body);
    // Has to come after the save, because `found` is filled while `change` runs.
    expect(found).toEqual(fields);
  });
});

describe("the content control around a table of contents", () => {
  // The fixed id distinguishes a control that was in the file from one that a save adds, which is
  // expected to have none.
  const tag = (gallery: string, ...blocks: string[]) =>
    `<w:sdt><w:sdtPr><w:id w:val="7"/><w:docPartObj><w:docPartGallery w:val="${gallery}"/><w:docPartUnique/></w:docPartObj></w:sdtPr><w:sdtContent>${blocks.join("")}</w:sdtContent></w:sdt>`;
  const heading = paragraph(text("Contents"));
  // The field begins in this paragraph and ends in `last`, so the contents span several blocks
  // within one control.
  const first = paragraph(mark("begin"), code('TOC \\o "1-3"'), mark("separate"), text("One"));
  const last = paragraph(mark("end"));
  const body = `${tag("Table of Contents", heading, first, last)}${paragraph(text("after"))}`;

  it("is saved around the same paragraphs, and around new entries", async () => {
    const addEntry = (document: DocumentNode) => {
      expect(document.tocs.size).toBe(1);
      const [toc] = fieldsOf(document);
      const entry = ParagraphNode.new({ children: [{ _typeName: "TextNode", value: "Two" }] });
      // The new paragraph goes right after the one in which the field begins, so before `last`. It
      // has no `__tags` of its own; `tagFieldBlocks` takes them from the paragraph of the contents
      // that the entry belongs to.
      entry.appendToTarget(toc!.parent!);
    };
    expect((await openAndSave(body)).body).toBe(body);
    const saved = await openAndSave(body, { change: addEntry });
    // `last` occurs once in `body`, so this replacement puts the entry just before the end
    // marker's paragraph, still inside the control.
    expect(saved.body).toBe(body.replace(last, paragraph(text("Two")) + last));
  });

  it("is added on request if there is none", async () => {
    const options = { wrapTocInSdt: true };
    const blocks = [first, paragraph(text("Two")), last];
    const wrapped = tag("Table of Contents", ...blocks).replace('<w:id w:val="7"/>', "");
    const bare = blocks.join("");
    // The two bare tables are wrapped separately, and the heading between them stays outside. The
    // one in `body` already has a control and keeps it with its id, so it isn't wrapped a second
    // time.
    expect((await openAndSave(bare + heading + bare + body, { options })).body).toBe(
      wrapped + heading + wrapped + body,
    );
  });

  it("can be in a cell, in another content control, and around page numbers", async () => {
    const inner = tag(
      "Page Numbers (Top of Page)",
      paragraph(text("Page"), field("PAGE"), text("of"), field("NUMPAGES")),
    );
    // Two controls around the same paragraph show that their nesting order survives. A table cell
    // has to end with a paragraph, hence the empty one after the outer control.
    const cell = `<w:tbl><w:tblPr/><w:tblGrid><w:gridCol w:w="100"/></w:tblGrid><w:tr><w:tc>${tag("Page Numbers (Bottom of Page)", inner)}<w:p/></w:tc></w:tr></w:tbl><w:p/>`;
    expect((await openAndSave(cell)).body).toBe(cell);
  });
});

describe("a save writes", () => {
  const bold = "<w:b/>";
  // The instruction is bold and lacks `xml:space`, so the expected markup shows whether a save
  // reuses the run it has read. A replaced instruction comes out in a new, plain run.
  const number = paragraph(field(run("<w:instrText>PAGE</w:instrText>", bold)));

  // `saved` is the whole body expected after `change`. One case merely asserts the type of the
  // field there, because the save itself is expected to move the separator into the insertion.
  it.each<[name: string, body: string, change: (field: FieldLockNode) => void, saved: string]>([
    [
      "a new instruction in place of the old one",
      number,
      (node) => node.update({ _instrText: PageNumber.instrTextFrom({ format: "roman" }) }),
      paragraph(field("PAGE \\* roman")),
    ],
    [
      "the changed target of a link as an instruction",
      paragraph(`<w:hyperlink w:anchor="b">${text("1")}</w:hyperlink>`),
      (node) => node.update({ link: "http://x" }),
      paragraph(field('HYPERLINK "http://x" \\l "b"')),
    ],
    [
      "a revision that changes a target",
      paragraph(field('HYPERLINK "old"')),
      (node) => node.update({ change: { author: { name: "A" }, date: "2024-05-01T10:00:00Z", diff: { link: "new" } } }),
      paragraph(
        field(
          `<w:ins w:id="0" ${by}>${code('HYPERLINK "new"')}</w:ins><w:del w:id="1" ${by}><w:r><w:delInstrText xml:space="preserve">HYPERLINK "old"</w:delInstrText></w:r></w:del>`,
        ),
      ),
    ],
    ...(["ins", "del"] as const).map((kind): [string, string, (field: FieldLockNode) => void, string] => [
      `only the new target if the link itself is a revision (${kind})`,
      paragraph(field('HYPERLINK "old"')),
      (node) => {
        const author = { author: { name: "A" }, date: "2024-05-01T10:00:00Z" };
        // The computed key sets `ins` or `del` next to the changed target. An inserted link is
        // expected with just the new target and a deleted one with just the old, not with the pair
        // of revisions in the case before.
        node.update({ change: { ...author, diff: { link: "new" } }, [kind]: author });
      },
      paragraph(
        `<w:${kind} w:id="2" ${by}>${mark("begin")}${kind === "ins" ? code('HYPERLINK "new"') : '<w:r><w:delInstrText xml:space="preserve">HYPERLINK "old"</w:delInstrText></w:r>'}${mark("separate")}</w:${kind}>${text("1")}${mark("end")}`,
      ),
    ]),
    [
      "an instruction without the content control that its paragraph was moved out of",
      `<w:sdt><w:sdtContent>${paragraph(mark("begin"), code("IF a"))}${paragraph(code("b"), mark("separate"), text("1"), mark("end"))}</w:sdtContent></w:sdt>`,
      ({ parent }) => {
        // The instruction crosses a paragraph end, so both paragraphs were joined into this one
        // node. Former paragraph ends don't store `__tags`, so dropping them here takes both
        // written paragraphs out of the control.
        const { __tags, ...unsupported } = parent!.unsupported;
        parent!.unsupported = unsupported;
        // Text appended to the joined paragraph lands after the end marker, so `c` is expected in
        // the second written paragraph.
        parent!.append(new TextNode().setValue("c"));
      },
      paragraph(mark("begin"), code("IF a")) +
        paragraph(code("b"), mark("separate"), text("1"), mark("end"), text("c")),
    ],
    [
      "a link across two paragraphs with field markers",
      paragraph(`<w:hyperlink w:anchor="b">${text("1")}</w:hyperlink>`),
      ({ parent, end }) => new ParagraphNode().appendToTarget(parent!).append(end),
      paragraph(mark("begin"), code('HYPERLINK \\l "b"'), mark("separate"), text("1")) + paragraph(mark("end")),
    ],
    [
      "the instruction of a deleted field as deleted",
      paragraph(field("PAGE")),
      (node) => node.update({ del: DelRevisionNode.new({ author: { name: "A" }, date: "2024-05-01T10:00:00Z" }) }),
      paragraph(
        `<w:del w:id="0" ${by}>${mark("begin")}<w:r><w:delInstrText xml:space="preserve">PAGE</w:delInstrText></w:r>${mark("separate")}</w:del>${text("1")}${mark("end")}`,
      ),
    ],
    [
      "each paragraph of a deleted instruction as deleted, with its paragraph mark",
      paragraph(mark("begin"), code("IF")) + paragraph(code("a"), mark("separate"), text("1"), mark("end")),
      (node) => node.update({ del: DelRevisionNode.new({ author: { name: "A" }, date: "2024-05-01T10:00:00Z" }) }),
      paragraph(
        `<w:pPr><w:rPr><w:del w:id="1" ${by}/></w:rPr></w:pPr>`,
        `<w:del w:id="0" ${by}>${mark("begin")}<w:r><w:delInstrText xml:space="preserve">IF</w:delInstrText></w:r></w:del>`,
      ) +
        paragraph(
          `<w:del w:id="2" ${by}><w:r><w:delInstrText xml:space="preserve">a</w:delInstrText></w:r>${mark("separate")}</w:del>${text("1")}${mark("end")}`,
        ),
    ],
    [
      "the first result of a page number in the formatting of its instruction",
      paragraph(run(`<w:fldChar w:fldCharType="begin"/><w:instrText>PAGE</w:instrText>`, bold), mark("end")),
      (node) => (node as PageNumber).textNode!.setValue("7"),
      paragraph(
        run(`<w:fldChar w:fldCharType="begin"/><w:instrText>PAGE</w:instrText>`, bold),
        run(`<w:fldChar w:fldCharType="separate"/>`, bold),
        run("<w:t>7</w:t>", bold),
        mark("end"),
      ),
    ],
    [
      "the separator after an inserted instruction as part of the insertion",
      paragraph(
        `<w:ins w:id="0" ${by}>${mark("begin")}${code("PAGE")}</w:ins>`,
        mark("separate"),
        text("1"),
        mark("end"),
      ),
      (node) => expect(node).toBeInstanceOf(PageNumber),
      paragraph(
        `<w:ins w:id="0" ${by}>${mark("begin")}${code("PAGE")}${mark("separate")}</w:ins>`,
        text("1"),
        mark("end"),
      ),
    ],
    ["no end marker without its start marker", number, (node) => node.removeSelf(), paragraph(text("1"))],
    ["no start marker without its end marker", number, (node) => node.end.removeSelf(), paragraph(text("1"))],
  ])("%s", async (_, body, change, saved) => {
    // Each body in this table is read with a single field, so index 0 is the one to change.
    const save = await openAndSave(body, { change: (document) => change(fieldsOf(document)[0]!) });
    // Revision ids are part of the string, so the order in which a save hands them out matters.
    // The deleted instruction of two paragraphs expects 0 on its first run revision, 1 on the
    // paragraph mark and 2 in the second paragraph.
    expect(save.body).toBe(saved);
  });
});
