/**
 * Gives the system the memory of all that is no longer used. By itself a process that rests keeps it for good, and an
 * ordinary collection only makes room for more. The session is within the process: it opens no port.
 */
export async function releaseMemory(): Promise<void> {
  const { Session } = await import("node:inspector/promises");
  const session = new Session();
  session.connect();
  await session.post("HeapProfiler.collectGarbage").finally(() => setImmediate(() => session.disconnect()));
}
