import { createHash } from "node:crypto";
import { once } from "node:events";
import { createServer } from "node:net";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";

const root = join(import.meta.dirname, "../..");

/**
 * Runs `work` in only one process at a time for this folder. Concurrent installations or builds would delete each
 * other's files. The lock is a port, which the system always releases when the process ends.
 */
export async function withBuildLock(work) {
  const port = 20_000 + (createHash("sha256").update(root).digest().readUInt16BE() % 10_000);
  const lock = createServer();
  // A build on a busy machine may take minutes. If the port is still used after five, another program is using it.
  for (let attempt = 0; attempt < 1500 && !lock.listening; attempt++) {
    await once(lock.listen(port, "127.0.0.1"), "listening").catch(() => {
      // Written to standard error, because the output of `work` may be parsed.
      if (attempt === 0) console.error("Waiting for another start, which installs or builds …");
      return sleep(200);
    });
  }
  await work();
  lock.close();
}
