import type { FSWatcher } from "chokidar";

/**
 * Watches a file, or a folder with its direct entries. What is there already raises no event; a file that another
 * program replaces raises one change, as soon as its size stays the same.
 */
export async function watchPath(path: string): Promise<FSWatcher> {
  const { watch } = await import("chokidar");
  return watch(path, {
    depth: 0,
    ignoreInitial: true,
    atomic: true,
    awaitWriteFinish: { stabilityThreshold: 150, pollInterval: 50 },
    ignored: (_path, stats) => !!stats && !stats.isFile() && !stats.isDirectory() && !stats.isSymbolicLink(),
  });
}
