/*
 * Checks which recovery copies are offered after a restart. Three copies are written and marked as
 * offered, then one is opened, one is left alone and one fails to open. A second manager on the
 * same folder stands for the restarted application, as it knows only what is on disk.
 */
import { randomUUID } from "node:crypto";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { FileSystem } from "@zorvy/files";
import { ok, unwrap } from "@zorvy/utils";
import { afterEach, expect, test, vi } from "vitest";
import { AutoRecoverManager } from "./AutoRecoverManager.ts";

const folder = mkdtempSync(join(tmpdir(), "recovery-"));
// Vitest hoists this call above `folder`, so the path is read inside a function that runs later.
vi.mock("@zorvy/desktop-shell", async (importOriginal) => ({
  ...(await importOriginal<object>()),
  app: { path: () => folder },
}));
afterEach(() => rmSync(folder, { recursive: true }));

test("a recovery copy that was open when the application ended is offered again, and a postponed one isn't", async () => {
  const manager = new AutoRecoverManager();
  const write = async (displayName: string) => {
    const source = { kind: "draft", resourceId: randomUUID() } as const;
    const written = await manager.store.write(
      { version: 1, source, format: "docx", displayName, createdAt: Date.now() },
      async () => ok(true),
      (path, options) => FileSystem.writeText(path, displayName, options),
    );
    return unwrap(written).key;
  };
  const keys = [await write("opened"), await write("put off"), await write("not opened")] as const;
  for (const key of keys) await manager.store.noteOffer(key);
  expect(await manager.listNew()).toEqual([]);

  // Opening succeeds, so the manager withdraws the offer on disk. The `false` below leaves its
  // copy marked as offered.
  expect(await manager.restoreCopy(keys[0], async () => true)).toEqual(ok(true));
  expect(await manager.restoreCopy(keys[2], async () => false)).toEqual(ok(false));
  const afterRestart = await new AutoRecoverManager().listNew();
  expect(afterRestart.map(({ metadata }) => metadata.displayName)).toEqual(["opened"]);
});
