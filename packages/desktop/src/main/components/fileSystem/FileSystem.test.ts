/*
 * Exercises the file helpers against real files in a temporary folder, which is made anew for each
 * test and removed after it. Failures are expected as results that carry a code, not as
 * exceptions. Packages are built and reopened in memory, and the checks of paths, types and XML
 * decoding need no file at all.
 */
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { DocumentKind } from "@zorvy/constants";
import { afterEach, beforeEach, expect, test } from "vitest";
import { decodeXmlText } from "./decodeXmlText.ts";
import { FileSystem } from "./FileSystem.ts";
import { isUnsafeArchivePath } from "./isUnsafeArchivePath.ts";

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "file-system-"));
});
afterEach(() => rmSync(folder, { recursive: true }));

const at = (name: string) => join(folder, name);

test("reads files up to a limit, and tells missing ones from broken ones", async () => {
  writeFileSync(at("text"), "привет");
  writeFileSync(at("empty"), "");
  // Six Cyrillic letters take two bytes each in UTF-8, so a limit of 12 bytes just admits the text
  // and 11 refuses it.
  expect(await FileSystem.readText(at("text"), { maxBytes: 12 })).toEqual({ ok: true, payload: "привет" });
  expect(await FileSystem.readText(at("text"), { maxBytes: 11 })).toMatchObject({ error: { code: "FILE_TOO_LARGE" } });
  expect(await FileSystem.readBuffer(at("missing"))).toMatchObject({ error: { code: "FILE_NOT_FOUND" } });
  expect(await FileSystem.readBuffer(folder)).toMatchObject({ error: { code: "FILE_IS_DIRECTORY" } });
  expect(await FileSystem.readJson(at("empty"))).toMatchObject({ error: { code: "FILE_CORRUPTED" } });
  await FileSystem.writeJson(at("json"), { a: 1 });
  expect(readFileSync(at("json"), "utf8")).toBe('{\n  "a": 1\n}');
});

test("renames a file, but never over another one", async () => {
  writeFileSync(at("a"), "a");
  writeFileSync(at("b"), "b");
  expect(await FileSystem.rename(at("a"), at("b"))).toMatchObject({ error: { code: "FILE_ALREADY_EXISTS" } });
  expect(await FileSystem.rename(at("a"), at("c"))).toMatchObject({ ok: true });
  expect([existsSync(at("a")), readFileSync(at("b"), "utf8"), readFileSync(at("c"), "utf8")]).toEqual([
    false,
    "b",
    "a",
  ]);
});

test("builds packages and reads them back", async () => {
  // Six million bytes exceed the builder's 4 MiB limit for whole entries, so the picture goes in
  // as six pieces of up to 1 MiB. The values wrap at 256, as a Uint8Array keeps only the low eight
  // bits.
  const picture = new Uint8Array(6_000_000).map((_, index) => index * 7919);
  const builder = await FileSystem.documentBuilder();
  builder.addFile("word/document.xml", "<текст/>");
  builder.addFile("word/media/image1.png", picture);
  const packed = Buffer.concat(await builder.generateDocument());
  expect(await FileSystem.fileTypeFromBuffer(packed)).toMatchObject({ ext: "zip" });

  const opened = await FileSystem.readDocument(packed, "a.docx");
  if (!opened.ok) throw opened.error;
  const { files } = opened.payload;
  expect([...files.keys()]).toEqual(["word/document.xml", "word/media/image1.png"]);
  expect(await files.get("word/document.xml")!.read(100)).toMatchObject({ payload: Buffer.from("<текст/>") });
  const image = files.get("word/media/image1.png")!;
  const inflated = await image.read(picture.length);
  expect(inflated.ok && Buffer.from(picture).equals(inflated.payload)).toBe(true);
  expect(await image.read(picture.length - 1)).toMatchObject({ error: { code: "FILE_TOO_LARGE" } });
  // The list of entries stands at the end of a ZIP archive, so the first 500 bytes alone can't be
  // opened.
  expect(await FileSystem.readDocument(packed.subarray(0, 500), "cut.docx")).toMatchObject({
    error: { code: "FILE_CORRUPTED", context: { path: "cut.docx" } },
  });
});

test("tells what a path stands for", () => {
  expect(FileSystem.pathInfo("/a/Отчёт.v2.DOCX")).toEqual({
    name: "Отчёт.v2.DOCX",
    ext: "DOCX",
    kind: DocumentKind.DOC,
  });
  // A leading dot begins a name, not an extension, and without an extension there is no kind.
  expect(FileSystem.pathInfo("/a/.xlsx")).toEqual({ name: ".xlsx", ext: "", kind: undefined });
  expect(FileSystem.getMimeType("doc", DocumentKind.DOC)).toBe("application/msword");
  expect(FileSystem.getMimeType("odt", DocumentKind.XLS)).toMatch(/spreadsheetml/);
});

test("archive paths that lead out of their folder are unsafe", () => {
  const unsafe = ["", "/a", "\\a", "C:\\a", "c:/a", "a/../b", "a\\..\\b", "a\0b", ".."];
  // Two dots within a longer name don't mean the parent folder, and c:a has no separator after its
  // colon, so neither rule catches them.
  const safe = ["word/document.xml", "./a", "a/b..c", "c:a"];
  expect(unsafe.filter((path) => !isUnsafeArchivePath(path))).toEqual([]);
  expect(safe.filter(isUnsafeArchivePath)).toEqual([]);
});

test("decodes XML parts by their first bytes", () => {
  const utf16 = (text: string) => Buffer.from(text, "utf16le");
  // The decoder drops the first mark, and the function the second.
  expect(decodeXmlText(Buffer.from("\uFEFF\uFEFF<я/>"))).toBe("<я/>");
  expect(decodeXmlText(utf16("\uFEFF<я/>"))).toBe("<я/>");
  // Without a mark, the bytes 3C 00 reveal little-endian text; swapped to 00 3C, they reveal
  // big-endian.
  expect(decodeXmlText(utf16("<?xml?>"))).toBe("<?xml?>");
  expect(decodeXmlText(utf16("<я/>").swap16())).toBe("<я/>");
  // The missing second byte matches no signature, so UTF-8 is used.
  expect(decodeXmlText(new Uint8Array([0x3c]))).toBe("<");
});
