/**
 * The commands that a web page sends to its service worker: to cache all files for offline use, or to stop handling
 * requests.
 */
export type WorkerCommand =
  /** `files` are those that the web page has already loaded. */
  { readonly type: "zorvy-sw:warmup"; readonly files: readonly string[] } | { readonly type: "zorvy-sw:stop" };

/** The response of the service worker when it has finished caching files. */
export interface WarmupReport {
  readonly type: "zorvy-sw:warmup-done";
  /** The number of missing files by web page. */
  readonly missingRequired: Readonly<Record<string, number>>;
}

const CACHE_PREFIX = "zorvy-static ";

/** Each build has its own cache. */
export function cacheNameOf(basePath: string, id: string): string {
  return `${CACHE_PREFIX}${basePath} ${id}`;
}

/**
 * Returns the id of the build that a cache belongs to, or `undefined` if the cache isn't one of the site at `basePath`.
 */
export function cacheIdOf(name: string, basePath: string): string | undefined {
  const start = cacheNameOf(basePath, "");
  return name.startsWith(start) ? name.slice(start.length) : undefined;
}
