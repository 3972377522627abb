import cluster from "node:cluster";
import { availableParallelism } from "node:os";

/**
 * Distributes a number of series over processes, one for each core. `run` receives the index of the first series and
 * their number. The check fails if any process does.
 */
export async function runInProcesses(
  count: number,
  run: (first: number, count: number) => Promise<void> | void,
): Promise<void> {
  const size = Math.min(availableParallelism(), count);
  if (cluster.isPrimary) {
    await Promise.all(Array.from({ length: size }, runProcess));
    return;
  }
  const index = cluster.worker!.id - 1;
  const [first, end] = [index, index + 1].map((part) => Math.floor((count * part) / size)) as [number, number];
  await run(first, end - first);
}

/** Starts this program again with the same arguments. */
function runProcess(): Promise<void> {
  return new Promise((resolve) => {
    cluster.fork().once("exit", (code) => {
      if (code !== 0) process.exitCode = 1;
      resolve();
    });
  });
}
