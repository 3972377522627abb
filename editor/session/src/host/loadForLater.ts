import { fontRegistry } from "@zorvy/graphics";
import { sleep } from "@zorvy/utils";
import { filesOf } from "../serviceWorker/filesOf.ts";
import { appSettings } from "../settings/AppSettings.ts";

/** By then the start has ended. */
const REST_MS = 1000;
const RETRY_MS = 5000;

/**
 * Loads what a page otherwise loads on first use, when it may have no network: the fonts that the document needs elsewhere, their other
 * faces, and all code, which the browser keeps.
 */
export async function loadForLater(loadFonts: () => Promise<void>, signal: AbortSignal): Promise<void> {
  await sleep(REST_MS, signal);
  await new Promise((resolve) => requestIdleCallback(resolve));
  await loadFonts();
  await fontRegistry.loadOtherFaces();
  const site = new URL("../", appSettings().baseUrl);
  const list = await load(new URL("assets/files.json", site), { signal, cache: "no-cache" });
  if (!list) return;
  const page = location.pathname.slice(site.pathname.length);
  // One after another, as the page has more urgent requests.
  for (const file of new Set(filesOf(page, JSON.parse(await list.text())))) await load(new URL(file, site), { signal });
  performance.mark("zorvy:loadedForLater");
}

/** Tries until there is an answer. */
async function load(address: URL, options: RequestInit & { signal: AbortSignal }): Promise<Blob | undefined> {
  for (;;) {
    try {
      const response = await fetch(address, { ...options, priority: "low" });
      const content = await response.blob();
      return response.ok ? content : undefined;
    } catch {
      await sleep(RETRY_MS, options.signal);
    }
  }
}
