/*
 * Checks how pages claim, keep and release a tab id through web locks, against browser globals
 * that are stubbed anew for each test. Pages opened within one test share these globals, so they
 * compete for the same stored id. Destroying a page releases its lock, which lets another page or
 * a replacement take the id.
 */
import { logger } from "@zorvy/signals";
import { withResolvers } from "@zorvy/utils";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { createTabGlobals } from "../testing/createTabGlobals.ts";
import { StableTabIdService } from "./StableTabIdService.ts";
import { TabLivenessService } from "./TabLivenessService.ts";

beforeEach(() => {
  for (const [name, value] of Object.entries(createTabGlobals())) vi.stubGlobal(name, value);
});
afterEach(() => vi.unstubAllGlobals());

function openPage(): StableTabIdService {
  const page = new StableTabIdService();
  page.runInit();
  return page;
}

it("a web page gets an id even if the browser's storage is unavailable", async () => {
  vi.spyOn(logger, "warn").mockReturnValue();
  // Reading the stored id now throws, so the page falls back to a random id without requesting a
  // lock.
  vi.stubGlobal("sessionStorage", undefined);
  const page = openPage();
  expect(await page.ready).toBe(page.stableTabId);
  page.destroy();
});

it("a web page keeps its id when it is reloaded, but not when its tab is duplicated, and open tabs can be listed", async () => {
  const liveness = new TabLivenessService();
  const first = openPage();
  const id = await first.ready;
  expect(first.stableTabId).toBe(id);

  // Opened before the first page is destroyed, so its lock request has to wait; the release must
  // come within 500 ms, or it would take a new id.
  const reloaded = openPage();
  first.destroy();
  expect(await reloaded.ready).toBe(id);

  const duplicate = openPage();
  const other = await duplicate.ready;
  expect(other).not.toBe(id);
  expect(await liveness.getAliveTabIds()).toEqual(new Set([id, other]));

  reloaded.destroy();
  const work = withResolvers();
  // Locks are released asynchronously, so this polls until the id is free; the successful call
  // then holds it until `work` resolves.
  await expect.poll(() => liveness.replaceTab(id, work.promise)).toBe(true);
  expect([await liveness.replaceTab(id, work.promise), await liveness.replaceTab(other, work.promise)]).toEqual([
    false,
    false,
  ]);
  work.resolve();
  await expect.poll(() => liveness.replaceTab(id, work.promise)).toBe(true);
  duplicate.destroy();
});

it("a web page counts as open even if the browser grants its lock late", async () => {
  const { locks } = navigator;
  // Bound before the spy is installed, so that the mock can call the real method instead of
  // itself.
  const request = locks.request.bind(locks) as (...given: unknown[]) => Promise<unknown>;
  vi.spyOn(locks, "request").mockImplementation(async (...given: unknown[]) => {
    const { signal } = given[1] as LockOptions;
    // Grant the lock only after the web page has stopped waiting for its old id.
    if (signal) await new Promise((_, reject) => signal.addEventListener("abort", () => reject(signal.reason)));
    return request(...given);
  });
  const page = openPage();
  const id = await page.ready;
  expect(await new TabLivenessService().getAliveTabIds()).toEqual(new Set([id]));
  page.destroy();
});
