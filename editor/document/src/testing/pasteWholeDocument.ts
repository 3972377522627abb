/*
 * Checks copy, paste and save on a complete document by comparing plain text at three points: in
 * the source, after the paste and after reopening the saved package. Each `TestEditor` closes the
 * one before it and destroys its document, so the text, the fragment and the number of faults are
 * taken from the source before the second editor opens.
 */
import type { PackageSnapshot } from "@zorvy/core-contracts";
import { AssetRecord } from "@zorvy/graphics";
import { headingLevelOf } from "@zorvy/zizove";
import { copyContentOf } from "../clipboard/copy/copyContentOf.ts";
import { copyRangesToModelFragment } from "../clipboard/copy/copyRanges.ts";
import { toHtml } from "../clipboard/copy/toHtml.ts";
import { toPlainText } from "../clipboard/copy/toPlainText.ts";
import type { Fragment } from "../clipboard/Fragment.ts";
import { pasteFragment } from "../clipboard/paste/pasteFragment.ts";
import { contentRangeOf } from "../typing/deleteRange.ts";
import { findFaults } from "./findFaults.ts";
import { assertSame, TestEditor } from "./openEditor.ts";

/**
 * Copies a whole document into an empty one, and returns the saved package. Images keep their names from the source.
 * Throws if the text of the body differs, before or after saving.
 */
export function pasteWholeDocument(source: PackageSnapshot, empty: PackageSnapshot): PackageSnapshot {
  const allOf = ({ document }: TestEditor) => copyContentOf([contentRangeOf(document)]);
  // Whitespace at the end is ignored, so an empty last paragraph makes no difference.
  const textOf = (editor: TestEditor) => toPlainText(allOf(editor)).trimEnd();
  const original = new TestEditor(source);
  const text = textOf(original);
  toHtml(allOf(original))({});
  // The round trip through JSON leaves plain data that shares no objects with the source document,
  // as a serialized clipboard would.
  const fragment: Fragment = JSON.parse(JSON.stringify(copyRangesToModelFragment([contentRangeOf(original.document)])));
  const ids: string[] = Object.values(fragment.source!.relationships).flatMap(({ content }) => content?.id ?? []);
  // The size is 0 because only the name of the asset matters here.
  const images = new Map(ids.map((id) => [id, { asset: new AssetRecord(id), width: 0, height: 0 }]));
  const oldFaults = findFaults(original.document).length;

  const editor = new TestEditor(empty);
  editor.run(() => pasteFragment(fragment, { images }));
  // Faults that the source already had may be copied along, so the result is only checked if there
  // were none.
  if (!oldFaults) assertSame(findFaults(editor.document).join(), "", "The paste");
  assertSame(textOf(editor), text, "The paste");
  assertSame(levelsIn(editor), levelsIn(original), "The outline");
  const saved = editor.save();
  assertSame(textOf(new TestEditor(saved)), text, "The saved file");
  return saved;
}

/** Returns the levels of the visible headings, without titles. */
function levelsIn({ document }: TestEditor): string {
  const headings = document.paragraphs.headings.filter(({ effectiveGlyphNode: mark }) => !mark.effectiveDel);
  // A level set on the paragraph wins, even 0, because `??` only passes over null and undefined.
  // Otherwise the name of the style decides.
  return headings
    .map(({ outlineLvl, styleId = "" }) => outlineLvl ?? headingLevelOf(document.styles.getById(styleId)?.name ?? ""))
    .filter((level) => level !== undefined)
    .join(" ");
}
