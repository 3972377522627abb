/*
 * Checks the order in which the context looks for values: overrides, then the document, then the
 * defaults. It opens a document with one bookmark and a section numbered in roman numerals from 4,
 * and builds contexts with and without a node.
 */
import "@zorvy/mapper/testing";
import { openEditor } from "@zorvy/document-editor/testing";
import { fileStore } from "@zorvy/document-editor/view";
import { evaluateInstruction } from "@zorvy/zizove";
import { expect, test } from "vitest";
import { fieldEvaluationContext } from "./fieldEvaluationContext.ts";

test("an override takes precedence over the document's value, also for a single bookmark", async () => {
  const bookmark = '<w:bookmarkStart w:id="1" w:name="there"/><w:bookmarkEnd w:id="1"/>';
  const section = '<w:sectPr><w:pgNumType w:fmt="lowerRoman" w:start="4"/></w:sectPr>';
  const { document } = await openEditor(`<w:p>${bookmark}</w:p>${section}`);
  const [node] = [...document.sections[0]!.stableChildren];
  const own = fieldEvaluationContext(node);
  expect([own.getPageNumber(), own.getPageNumberStyle().fmt]).toEqual([4, "lowerRoman"]);

  // No style is overridden, so the section's "lowerRoman" stays. Its start of 4 must not shift the
  // given page number: the result is 7.
  const context = fieldEvaluationContext(node, {
    pageNumber: 7,
    locale: "en-US",
    bookmarks: { mine: { kind: "success", pageNumber: 12 } },
  });
  expect([context.getPageNumber(), context.getPageNumberStyle().fmt, context.getLocale(context)]).toEqual([
    7,
    "lowerRoman",
    "en-US",
  ]);
  // The document has no bookmark "mine", so success proves that the evaluation uses the override.
  expect(evaluateInstruction("PAGEREF mine", context)).toMatchObject({ status: "success" });
  // With a start of 5, page 2 becomes 2 - 1 + 5 = 6 and the bookmark's page 3 becomes 7.
  const pageNumberStyle = { fmt: "decimal", start: 5 };
  const later = fieldEvaluationContext(undefined, {
    pageNumber: 2,
    pageNumberStyle,
    bookmarks: { mine: { kind: "success", pageNumber: 3, pageNumberStyle } },
  });
  expect([later.getPageNumber(), later.resolveBookmarkPage!("mine")]).toMatchObject([6, { pageNumber: 7 }]);
  // "constructor" is a member of every object, but not a bookmark.
  const kinds = ["there", "constructor"].map((name) => context.resolveBookmarkPage!(name).kind);
  expect(kinds).toEqual(["layoutUnavailable", "bookmarkNotFound"]);

  // With no document open there is nothing to search, which is reported as a missing layout and
  // not as a missing bookmark.
  fileStore.document = undefined;
  expect(fieldEvaluationContext(undefined).resolveBookmarkPage!("there").kind).toBe("layoutUnavailable");
});
