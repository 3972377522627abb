import type { PackageSnapshot } from "@zorvy/core-contracts";
import { AssetRecord } from "@zorvy/graphics";
import { headingLevelOf } from "@zorvy/zizove";
import { contentIn } from "../clipboard/copy/contentIn.ts";
import { copyRangesToModelFragment } from "../clipboard/copy/copyRanges.ts";
import { toHtml } from "../clipboard/copy/toHtml.ts";
import { toPlainText } from "../clipboard/copy/toPlainText.ts";
import type { Fragment } from "../clipboard/Fragment.ts";
import { pasteFragment } from "../clipboard/paste/pasteFragment.ts";
import { contentOf } from "../typing/deleteRange.ts";
import { findFaults } from "./findFaults.ts";
import { assertSame, TestEditor } from "./openEditor.ts";

/**
 * Copies all of a document into an empty one, and returns the saved package of that. Its images are named as the source
 * names them. Throws where the text of the body isn't the same, before or after the save.
 */
export function pasteWhole(source: PackageSnapshot, empty: PackageSnapshot): PackageSnapshot {
  const allOf = ({ document }: TestEditor) => contentIn([contentOf(document)]);
  const textOf = (editor: TestEditor) => toPlainText(allOf(editor)).trimEnd();
  const original = new TestEditor(source);
  const text = textOf(original);
  toHtml(allOf(original))({});
  const fragment: Fragment = JSON.parse(JSON.stringify(copyRangesToModelFragment([contentOf(original.document)])));
  const ids: string[] = Object.values(fragment.source!.relationships).flatMap(({ content }) => content?.id ?? []);
  const images = new Map(ids.map((id) => [id, { asset: new AssetRecord(id), width: 0, height: 0 }]));
  const oldFaults = findFaults(original.document).length;

  const editor = new TestEditor(empty);
  editor.run(() => pasteFragment(fragment, { images }));
  if (!oldFaults) assertSame(findFaults(editor.document).join(), "", "The paste");
  assertSame(textOf(editor), text, "The paste");
  assertSame(levelsIn(editor), levelsIn(original), "The outline");
  const saved = editor.save();
  assertSame(textOf(new TestEditor(saved)), text, "The saved file");
  return saved;
}

/** The levels of the headings that are shown, without titles. */
function levelsIn({ document }: TestEditor): string {
  const headings = document.paragraphs.headings.filter(({ effectiveGlyphNode: mark }) => !mark.effectiveDel);
  return headings
    .map(({ outlineLvl, styleId = "" }) => outlineLvl ?? headingLevelOf(document.styles.getById(styleId)?.name ?? ""))
    .filter((level) => level !== undefined)
    .join(" ");
}
