import { workerParent } from "../worker/workerParent.ts";

/** Returns each message of the main process, and sends a page as many MiB as it requests. */
workerParent.on("message", ({ data, ports: [port] }) => {
  workerParent.postMessage(data);
  port?.on("message", (count) => {
    for (let index = 0; index < (count as number); index++) {
      port.postMessage({ index, bytes: new Uint8Array(1024 * 1024).fill(index) });
    }
  });
  port?.start();
});
