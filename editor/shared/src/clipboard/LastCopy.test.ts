/*
 * Checks how a remembered copy gets the editor's own format back on paste. Each case stores a copy
 * under "id1", then compares the completed paste with the pasted forms, which gain `lmScrivo` only
 * if they are recognized.
 */
import { service } from "@zorvy/signals";
import { afterEach, expect, test } from "vitest";
import { pasteEvents } from "../input/PasteEvents.ts";
import { type CopiedForms, lastCopy, withCopyId } from "./LastCopy.ts";

afterEach(() => service.destroy());

const page = async (body: string) => `<html><body>${body}</body></html>`;

// Pasted HTML is decided by the id alone, even for a plain paste. Without HTML, equal text counts
// only if the paste is plain or the copy had no HTML: "5\r\n6" matches "5\n6" once the returns are
// removed.
test.each<[string, Partial<CopiedForms>, object, isPlain: boolean, isOwn: boolean]>([
  ["the same HTML", { html: page("<p>5</p>") }, { html: '<p data-copy="id1">5</p>', plainText: "5" }, false, true],
  ["the same text of another program", { html: page("<p>5</p>") }, { plainText: "5" }, false, false],
  ["only the text, because it is pasted as plain text", { html: page("<p>5</p>") }, { plainText: "5" }, true, true],
  ["text with the line breaks of the system", { plainText: "5\n6" }, { plainText: "5\r\n6" }, false, true],
  ["other HTML with the same text", { html: page("<p>5</p>") }, { html: "<p>5</p>", plainText: "5" }, true, false],
  ["a picture that was copied elsewhere", { plainText: undefined }, { image: new Blob(["a"]) }, false, false],
])("the editor recognizes only its own copy when it is pasted: %s", async (_, copied, pasted, isPlain, isOwn) => {
  // With `mayRead` true, `remember` would store nothing and no case could be recognized.
  service.mock(pasteEvents, { mayRead: false });
  const forms = { plainText: "5", lmScrivo: Promise.resolve("own"), ...copied };
  lastCopy.remember("id1", withCopyId(forms, "id1"));
  expect(await lastCopy.complete(pasted, isPlain)).toEqual({ ...pasted, ...(isOwn && { lmScrivo: "own" }) });
});

test("a copied picture without HTML gets HTML with the id of the copy", async () => {
  const { html } = withCopyId({ png: new Blob(["a"]), lmScrivo: Promise.resolve("") }, "id1");
  // No `imageSize` is given, so the tag has no width or height.
  expect(await html).toContain('<img data-copy="id1" src="data:image/png;base64,YQ==">');
});
