/**
 * Returns unused memory to the system. An idle process would otherwise keep it, and an ordinary garbage collection only
 * frees it for later use by the same process. The inspector session is internal and opens no port.
 */
export async function releaseMemory(): Promise<void> {
  const { Session } = await import("node:inspector/promises");
  const session = new Session();
  session.connect();
  await session.post("HeapProfiler.collectGarbage").finally(() => setImmediate(() => session.disconnect()));
}
