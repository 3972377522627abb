/*
 * Checks how `recentLocation` splits a path into root and trail, with POSIX and Windows rules on
 * whatever system runs the tests. The rows include a sibling folder whose name only begins like
 * the root, and letter case.
 */
import { posix, win32 } from "node:path";
import { expect, test } from "vitest";
import { recentLocation } from "./recentLocation.ts";

test.each([
  ["/home/a/Docs/x.docx", "documents", ""],
  ["/home/a/Docs/2026/May/x.docx", "documents", "/2026/May"],
  ["/home/a/Docs old/x.docx", null, "/home/a/Docs old"],
  ["/home/a/docs/x.docx", null, "/home/a/docs"],
  ["C:\\USERS\\a\\docs\\May\\x.docx", "documents", "\\May"],
  ["C:\\x.docx", null, "C:\\"],
])("%s is in the folder %s, at %j", (path, root, trail) => {
  const isWindows = path.startsWith("C:");
  const roots = [["documents", isWindows ? "C:\\Users\\a\\Docs" : "/home/a/Docs"]] as const;
  expect(recentLocation(path, roots, isWindows ? win32 : posix, isWindows)).toEqual({ root, trail });
});
