/*
 * Checks on a real disk how the application gets its lock and a private folder when the usual
 * place can't be used. Every test works in its own temporary folder.
 */
import { chmodSync, mkdirSync, readdirSync, statSync, symlinkSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import { temporaryFolder } from "../testing/temporaryFolder.ts";
import { App } from "./App.ts";
import { createFallbackFolder } from "./createFallbackFolder.ts";

afterEach(() => vi.unstubAllEnvs());

test("the application gets its lock even if the user's folder isn't writable", () => {
  const folder = temporaryFolder();
  // No folder can be created below a regular file, which makes "file" unusable for settings.
  writeFileSync(join(folder, "file"), "");
  vi.stubEnv("TMPDIR", folder);
  const start = (settings: string) => {
    vi.stubEnv("XDG_CONFIG_HOME", join(folder, settings));
    const app = new App();
    app.name = "editor";
    // Locks are held until the test ends, so the second start of each pair finds the first one's
    // lock, also in the fallback folder.
    onTestFinished(() => app.releaseInstanceLock());
    return [app.acquireInstanceLock({ startsBrowser: false }), !!app.storageFailure];
  };
  const starts = ["file", "file", "settings", "settings"].map(start);
  expect(starts).toEqual([
    [true, true],
    [false, true],
    [true, false],
    [false, false],
  ]);
});

test("the replacement for an unwritable folder belongs to the user alone", () => {
  const folder = temporaryFolder();
  // Tried in this order: no folder, a file with the wanted name, a link with that name, and
  // finally a usable place.
  const places = ["missing", "taken", "linked", "free"].map((name) => join(folder, name));
  const [, taken, linked, free] = places as [string, string, string, string];
  const name = `editor-${process.getuid?.()}`;
  for (const place of [taken, linked, free]) mkdirSync(place);
  writeFileSync(join(taken, name), "");
  symlinkSync(free, join(linked, name));
  expect(createFallbackFolder("editor", places)).toBe(join(free, name));
  // Opened to everyone, the existing folder must be reused and return to 0o700.
  chmodSync(join(free, name), 0o777);
  createFallbackFolder("editor", places);
  expect([statSync(join(free, name)).mode & 0o777, readdirSync(free)]).toEqual([0o700, [name]]);
  expect(() => createFallbackFolder("editor", [taken])).toThrow();
});
