/*
 * Checks where tables, section breaks, column settings and pasted or dragged content end up when
 * the selection is in a field. Each test opens an editor on a small body, sets the selection from
 * a marked string, runs a command and compares a compact sketch of the saved XML. The sketch keeps
 * only field edges, tables, paragraph ends, section ends and text, so "a {li}¶[]{nk} b¶" shows at
 * once that a link was split around a table.
 */
import "@zorvy/mapper/testing";
import { service } from "@zorvy/signals";
import { describe, expect, test } from "vitest";
import { copyRangesToModelFragment } from "../clipboard/copy/copyRanges.ts";
import { moveTextRange } from "../clipboard/drag/moveTextRange.ts";
import { pasteFragment } from "../clipboard/paste/pasteFragment.ts";
import { insertSectionBreak } from "../pageSetup/breaks.ts";
import { equalColumns } from "../pageSetup/presets.ts";
import { setSectionColumns } from "../pageSetup/setSectionColumns.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { insertTable } from "../tables/structure/insertTable.ts";
import { openEditor, type TestEditor } from "../testing/index.ts";
import { field, link, p, run, table } from "../testing/xml.ts";
import { revisionMode, setTracking } from "../tracking/RevisionMode.ts";
import { deleteForward } from "../typing/handleDeletionKeys.ts";

/**
 * Keyed by what the scan in `sketchOf` finds: the captured word for a field edge, otherwise the
 * whole matched tag.
 */
const signs: Readonly<Record<string, string>> = {
  begin: "{",
  end: "}",
  "<w:tbl>": "[",
  "</w:tbl>": "]",
  "</w:p>": "¶",
};

/**
 * Returns the saved body with braces for fields, brackets for tables, and "§" before the text of a paragraph that ends
 * a section.
 */
function sketchOf({ savedBody }: TestEditor): string {
  // Rewrites the tags of element-style fields to the quoted words that also occur as
  // `w:fldCharType` values, so that the next pattern finds both kinds of field with one
  // alternative.
  const marked = savedBody.replace(/<(\/?)w:(?:hyperlink|fldSimple).*?>/g, (_, slash) => (slash ? '"end"' : '"begin"'));
  // "separate" and `w:instrText` match nothing here, so instructions stay out of the sketch.
  // `w:sectPr` is matched without its closing bracket, because it may have attributes.
  const pieces = marked.matchAll(/"(begin|end)"|<\/?w:tbl>|<\/w:p>|<w:t>(.*?)<|(<w:sectPr)/g);
  // An empty text is "" and not `undefined`, so `??` keeps it and looks up no sign for it.
  return [...pieces].map(([all, edge, text, section]) => text ?? (section ? "§" : signs[edge ?? all])).join("");
}

const inLink = p(run("a ") + link("link") + run(" b"));
const inField = p(run("a ") + field("REF x", "word") + run(" b"));
const mark = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
/**
 * The part of a complex field before its result. Each body below places the end marker itself, so
 * that the field can cross paragraphs.
 */
const beginning = `${mark("begin")}<w:r><w:instrText>HYPERLINK "x"</w:instrText></w:r>${mark("separate")}`;
const overParagraphs = p(beginning + run("one")) + p(run("two") + mark("end"));
/**
 * The first paragraph holds the start marker but no text of the link, so a split before "one" has
 * to move the marker rather than create an empty link.
 */
const beginsBefore = p(run("a") + beginning) + p(run("one") + mark("end"));
const endsBehind = p(beginning + run("one")) + p(mark("end") + run("b"));
/**
 * The end marker is alone in a paragraph. Deleting that paragraph must move the marker back behind
 * "one", not into the table.
 */
const endsBeforeTable = p(beginning + run("one")) + p(mark("end")) + table(["c"]) + p("z");
const withTable = p("x") + table(["c"]) + p("y") + p("z");

/**
 * Appears as "[]" in the sketch: only a closing `</w:p>` tag gives a "¶", and the empty cell has
 * none.
 */
const addTable = () => insertTable(1, 1);
const addBreak = () => insertSectionBreak("nextPage");
const addColumns = () => setSectionColumns(equalColumns(2));

describe("inserting a table or a section break into a field", () => {
  // Each row has a name, the body, the selection, the command and the expected sketch. In a
  // selection, "|" is the caret and brackets enclose a range. Compare "li|nk" with "wo|rd": the
  // link is cut into "{li}" and "{nk}", whereas "{word}" stays whole and the table follows it.
  test.each([
    ["splits a link around a table", inLink, "li|nk", addTable, "a {li}¶[]{nk} b¶"],
    ["puts a table between the paragraphs of a link", overParagraphs, "|two", addTable, "{one}¶[]{two}¶"],
    ["puts a table at the end of the first paragraph of a link", overParagraphs, "one|", addTable, "{one}¶[]{two}¶"],
    ["puts a table before all text of a link", beginsBefore, "|one", addTable, "a¶[]{one}¶"],
    ["puts a table after all text of a link", endsBehind, "|b", addTable, "{one}¶[]b¶"],
    ["puts a table after another field", inField, "wo|rd", addTable, "a {word}¶[] b¶"],
    [
      "ends a field before a table when the paragraph between them is deleted",
      endsBeforeTable,
      "one¶[¶]",
      deleteForward,
      "{one}¶[c¶]z¶",
    ],
    ["splits a link at a section break", inLink, "li|nk", addBreak, "§a {li}¶{nk} b¶"],
    ["puts a section break after another field", inField, "wo|rd", addBreak, "§a {word}¶ b¶"],
    ["splits no field when part of it gets columns", inField, "w[or]d", addColumns, "a {word} b¶"],
  ])("%s", async (_, body, selection, command, sketch) => {
    const editor = await openEditor(body);
    editor.select(selection).run<unknown>(command);
    expect(sketchOf(editor)).toBe(sketch);
  });

  test("splits links and leaves other fields when text with a table is pasted or dragged into them", async () => {
    const editor = await openEditor(inLink + inField + withTable);
    editor.select("[x¶c¶y]");
    const fragment = copyRangesToModelFragment(editorSelection.ranges)!;
    editor.select("li|nk").run(() => pasteFragment(fragment));
    editor.select("wo|rd");
    // Read before the next `select`, which replaces the selection that the drop position comes
    // from.
    const target = editorSelection.caret!;
    // The leading "b¶" picks the original text, because the pasted copy of "x¶c¶y" comes after
    // "li".
    editor.select("b¶[x¶c¶y]").run(() => moveTextRange(target, editorSelection.ranges));
    expect(sketchOf(editor)).toBe("a {li}x¶[c¶]y{nk} b¶a {word}x¶[c¶]y b¶z¶");
  });

  test("splits a link when another one is pasted into it", async () => {
    const editor = await openEditor(inLink + inField + p(link("x")));
    editor.select("[x]");
    const fragment = copyRangesToModelFragment(editorSelection.ranges)!;
    // Pastes the same fragment twice. The outer link is cut around "{x}", but the other field
    // takes the link in, which gives "{wo{x}rd}".
    for (const position of ["li|nk", "wo|rd"]) editor.select(position).run(() => pasteFragment(fragment));
    expect(sketchOf(editor)).toBe("a {li}{x}{nk} b¶a {wo{x}rd} b¶{x}¶");
  });

  test("keeps a link whole while changes are tracked", async () => {
    service.instantiate(revisionMode);
    const editor = await openEditor(inLink);
    setTracking(true);
    editor.select("li|nk").run(addTable);
    // With tracking on, `canCut` in `leaveField` is false, so the link is treated like any other
    // field and the table goes behind its end.
    expect(sketchOf(editor)).toBe("a {link}¶[] b¶");
  });
});
