/**
 * What a page tells its service worker: to fetch what the page may need without a network, or to keep out of its way.
 */
export type WorkerCommand =
  /** `files` are those that the page has loaded already. */
  { readonly type: "zorvy-sw:warmup"; readonly files: readonly string[] } | { readonly type: "zorvy-sw:stop" };

/** What a worker answers when it has done what it could. */
export interface WarmupReport {
  readonly type: "zorvy-sw:warmup-done";
  /** How many files are missing, by what needs them. */
  readonly missingRequired: Readonly<Record<string, number>>;
}

const CACHE_PREFIX = "zorvy-static ";

/** The files of one build have one cache. */
export function cacheNameOf(basePath: string, id: string): string {
  return `${CACHE_PREFIX}${basePath} ${id}`;
}

/** Returns the build of a cache, if it belongs to a site at the given path. */
export function cacheIdOf(name: string, basePath: string): string | undefined {
  const start = cacheNameOf(basePath, "");
  return name.startsWith(start) ? name.slice(start.length) : undefined;
}
