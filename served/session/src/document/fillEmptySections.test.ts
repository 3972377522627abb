/*
 * Damages a document by removing its paragraph or its whole section, opens the result twice and
 * checks that `fillEmptySections` repairs both copies identically.
 */
import "@zorvy/mapper/testing";
import { TestEditor, typeText } from "@zorvy/document-editor/testing";
import { type Chunk, writeChunk } from "@zorvy/zizove";
import { documentPackage } from "@zorvy/zizove/testing";
import { expect, it } from "vitest";
import { fillEmptySections } from "./fillEmptySections.ts";

it.each(["paragraph", "section"])("a document without any %s gets the same one in every web page", async (missing) => {
  const source = await documentPackage("<w:p/>");
  const { document } = new TestEditor(source);
  const [section] = document.sections;
  (missing === "section" ? section! : section!.firstChild!).removeSelf();
  // Both editors start from this one text, so a difference could come only from loading or from
  // the repair.
  const broken = JSON.stringify(writeChunk(document, { isShared: true }));
  const states = [1, 2].map(() => {
    const editor = new TestEditor(source, JSON.parse(broken) as Chunk);
    fillEmptySections(editor.document);
    // Taken before typing, so that only the repair is compared.
    const state = JSON.stringify(editor.state);
    editor.selectAt(0);
    typeText("a");
    // Shows that the added paragraph can be edited and is the only one.
    expect(editor.plainText).toBe("a¶");
    return state;
  });
  expect(states[1]).toBe(states[0]);
});
