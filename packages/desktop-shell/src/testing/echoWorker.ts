import { parent } from "../worker/parent.ts";

/** Answers each message of the main process with it, and sends a page as many MiB as it asks for. */
parent.on("message", ({ data, ports: [port] }) => {
  parent.postMessage(data);
  port?.on("message", (count) => {
    for (let index = 0; index < (count as number); index++) {
      port.postMessage({ index, bytes: new Uint8Array(1024 * 1024).fill(index) });
    }
  });
  port?.start();
});
