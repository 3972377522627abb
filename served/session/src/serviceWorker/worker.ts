import { withTimeout } from "@zorvy/utils";
import { listPageFiles } from "./listPageFiles.ts";
import { cacheIdOf, cacheNameOf, type WarmupReport, type WorkerCommand } from "./workerMessages.ts";

/**
 * Caches the files of the web pages, so that a web page can be reloaded offline. Doesn't cache documents. Because the
 * script is in the folder of the build's files, the server has to permit its use for the whole site
 * ("Service-Worker-Allowed").
 */

interface WorkerEvent extends Event {
  waitUntil(work: Promise<unknown>): void;
}

interface FetchEvent extends WorkerEvent {
  readonly request: Request;
  respondWith(response: Promise<Response>): void;
}

interface Page {
  readonly url: string;
  postMessage(message: unknown): void;
}

interface CommandEvent extends WorkerEvent {
  readonly data: WorkerCommand;
  readonly source: Page;
}

interface WorkerEvents {
  install: WorkerEvent;
  activate: WorkerEvent;
  fetch: FetchEvent;
  message: CommandEvent;
}

interface WorkerScope {
  readonly registration: { readonly scope: string };
  readonly clients: { claim(): Promise<void> };
  skipWaiting(): Promise<void>;
  addEventListener<Type extends keyof WorkerEvents>(type: Type, listener: (event: WorkerEvents[Type]) => void): void;
}

const MAX_RESPONSE_MS = 5000;

const scope = globalThis as unknown as WorkerScope;
/** The names of all files in this folder change with their content, so they never expire. */
const FILES = new URL("./", location.href).href;
const basePath = new URL(scope.registration.scope).pathname;
let isStopped = false;

scope.addEventListener("install", (event) => event.waitUntil(scope.skipWaiting()));
scope.addEventListener("activate", (event) => event.waitUntil(scope.clients.claim()));

scope.addEventListener("message", (event) => {
  if (event.data.type === "zorvy-sw:stop") isStopped = true;
  else event.waitUntil(warmUp(event.source, event.data.files));
});

scope.addEventListener("fetch", (event) => {
  const { request } = event;
  if (isStopped || request.method !== "GET") return;
  if (request.mode === "navigate") event.respondWith(answerPage(request));
  else if (request.url.startsWith(FILES)) event.respondWith(answerFile(request));
});

/** Prefers the server's version of a web page, and uses the cached one if the server doesn't respond in time. */
async function answerPage(request: Request): Promise<Response> {
  const answer = fetch(request);
  try {
    return await withTimeout(answer, MAX_RESPONSE_MS, () => new Error("The server takes too long"));
  } catch {
    return (await caches.match(pageKey(request.url))) ?? answer;
  }
}

async function answerFile(request: Request): Promise<Response> {
  const kept = await caches.match(request.url);
  if (kept) return kept;
  const response = await fetch(request);
  const [name] = await ownCaches();
  if (response.ok && name) await (await caches.open(name)).put(request.url, response.clone());
  return response;
}

/** Caches all files that the web page may need later. If none is missing, deletes the caches of earlier builds. */
async function warmUp(page: Page, loaded: readonly string[]): Promise<void> {
  const list = await (await fetch(`${FILES}files.json`, { cache: "no-cache" })).text();
  const name = cacheNameOf(basePath, await digest(list));
  const cache = await caches.open(name);
  const entry = new URL(page.url).pathname.slice(basePath.length);
  const needed = listPageFiles(entry, JSON.parse(list)).map((file) => new URL(basePath + file, location.href).href);
  let missing = Number(!(await keep(cache, page.url, pageKey(page.url))));
  // One at a time, to leave bandwidth for the web page's own requests.
  for (const file of new Set([...needed, ...loaded.filter((url) => url.startsWith(FILES))])) {
    if (!(await cache.match(file)) && !(await keep(cache, file))) missing++;
  }
  if (!missing) for (const old of await ownCaches()) if (old !== name) await caches.delete(old);
  const report: WarmupReport = { type: "zorvy-sw:warmup-done", missingRequired: { [entry]: missing } };
  page.postMessage(report);
}

async function keep(cache: Cache, url: string, key = url): Promise<boolean> {
  const response = await fetch(url).catch(() => undefined);
  if (!response?.ok) return false;
  await cache.put(key, response);
  return true;
}

/**
 * The key has the document's path, because the server writes different settings into the web page for each document.
 * The other parameters change with each visit.
 */
function pageKey(url: string): string {
  const { origin, pathname, searchParams } = new URL(url);
  return `${origin}${pathname}?${new URLSearchParams({ document: searchParams.get("request-path") ?? "" })}`;
}

async function ownCaches(): Promise<string[]> {
  return (await caches.keys()).filter((name) => cacheIdOf(name, basePath) !== undefined);
}

async function digest(text: string): Promise<string> {
  const hash = new Uint8Array(await crypto.subtle.digest("SHA-256", new TextEncoder().encode(text)));
  return Array.from(hash.slice(0, 8), (byte) => byte.toString(16).padStart(2, "0")).join("");
}
