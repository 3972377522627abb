/*
 * Tests the recent documents against a registry that has only `loadKnownFiles`, with the methods
 * of `app` mocked. One test covers the folder a file is shown in; the other covers order, limit
 * and kinds, then the calls that update the desktop's list.
 */
import { join } from "node:path";
import { DocumentKind } from "@zorvy/constants";
import { app } from "@zorvy/desktop-shell";
import { err, ok, unwrap } from "@zorvy/utils";
import { expect, test, vi } from "vitest";
import type { FileSettings } from "../SettingsManager/FileSettings.ts";
import { listRecentFiles, refreshSystemRecent } from "./listRecentFiles.ts";

const registryOf = (loaded: unknown) => ({ loadKnownFiles: async () => loaded }) as FileSettings;

test("a file in the downloads folder is shown there, even if that is inside the documents folder", async () => {
  const folders = {
    home: "/home/a",
    desktop: "/home/a/Desktop",
    documents: "/home/a/Docs",
    downloads: "/home/a/Docs/New",
  };
  vi.spyOn(app, "path").mockImplementation((name) => folders[name as keyof typeof folders]);
  const known = ["/home/a/Docs/New/1.docx", "/home/a/Docs/2.docx"].map((path) => [path, { id: "", lastOpen: 1 }]);
  const listed = unwrap(await listRecentFiles(registryOf(ok(Object.fromEntries(known))), 2));
  expect(listed.map(({ location }) => location.root)).toEqual(["downloads", "documents"]);
  // Without this, `app.path` would keep returning these folders in the next test.
  vi.restoreAllMocks();
});

test("the latest documents are listed, and the five latest are passed to the recent files of the desktop", async () => {
  // The first digit is also the time of opening. `9.txt` is the latest but has no document kind,
  // so it is skipped without counting towards the limit.
  const names = ["1.docx", "7.XLSX", "9.txt", "3.doc", "2.docx", "6.docx", "5.docx", "4.docx"];
  const known = names.map((name) => [join("/files", name), { id: "", lastOpen: Number(name[0]) }]);
  // The name has no extension, so the kind comes from the registry entry.
  const workbook = [join("/files", "8"), { id: "", lastOpen: 8, kind: DocumentKind.XLS }];
  const listed = await listRecentFiles(registryOf(ok(Object.fromEntries([...known, workbook]))), 3);
  expect(unwrap(listed).map(({ name, kind }) => [name, kind])).toEqual([
    ["8", DocumentKind.XLS],
    ["7.XLSX", DocumentKind.XLS],
    ["6.docx", DocumentKind.DOC],
  ]);

  const files = registryOf(ok(Object.fromEntries(known)));
  const changes: string[] = [];
  vi.spyOn(app, "clearRecentDocuments").mockImplementation(async () => void changes.push("clear"));
  vi.spyOn(app, "addRecentDocument").mockImplementation(async (path) => void changes.push(/\d/.exec(path)![0]));
  // An unreadable registry changes nothing, hence the single `clear` below. The second call adds
  // the oldest of the five first, so 7 comes last.
  await refreshSystemRecent(registryOf(err("unreadable")));
  await refreshSystemRecent(files);
  expect(changes).toEqual(["clear", "3", "4", "5", "6", "7"]);
});
