/*
 * Tests tables of contents from the instruction to the finished entries, using real document
 * nodes. `contents` builds a document, `evaluate` requests the result of its field, and `print`
 * turns an entry into a short string that the cases compare. Failures are checked on the
 * evaluation itself, because `evaluate` throws them. The last test covers the separate parser for
 * the settings dialog, which marks invalid switches as unknown and doesn't throw.
 */
import { describe, expect, it } from "vitest";
import type { Snapshot } from "../../../common/SnapshotOptions.ts";
import { DocumentNode } from "../../document/DocumentNode.ts";
import { BookmarkNode } from "../../inline/BookmarkNode.ts";
import "../../inline/BreakNode.ts";
import "../../inline/NoBreakHyphenNode.ts";
import "../../inline/TabNode.ts";
import { TextNode } from "../../inline/TextNode.ts";
import { AbstractNumbering } from "../../numbering/AbstractNumbering.ts";
import { Numbering } from "../../numbering/Numbering.ts";
import { ParagraphNode } from "../../paragraphs/ParagraphNode.ts";
import { SectionNode } from "../../sections/SectionNode.ts";
import type { FieldContext } from "../FieldContext.ts";
import type { BlockResult, ResultInline } from "../FieldResultContent.ts";
import { PageReference } from "../PageReference.ts";
import { TocNode } from "../TocNode.ts";
import { parseTocFieldCode } from "./tocFieldCode.ts";

const text = (value: string): Snapshot => ({ _typeName: "TextNode", value });

/** Creates a document with a table of contents, followed by headings with these children and paragraph properties. */
function contents(instruction: string, headings: [children: (string | Snapshot)[], pPr: Snapshot][]) {
  const toc = TocNode.fromInstrText(instruction);
  const section = new SectionNode().appendTo(new DocumentNode());
  section.append(new ParagraphNode().append(toc));
  for (const [children, pPr] of headings) {
    const nodes = children.map((child) => (typeof child === "string" ? text(child) : child));
    section.append(ParagraphNode.new({ styles: { ownStyles: { pPr } }, children: nodes }));
  }
  // The end marker goes into the first paragraph too, so the table starts out without a result and
  // the headings are outside it.
  section.firstChild!.append(toc.end);
  return { toc, section };
}

function evaluate(toc: TocNode, context?: Partial<FieldContext>): BlockResult {
  const evaluation = toc.getFieldEvaluation(context, "apply");
  // Rethrowing the error makes a test fail with the actual reason, not with a missing result.
  if (evaluation.status !== "success") throw evaluation.error;
  return evaluation.result as BlockResult;
}

/** Returns the text of an entry, with "→" for tabs, page numbers in square brackets and links in angle brackets. */
function print(children: readonly ResultInline[]): string {
  const parts = children.map((node) => {
    if (node.nodeType === "text") return node.value;
    if (node.nodeType === "internalLink") return `<${print(node.children)}>`;
    if (node.nodeType === "pageReference") return `[${node.cachedValue}]`;
    // Breaks are the only kind left here, so they need no check of their own.
    return node.nodeType === "tab" ? "→" : "↵";
  });
  return parts.join("");
}

const entriesOf = (instruction: string, headings: Parameters<typeof contents>[1]) =>
  evaluate(contents(instruction, headings).toc).nodes.map(
    ({ paragraphStyle, children }) => `${paragraphStyle.styleId} ${print(children)}`,
  );

describe("a table of contents", () => {
  const chapters: Parameters<typeof contents>[1] = [
    [["One"], { styleId: "Heading1" }],
    [["Text"], {}],
    [["Two"], { styleId: "Heading2" }],
    [["Aside"], { outlineLvl: 2 }],
    [["Sub"], { styleId: "Subtitle" }],
    [[" "], { styleId: "Heading1" }],
  ];

  // No layout is given and there is no earlier result, so the page numbers shown are the default
  // "1". With `\t` alone, heading styles no longer count and only "Sub" is left; the comma at the
  // end of its list is ignored. In the case with `\n "2-3"`, "One" at level 1 keeps its page while
  // "Sub" at level 2 loses it. `\n` without an argument covers levels 1 to 9.
  it.each([
    ["TOC", ["TOC1 One→[1]", "TOC2 Two→[1]"]],
    ['TOC \\o "1-3" \\h \\z \\u', ["TOC1 <One→[1]>", "TOC2 <Two→[1]>", "TOC3 <Aside→[1]>"]],
    ['TOC \\o "2-2"', ["TOC2 Two→[1]"]],
    ["TOC \\u", ["TOC1 One→[1]", "TOC2 Two→[1]", "TOC3 Aside→[1]"]],
    ['TOC \\t "Subtitle,9,"', ["TOC9 Sub→[1]"]],
    ['TOC \\o "1-1" \\t "subtitle;2" \\n "2-3" \\p "."', ["TOC1 One.[1]", "TOC2 Sub"]],
    ["TOC \\o \\n", ["TOC1 One", "TOC2 Two"]],
  ])("has the right entries for %s", (instruction, entries) => {
    expect(entriesOf(instruction, chapters)).toEqual(entries);
  });

  const tab = { _typeName: "TabNode" };
  it.each([
    ["TOC \\n", " A→b c d"],
    ["TOC \\n \\w", " A→b→c d→"],
    ["TOC \\n \\x", " A→b c↵d"],
  ])("keeps tabs and line breaks according to %s", (instruction, entry) => {
    // The heading has three tabs, one break and a leading space, which is trimmed in all cases. By
    // default the second tab and the break become spaces, and the last tab becomes a space that is
    // trimmed. With `\w` all three tabs remain, even the one at the end.
    const heading = [" A", tab, "b", tab, "c", { _typeName: "BreakNode" }, "d", tab];
    expect(entriesOf(instruction, [[heading, { styleId: "Heading1" }]])).toEqual([`TOC1${entry}`]);
  });

  it("includes the non-breaking hyphens of a heading, but not its hidden or deleted text", () => {
    const hidden = { ...text(" (draft)"), styles: { ownStyles: { rPr: { vanish: true } } } };
    const deleted = { ...text("book"), del: { id: "1", author: { name: "Anna" } } };
    // The deleted text stands between the hyphen and "mail", so the test also shows that the text
    // on both sides of it is joined.
    const heading = ["E", { _typeName: "NoBreakHyphenNode" }, deleted, "mail", hidden];
    expect(entriesOf("TOC \\n", [[heading, { styleId: "Heading1" }]])).toEqual(["TOC1 E\u2011mail"]);
  });

  it("formats its entries with the link style only if they are links", () => {
    const firstOf = (instruction: string) => evaluate(contents(instruction, chapters).toc).nodes[0]!.children[0];
    // The link wraps the whole entry, so its children are the text, the tab and the page number.
    // Only the text is checked for the style.
    expect(firstOf("TOC \\h")).toMatchObject({ children: [{ value: "One", characterStyle: "Hyperlink" }, {}, {}] });
    expect(firstOf("TOC")).toEqual({ nodeType: "text", value: "One" });
  });

  // "3-1" is descending, "Name" lacks a level and "10" has more than one digit. `MERGEFORMAT` is
  // refused because the empty context doesn't ask to preserve cached formatting.
  it.each([
    ['TOC \\o "3-1"', "Invalid TOC switch argument"],
    ["TOC \\h 1", "TOC switch does not accept an argument"],
    ["TOC \\b", "Unsupported TOC switch"],
    ["TOC \\p", "TOC switch requires an argument"],
    ['TOC \\t "Name"', "Invalid TOC switch argument"],
    ['TOC \\t "Name,10"', "Invalid TOC switch argument"],
    ["TOC \\* MERGEFORMAT", "TOC formatting argument is not supported in this evaluation mode"],
  ])("is not evaluated for %s: %s", (instruction, message) => {
    const evaluation = contents(instruction, chapters).toc.getFieldEvaluation({}, "apply");
    expect(evaluation).toMatchObject({
      status: "notEvaluated",
      error: { message },
      diagnostics: [{ severity: "error" }],
    });
  });

  it("shows page numbers from the layout if they are known, and otherwise its previous ones", () => {
    const { toc, section } = contents("TOC", chapters.slice(0, 3));
    // The first child is the paragraph of the table and the third is plain text, so both are
    // skipped.
    const [, one, , two] = [...section.stableChildren];
    two!.prepend(BookmarkNode.new({ id: 1, name: "_Toc1" }));
    const reference = PageReference.fromBookmarkName("_Toc1");
    const old = new ParagraphNode().append(reference).append(new TextNode().setValue("7")).append(reference.end);
    // Moving the end marker behind the page reference makes the reference part of the current
    // result, where its "7" can be found by the name `_Toc1`.
    old.appendToTarget(section.firstChild!).append(toc.end);
    const entries = evaluate(toc, {
      estimatePageNumbers: (nodes) =>
        nodes.map(({ parent }) =>
          parent === one ? { pageNumber: 4, pageNumberStyle: { fmt: "lowerRoman" } } : undefined,
        ),
    }).nodes;
    expect(entries.map(({ children }) => print(children))).toEqual(["One→[iv]", "Two→[7]"]);
    expect(entries.map(({ operation }) => operation.kind)).toEqual(["reuse", "split"]);
  });

  it("includes the numbers of headings", () => {
    const { toc, section } = contents("TOC", [[["One"], { styleId: "Heading1", numPr: { numId: 1, ilvl: 0 } }]]);
    const { numbering } = section.root as DocumentNode;
    // The pattern "%1." with decimal numbers gives the first heading the label "1.", which is
    // followed by a space in the entry.
    const lvlCollection = { 0: { ilvl: 0, lvlText: { val: "%1." }, numFmt: { val: "decimal" } } };
    numbering.addAbstractNumbering(AbstractNumbering.new({ abstractNumId: 0, lvlCollection }));
    numbering.addNumbering(Numbering.new({ numId: 1, abstractNumId: 0 }));
    expect(print(evaluate(toc).nodes[0]!.children)).toBe("1. One→[1]");
  });

  it("shows a message if it is empty", () => {
    const { toc } = contents("TOC", []);
    const result = evaluate(toc, { getTocEmptyText: () => [{ nodeType: "text", value: "Nothing" }] });
    expect(result).toMatchObject({ isEmpty: true, nodes: [{ paragraphStyle: { name: "Normal" } }] });
  });
});

it("parseTocFieldCode reads the switches for the settings dialog", () => {
  // `\p` is unknown because it needs a value, and the backslash after it starts the next switch.
  // The second `\h` is unknown because it has a value. `\T` keeps its uppercase letter, and the
  // escaped quotes in its value are unescaped.
  expect(parseTocFieldCode(' TOC \\o "1-3" \\h\\z \\T "a \\"b\\";1" \\n \\p \\h 5').switches).toEqual([
    { kind: "outlineLevels", sourceCode: "o", value: "1-3", quoted: true },
    { kind: "hyperlinks", sourceCode: "h" },
    { kind: "hideWebPageNumbers", sourceCode: "z" },
    { kind: "styles", sourceCode: "T", value: 'a "b";1', quoted: true },
    { kind: "omitPageNumbers", sourceCode: "n" },
    { kind: "unknown", sourceCode: "p" },
    { kind: "unknown", sourceCode: "h", value: "5", quoted: false },
  ]);
});
