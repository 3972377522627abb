import { createHash } from "node:crypto";
import { once } from "node:events";
import { createServer } from "node:net";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";

const root = join(import.meta.dirname, "../..");

/**
 * Lets one process at a time install or build in this folder: two would empty each other's folders. The lock is a port,
 * which the system frees however its holder ends.
 */
export async function alone(work) {
  const port = 20_000 + (createHash("sha256").update(root).digest().readUInt16BE() % 10_000);
  const lock = createServer();
  // A busy machine works for minutes. After five it is some other program that has the port.
  for (let attempt = 0; attempt < 1500 && !lock.listening; attempt++) {
    await once(lock.listen(port, "127.0.0.1"), "listening").catch(() => {
      // Whoever starts the work may read its output.
      if (attempt === 0) console.error("Waiting for another start, which installs or builds …");
      return sleep(200);
    });
  }
  await work();
  lock.close();
}
