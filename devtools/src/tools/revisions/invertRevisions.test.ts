/*
 * Checks `invertRevisions` on a paragraph with one insertion and one deletion by different
 * authors. The saved XML is compared after inverting everything, after inverting a single
 * revision, and after undoing both.
 */
import "@zorvy/mapper/testing";
import { openEditor } from "@zorvy/document-editor/testing";
import { expect, test } from "vitest";
import { invertRevisions } from "./invertRevisions.ts";

test("inverting revisions swaps insertions and deletions, and inverting them twice changes nothing", async () => {
  const marked = (tag: string, text: string, author: string) => {
    // WordprocessingML keeps deleted text in `delText`, so the tag decides the element.
    const content = tag === "del" ? `<w:delText>${text}</w:delText>` : `<w:t>${text}</w:t>`;
    return `<w:${tag} w:id="1" w:author="${author}" w:date="2026-01-02T03:04:00Z"><w:r>${content}</w:r></w:${tag}>`;
  };
  const editor = await openEditor(`<w:p>${marked("ins", "new", "Анна")}${marked("del", "old", "Борис")}</w:p>`);
  const before = editor.savedBody;
  const { revisions } = editor.document;
  // Revisions are found by author, since the test doesn't assume which ids they get in the model.
  const idOf = (name: string) => [...revisions.revisions].find(([, { author }]) => author.name === name)![0];

  editor.run(() => invertRevisions());
  expect(editor.savedBody).toMatch(/<w:del [^>]*Анна.*new.*<w:ins [^>]*Борис.*old/);
  // With an id, only that revision flips back, and the other one stays inverted.
  editor.run(() => invertRevisions(idOf("Борис")));
  expect(editor.savedBody).toMatch(/<w:del [^>]*Анна.*new.*<w:del [^>]*Борис.*old/);
  editor.run(() => invertRevisions(idOf("Борис")));
  editor.run(() => invertRevisions());
  // Each inversion has now been applied twice, so the XML has to match exactly, authors and dates
  // included.
  expect(editor.savedBody).toBe(before);
});
