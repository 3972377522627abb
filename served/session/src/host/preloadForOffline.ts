import { fontRegistry } from "@zorvy/graphics";
import { sleep } from "@zorvy/utils";
import { listPageFiles } from "../serviceWorker/listPageFiles.ts";
import { appSettings } from "../settings/AppSettings.ts";

/** Time before preloading begins, so that it doesn't slow down the start. */
const START_DELAY_MS = 1000;
const RETRY_MS = 5000;

/**
 * Preloads everything that the web page would otherwise load on first use, so that it also works offline: all code,
 * which the browser caches, the fonts of the rest of the document, and their other faces. Code comes first: without a
 * font, text is still readable, but without its code a menu doesn't open.
 */
export async function preloadForOffline(loadFonts: () => Promise<void>, signal: AbortSignal): Promise<void> {
  await sleep(START_DELAY_MS, signal);
  await new Promise((resolve) => requestIdleCallback(resolve));
  await loadCode(signal);
  await loadFonts();
  await fontRegistry.loadOtherFaces();
  performance.mark("zorvy:loadedForLater");
}

async function loadCode(signal: AbortSignal): Promise<void> {
  const site = new URL("../", appSettings().baseUrl);
  const list = await load(new URL("assets/files.json", site), { signal, cache: "no-cache" });
  if (!list) return;
  const page = location.pathname.slice(site.pathname.length);
  const loaded = new Set(performance.getEntriesByType("resource").map(({ name }) => name));
  const files = listPageFiles(page, JSON.parse(await list.text())).map((file) => new URL(file, site));
  // One at a time, to leave bandwidth for the web page's own requests.
  for (const file of files) {
    if (!loaded.has(file.href)) await load(file, { signal });
    loaded.add(file.href);
  }
}

/** Retries until there is a response. Returns `undefined` for an error response. */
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
