/*
 * Tests hyperlink fields at two levels: the text of the instruction, which is parsed and built
 * again, and the field node in a document, which finds its target through relationships.
 */
import { expect, it } from "vitest";
import { DocumentNode } from "../document/DocumentNode.ts";
import { ParagraphNode } from "../paragraphs/ParagraphNode.ts";
import { Relationship } from "../relationships/Relationship.ts";
import "../revisions/ChangeRevisionNode.ts";
import { SectionHeaderNode } from "../sections/SectionHeaderNode.ts";
import { SectionNode } from "../sections/SectionNode.ts";
import { ComplexFieldHyperlink } from "./ComplexFieldHyperlink.ts";
import { buildHyperlinkInstruction, readHyperlinkInstruction } from "./hyperlinkInstruction.ts";

// A lone `x` without quotes is no link, but a quoted "x" is. A missing closing quote is accepted,
// and a backslash is kept unless a quote or another backslash follows it. Unknown switches stay
// together with their arguments in `otherSwitches`.
it.each([
  ['hyperlink "a.html"', { link: "a.html" }],
  [" HYPERLINK http://a.b/c-d ", { link: "http://a.b/c-d" }],
  [
    'HYPERLINK "x" \\l "y" \\o "Say ""hi""" \\t _top',
    { link: "x", anchor: "y", tooltip: 'Say "hi"', tgtFrame: "_top" },
  ],
  ['HYPERLINK \\l "y"', { anchor: "y" }],
  [
    'HYPERLINK "\\\\\\\\server\\\\a b.docx" \\* MERGEFORMAT',
    { link: "\\\\server\\a b.docx", otherSwitches: "\\* MERGEFORMAT" },
  ],
  ['HYPERLINK "C:\\dir\\x', { link: "C:\\dir\\x" }],
  ['HYPERLINK "x" \\m 12,3 \\n', { link: "x", otherSwitches: "\\m 12,3 \\n" }],
  ["HYPERLINK x", undefined],
  ["HYPERLINK", undefined],
  ["PAGE", undefined],
])("the hyperlink instruction %s is parsed", (text, content) => {
  const read = readHyperlinkInstruction(text);
  expect(read).toEqual(content);
  // Compares the content rather than the text, because building can add quotes, as for `_top`.
  if (read) expect(readHyperlinkInstruction(buildHyperlinkInstruction(read))).toEqual(read);
});

// Both targets have the id "1", so the result shows which set of relationships was used.
it("a link uses the relationships of the header or body that contains it", () => {
  const document = new DocumentNode();
  const header = new SectionHeaderNode();
  document.rels.add(Relationship.new({ id: "1", target: "body.html" }));
  document.rels.add(Relationship.new({ id: "2" }).set(header));
  header.rels.add(Relationship.new({ id: "1", target: "header.html" }));
  const [inHeader, inBody] = [header, new SectionNode().appendTo(document)].map((parent) => {
    const link = ComplexFieldHyperlink.new({ id: "1", anchor: "part", tooltip: "Read" });
    parent.append(new ParagraphNode().append(link).append(link.end));
    return link;
  });
  expect([inHeader!.link, inBody!.link]).toEqual(["header.html", "body.html"]);
  expect(inBody!.instrText).toEqual(['HYPERLINK "body.html" \\l "part" \\o "Read"']);
  inBody!.update({ change: { diff: { link: "new.html" } } });
  // The update with `change` affects `getLink()` and the instruction, while `link` keeps the
  // earlier target.
  expect([inBody!.getLink(), inBody!.link]).toEqual(["new.html", "body.html"]);
  expect(inBody!.instrText[0]).toContain("new.html");
});
