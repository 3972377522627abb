/*
 * Tables of names and expected results for the file name rules: the issue reported on each
 * platform, the completion or rejection of a typed name, and the place where an extension starts.
 */
import { expect, it } from "vitest";
import {
  type FileNameIssue,
  fileNameIssue,
  type NamePlatform,
  splitExtension,
  validateFileName,
  withExtension,
} from "./fileName.ts";

// The length limit of 255 depends on the platform's unit. "ж" is one UTF-16 unit but two UTF-8
// bytes, so 255 of them fit on Windows, while 128 make 256 bytes and are too long on posix.
it.each<[NamePlatform, string, FileNameIssue | undefined]>([
  ["windows", "  ", "empty"],
  ["windows", "a?.docx", "invalid-chars"],
  ["windows", "a\tb", "invalid-chars"],
  ["windows", "aux.docx", "reserved"],
  ["windows", "Com1", "reserved"],
  ["windows", "console", undefined],
  ["windows", "report.", "trailing-dot-or-space"],
  ["windows", "ж".repeat(255), undefined],
  ["windows", "a".repeat(256), "too-long"],
  ["posix", "con.docx", undefined],
  ["posix", "a:b ", undefined],
  ["posix", "a/b", "invalid-chars"],
  ["posix", "ж".repeat(128), "too-long"],
])("on %s, %j has the issue %s", (platform, name, issue) => {
  expect(fileNameIssue(name, platform)).toBe(issue);
});

// Outer spaces and final dots are removed before the extension is added. ".profile" has no
// extension, so nothing is appended to "notes".
it.each([
  [" summary . ", "Q3.docx", "summary.docx"],
  ["notes.DOCX", "Draft.docx", "notes.DOCX"],
  ["notes.txt", "Draft.docx", "notes.txt.docx"],
  ["notes", ".profile", "notes"],
])("completes the typed name %j for the file %s", (typed, current, name) => {
  expect(validateFileName(typed, current)).toEqual({ ok: true, name });
});

// The length is checked after the extension is added: 251 letters and ".docx" make 256 bytes.
it.each([
  [" . ", "empty"],
  ["a:b", "invalid-chars"],
  [".hidden", "leading-dot"],
  ["nul", "reserved"],
  ["LPT1.backup", "reserved"],
  ["a".repeat(251), "too-long"],
])("rejects the typed name %j", (typed, issue) => {
  expect(validateFileName(typed, "Q3.docx")).toEqual({ ok: false, issue });
});

// A doubled extension is removed only if both are the same, ignoring case, so "Акт.doc.docx" stays
// whole.
it.each([
  ["Акт от 12.05.2026", "Акт от 12.05.2026.docx"],
  ["y.xlsx", "y.xlsx.docx"],
  [".docx", ".docx.docx"],
  ["Акт.DOCX", "Акт.DOCX"],
  ["Акт.doc", "Акт.doc"],
  ["Акт.DOCX.docx", "Акт.DOCX"],
  ["Акт.doc.docx", "Акт.doc.docx"],
])("the typed name %j results in the file name %j", (name, file) => {
  expect(withExtension(name, [".docx", ".doc"])).toBe(file);
});

it("splits a name before its last extension", () => {
  expect(["a.b.docx", ".docx", "a"].map(splitExtension)).toEqual([
    { stem: "a.b", ext: ".docx" },
    { stem: ".docx", ext: "" },
    { stem: "a", ext: "" },
  ]);
});
