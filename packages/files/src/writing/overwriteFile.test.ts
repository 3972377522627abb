/*
 * Runs `overwriteFile` on real files in a temporary folder, made anew for each test, and replaces
 * only the flush of open files, to simulate a full disk or a drive that hangs. The teardown
 * restores timers and mocks, so a broken flush can't reach the next test.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { open } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { overwriteFile } from "./overwriteFile.ts";

let folder: string;
let path: string;
let source: string;
/** The `sync` method of open files. */
let sync: ReturnType<typeof vi.spyOn>;

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), "overwrite-"));
  [path, source] = [join(folder, "shared.docx"), join(folder, "copy.docx")];
  writeFileSync(path, "the old contents");
  writeFileSync(source, "new");
  // An open handle leads to the prototype that it shares with the handles `overwriteFile` opens
  // itself, so the spy affects those too.
  const file = await open(source);
  sync = vi.spyOn(Object.getPrototypeOf(file), "sync");
  await file.close();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true });
});

test("restores the old contents if the new ones can't be written completely", async () => {
  // Only the first flush fails, when "new" is already in the file. The flush during the restore is
  // real again.
  sync.mockRejectedValueOnce(Object.assign(new Error("full"), { code: "ENOSPC" }));
  expect(await overwriteFile(path, source)).toMatchObject({ error: { code: "DISK_FULL" } });
  expect(readFileSync(path, "utf8")).toBe("the old contents");
  expect(await overwriteFile(path, source)).toMatchObject({ payload: { size: 3n } });
  expect(readFileSync(path, "utf8")).toBe("new");
});

test("times out if a drive stops responding during the write", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  sync.mockReturnValue(new Promise(() => {}));
  const overwritten = overwriteFile(path, source);
  // Timers that fire before the flush hangs would test another step.
  await vi.waitUntil(() => sync.mock.calls.length);
  vi.runAllTimers();
  expect(await overwritten).toMatchObject({ error: { code: "OPERATION_TIMEOUT", context: { path } } });
});
