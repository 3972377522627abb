/*
 * Checks, with `access` replaced by a function that fails, that a new file in a folder closed to
 * writing is refused under its own path.
 */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { checkTarget } from "./checkTarget.ts";

// Tests may run as an administrator, who can write to every folder.
vi.mock("node:fs/promises", async (importOriginal) => ({
  ...(await importOriginal<object>()),
  access: () => Promise.reject(new Error("EACCES")),
}));

test("a folder without write permission is reported with the path of the new file", async () => {
  const folder = mkdtempSync(join(tmpdir(), "target-"));
  const path = join(folder, "report.docx");
  // `stat` still works and finds no file, so the check goes on to the folder.
  const possible = await checkTarget(path);
  rmSync(folder, { recursive: true });
  expect(possible).toMatchObject({ ok: false, error: { code: "PERMISSION_DENIED_WRITE", context: { path } } });
});
