/*
 * Builds the XML of a test document in two constants that belong together: a body string and the
 * other parts of the package. The body refers to footnote 1 and list 1 by id, and the parts define
 * both, so an id has to change in both places at once.
 */
import type { AdditionalParts } from "@zorvy/zizove/testing";
import { sketchedTable } from "./sketchedTables.ts";
import { bookmark, commented, control, equation, field, formField, link, p, run, table } from "./xml.ts";

/**
 * Gives tracked changes and the comment fixed attributes, so the XML is the same on every run. The
 * insertion is by one author and the deletion by another.
 */
const by = (author: string) => `w:author="${author}" w:date="2024-05-01T10:00:00Z"`;
/**
 * Leads to `w:num` 1 in the parts below, then to abstract list 0, whose level 0 counts from 1 as
 * "%1.". The two paragraphs that use it are therefore numbered "1." and "2.".
 */
const item = '<w:numPr><w:ilvl w:val="0"/><w:numId w:val="1"/></w:numPr>';
/**
 * The space at the end keeps words apart where another run follows or the text is repeated.
 */
const words = "Стороны договорились о нижеследующем, и каждое слово здесь на своём месте. ";

/** A short document with one example of everything that editing must handle with care. */
export const mixedDocumentBody = [
  p(bookmark(run("Договор")), '<w:pStyle w:val="Heading1"/>'),
  p(run(words) + run("важно", "<w:b/><w:emboss/>") + link("к началу") + commented(run(words, "<w:i/>"))),
  p(`${run(words)}<w:r><w:footnoteReference w:id="1"/></w:r>${equation}${field("PAGE", "1")}`, item),
  p(
    `${run("Имя: ")}${control(run("Иван Петров"))}${run(", город: ")}${formField(run("Алма-Ата"), 2)}${run(".")}`,
    item,
  ),
  p(control(run("поле"))),
  table(["a", words], [table(["в", "г"]) + p(), "d"], ["", "f"]),
  p(
    `<w:ins w:id="2" ${by("A")}>${run(words)}</w:ins><w:del w:id="3" ${by("B")}><w:r><w:delText>было</w:delText></w:r></w:del>`,
  ),
  p(words, '<w:sectPr><w:footerReference w:type="default" r:id="footer"/><w:pgSz w:w="9000" w:h="6000"/></w:sectPr>'),
  p(field("REF top", "Договор") + run(words.repeat(3))),
  p(),
  sketchedTable("g < h i / ^ < j ^ / _ k l < / m n o _"),
  p(words, '<w:jc w:val="both"/>'),
  '<w:sectPr><w:pgSz w:w="9000" w:h="6000"/><w:cols w:num="2"/></w:sectPr>',
].join("");

/**
 * Numbering needs both steps: a paragraph names a `w:num`, which in turn names the `w:abstractNum`
 * with the format.
 */
export const mixedDocumentParts: AdditionalParts = {
  styles:
    '<w:styles><w:style w:type="paragraph" w:default="1" w:styleId="Normal"><w:name w:val="Normal"/></w:style></w:styles>',
  footer: `<w:ftr>${p(run("стр. ") + field("PAGE", "1"))}</w:ftr>`,
  footnotes: `<w:footnotes><w:footnote w:id="1">${p("сноска")}</w:footnote></w:footnotes>`,
  comments: `<w:comments><w:comment w:id="1" ${by("A")}>${p("почему?")}</w:comment></w:comments>`,
  numbering: `<w:numbering><w:abstractNum w:abstractNumId="0"><w:lvl w:ilvl="0"><w:start w:val="1"/>
    <w:numFmt w:val="decimal"/><w:lvlText w:val="%1."/></w:lvl></w:abstractNum>
    <w:num w:numId="1"><w:abstractNumId w:val="0"/></w:num></w:numbering>`,
};
