/*
 * Runs the file functions against real files in a temporary folder that is created before each
 * test and removed after it. Failures come back as results with an `error.code`, so the tests
 * compare values instead of catching exceptions. Node's synchronous functions prepare the files
 * and inspect what was written, which keeps the checks independent of the functions under test.
 */
import { execFileSync } from "node:child_process";
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { DocumentKind } from "@zorvy/constants";
import { platformFlags } from "@zorvy/utils";
import { afterEach, beforeEach, expect, test } from "vitest";
import { FileSystem } from "./FileSystem.ts";

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "file-system-"));
});
afterEach(() => rmSync(folder, { recursive: true }));

const at = (name: string) => join(folder, name);

test("reads files up to a size limit, and distinguishes missing files from damaged ones", async () => {
  writeFileSync(at("text"), "привет");
  writeFileSync(at("empty"), "");
  // The limit counts bytes, not characters: six Cyrillic letters take two bytes each in UTF-8, so
  // a limit of 12 just suffices and 11 doesn't.
  expect(await FileSystem.readText(at("text"), { maxBytes: 12 })).toEqual({ ok: true, payload: "привет" });
  expect(await FileSystem.readText(at("text"), { maxBytes: 11 })).toMatchObject({ error: { code: "FILE_TOO_LARGE" } });
  expect(await FileSystem.readBuffer(at("missing"))).toMatchObject({ error: { code: "FILE_NOT_FOUND" } });
  expect(await FileSystem.readBuffer(folder)).toMatchObject({ error: { code: "FILE_IS_DIRECTORY" } });
  if (!platformFlags.isWindows) {
    // Opening a pipe like a file would wait for another program to write to it.
    execFileSync("mkfifo", [at("pipe")]);
    expect(await FileSystem.readBuffer(at("pipe"))).toMatchObject({ error: { code: "UNSUPPORTED_FORMAT" } });
  }
  // An empty file exists but isn't valid JSON, so it counts as damaged, not as missing.
  expect(await FileSystem.readJson(at("empty"))).toMatchObject({ error: { code: "FILE_CORRUPTED" } });
  await FileSystem.writeJson(at("json"), { a: 1 });
  expect(readFileSync(at("json"), "utf8")).toBe('{\n  "a": 1\n}');
  const options = {
    atomicWrite: false,
    space: 0,
    // `JSON.stringify` first calls this with an empty key and the whole object, which must be
    // returned unchanged for its fields to be visited.
    replacer: (key: string, value: unknown) => (key === "b" ? 2 : value),
  };
  expect(await FileSystem.writeJson(at("json"), { b: 1 }, options)).toEqual({ ok: true });
  expect(readFileSync(at("json"), "utf8")).toBe('{"b":2}');
});

test("renames a file, but never replaces another one", async () => {
  writeFileSync(at("a"), "a");
  writeFileSync(at("b"), "b");
  // A plain POSIX rename would silently replace `b`, so its contents are compared afterwards too.
  expect(await FileSystem.rename(at("a"), at("b"))).toMatchObject({ error: { code: "FILE_ALREADY_EXISTS" } });
  expect(await FileSystem.rename(at("a"), at("c"))).toMatchObject({ ok: true });
  expect([existsSync(at("a")), readFileSync(at("b"), "utf8"), readFileSync(at("c"), "utf8")]).toEqual([
    false,
    "b",
    "a",
  ]);
});

test("returns the name, extension and document kind of a path", () => {
  expect(FileSystem.pathInfo("/a/Отчёт.v2.DOCX")).toEqual({
    name: "Отчёт.v2.DOCX",
    ext: "DOCX",
    kind: DocumentKind.DOC,
  });
  // A leading dot starts a name, not an extension, so there is no document kind either.
  expect(FileSystem.pathInfo("/a/.xlsx")).toEqual({ name: ".xlsx", ext: "", kind: undefined });
  // The extension takes precedence over the given kind: "xlsx" yields a spreadsheet type although
  // `DOC` is passed.
  const types = ["doc", "DOCX", "xlsx"].map((extension) => FileSystem.getMimeType(extension, DocumentKind.DOC));
  expect(types).toEqual([
    "application/msword",
    expect.stringMatching(/word.*document$/),
    expect.stringMatching(/spreadsheetml.sheet$/),
  ]);
});
