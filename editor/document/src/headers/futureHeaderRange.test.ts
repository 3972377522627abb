/*
 * Checks that the formatting controls can describe a header that doesn't exist yet. The selection
 * stays in the body, while a pending range in the typing state takes its place for the controls.
 */
import { expect, test } from "vitest";
import { selectedFontStyles } from "../formatting/SelectionFontStyleStore.ts";
import { selectedParagraphStates } from "../paragraphs/ParagraphSettingsStore.ts";
import { editorSelection } from "../positions/EditorSelection.ts";
import { openEditor } from "../testing/index.ts";
import { p, run } from "../testing/xml.ts";
import { futureHeaderRange } from "./futureHeaderRange.ts";

test("in a vacant header, the controls show the formatting of its future text", async () => {
  const styles = `<w:styles><w:style w:type="paragraph" w:default="1" w:styleId="a"><w:name w:val="Normal"/>
    <w:rPr><w:i/></w:rPr></w:style></w:styles>`;
  const editor = await openEditor(p(run("title", "<w:b/>"), '<w:jc w:val="center"/>'), { styles });
  const { state } = editor.select("title|");
  const shown = () => [...selectedFontStyles()].map(({ bold, italic }) => [bold, italic]);
  const alignments = () => [...selectedParagraphStates()].map(({ textAlign }) => textAlign);
  // Bold and centering come from the paragraph itself, italics from the default style.
  expect([shown(), alignments()]).toEqual([[[true, true]], ["center"]]);
  editorSelection.typingState = { pendingRange: futureHeaderRange(editor.document) };
  // Just the italics remain, because the detached paragraph still finds the styles of the
  // document.
  expect([shown(), alignments()]).toEqual([[[false, true]], ["start"]]);
  expect(editor.state).toEqual(state);
  // A new selection ends the effect of the pending range.
  editor.select("title|");
  expect(alignments()).toEqual(["center"]);
});
