import { readFile } from "node:fs/promises";
import { extname, join, resolve, sep } from "node:path";
import type { AppSettings } from "../settings/AppSettings.ts";

const MEDIA_TYPES: Readonly<Record<string, string>> = {
  ".css": "text/css",
  ".html": "text/html",
  ".js": "text/javascript",
  ".json": "application/json",
  ".svg": "image/svg+xml",
  ".wasm": "application/wasm",
  ".woff2": "font/woff2",
};

/** Returns a response with a file of the built web pages. The settings are written into an HTML file. */
export async function servePage(
  folder: string,
  { pathname }: URL,
  settings?: Omit<AppSettings, "baseUrl">,
): Promise<Response> {
  const path = resolve(join(folder, decodeURIComponent(pathname)));
  const content = path.startsWith(folder + sep) ? await readFile(path).catch(() => undefined) : undefined;
  if (!content) return new Response(null, { status: 404 });
  const type = extname(path);
  const headers = {
    "Content-Type": MEDIA_TYPES[type] ?? "application/octet-stream",
    // The service worker is in the folder of the build's files, but handles all web pages.
    "Service-Worker-Allowed": "/",
    // The names of these files change with their content.
    "Cache-Control": pathname.startsWith("/assets/") ? "max-age=31536000, immutable" : "no-cache",
  };
  return new Response(type === ".html" && settings ? withSettings(content.toString(), settings) : content, { headers });
}

function withSettings(page: string, settings: object): string {
  const written = JSON.stringify(settings).replaceAll("<", "\\u003c");
  return page.replace(
    "<head>",
    () => `<head><script>AppSettings = { baseUrl: new URL("./", location.href).href, ...${written} }</script>`,
  );
}
