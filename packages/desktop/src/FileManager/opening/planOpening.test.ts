/*
 * Checks opening plans against real files on disk, in a new temporary folder for each case. One
 * table holds files that open, the other files that are refused, and names and contents often
 * disagree so that both influences on the plan are exercised.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { DocumentKind } from "@zorvy/constants";
import { ArchiveWriter } from "@zorvy/core-contracts";
import { afterEach, beforeEach, expect, test } from "vitest";
import type { OpenStages } from "../../openMetrics/OpenStages.ts";
import { planOpening } from "./planOpening.ts";

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "plan-"));
});
afterEach(() => rmSync(folder, { recursive: true }));

const { DOC, XLS } = DocumentKind;
const archiveOf = (path: string) => {
  const writer = new ArchiveWriter();
  return Buffer.concat([...writer.add(path, [Buffer.from("<a/>")]), ...writer.finish()]);
};
const workbook = archiveOf("xl/workbook.xml");
const compoundFile = Buffer.from("d0cf11e0a1b11ae1", "hex");
/**
 * The signature followed by the UTF-16 stream name is enough here, because the plan searches the
 * raw bytes and parses no directory.
 */
const protectedFile = Buffer.concat([compoundFile, Buffer.from("EncryptedPackage", "utf16le")]);

test.each([
  ["report.DOCX", archiveOf("word/document.xml"), { kind: DOC }],
  // The worker detects that the extension is wrong.
  ["table.doc", workbook, { kind: DOC }],
  ["table.backup", workbook, { kind: XLS, data: workbook }],
])("%s opens", async (name, contents, plan) => {
  writeFileSync(join(folder, name), contents);
  const stages: OpenStages = {};
  expect(await planOpening(join(folder, name), stages)).toEqual({ ok: true, payload: plan });
  // The second stage ends only if the extension gives no kind and the whole file is read, which is
  // also when the plan carries data.
  expect([!!stages.probeDone, !!stages.sniffDone]).toEqual([true, "data" in plan]);
});

test.each([
  ["photos.zip", archiveOf("photo.jpg"), "UNSUPPORTED_FORMAT", "Такой формат"],
  ["photo.jpg", Buffer.from("photo"), "UNSUPPORTED_FORMAT", "Такой формат"],
  ["protected.docx", protectedFile, "FILE_PASSWORD_PROTECTED"],
  ["protected.doc", protectedFile, "FILE_PASSWORD_PROTECTED"],
  ["renamed.docx", compoundFile, "UNSUPPORTED_FORMAT", "Он сохранён в старом формате"],
  ["text.docx", Buffer.from("text"), "UNSUPPORTED_FORMAT", "внутри что-то другое"],
  ["empty.docx", Buffer.alloc(0), "UNSUPPORTED_FORMAT", "Он пустой"],
  ["folder.docx", undefined, "FILE_IS_DIRECTORY"],
  ["missing/file.docx", undefined, "FILE_NOT_FOUND"],
])("%s is refused", async (name, contents, code, why = "") => {
  const path = join(folder, name);
  // An empty buffer is still truthy, so the empty file gets written. Without contents, only the
  // folder case creates something, and the missing path lacks even its parent.
  if (contents) writeFileSync(path, contents);
  else if (code === "FILE_IS_DIRECTORY") mkdirSync(path);
  const message = expect.stringContaining(why);
  expect(await planOpening(path)).toMatchObject({ ok: false, error: { code, message, context: { path } } });
});
