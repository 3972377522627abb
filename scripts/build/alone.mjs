import { createHash } from "node:crypto";
import { once } from "node:events";
import { createServer } from "node:net";
import { setTimeout as sleep } from "node:timers/promises";
import { root } from "./buildState.mjs";

/** Lets one process build at a time. The lock is a port, which the system frees however its holder ends. */
export async function alone(work) {
  const port = 20_000 + (createHash("sha256").update(root).digest().readUInt16BE() % 10_000);
  const lock = createServer();
  // A busy machine builds for minutes, and two builds at once would empty each other's folders. After five it is some other
  // program that has the port.
  for (let attempt = 0; attempt < 1500 && !lock.listening; attempt++) {
    await once(lock.listen(port, "127.0.0.1"), "listening").catch(() => sleep(200));
  }
  await work();
  lock.close();
}
