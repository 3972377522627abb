import { join } from "node:path";
import { fileURLToPath } from "node:url";
import type { ChannelEvent } from "@zorvy/desktop-ipc";
import { app, createWindow, forkWorker, type Window, type Worker } from "../index.ts";
import { prepareWindows } from "../testing/prepareWindows.ts";
import testBridge from "../testing/testBridge.ts?script";
import { testPages } from "../testing/testPages.ts";

/** The worker process loads this very module. */
if (process.send) await import("../testing/echoWorker.ts");

const SIZE_MIB = 200;
const LONGEST_WAIT_MS = 100;

async function open(): Promise<Window> {
  const window = createWindow({ width: 800, height: 500, show: true, bridgeScript: testBridge });
  await window.page.load(join(app.pageFolder, "page.html"));
  return window;
}

interface Input {
  receiver: Window;
  other: Window;
  worker: Worker;
}

let input: Promise<Input> | undefined;

async function prepare(): Promise<Input> {
  await prepareWindows(app, testPages);
  const worker = forkWorker(fileURLToPath(import.meta.url), [], { serviceName: "Sender" });
  const [receiver, other] = [await open(), await open()];
  receiver.page.onChannel("work", ({ ports }: ChannelEvent) => worker.postMessage("attach", ports));
  other.page.onChannel("echo", ({ ports: [port] }) => {
    port!.on("message", (message) => port!.postMessage(message));
    port!.start();
  });
  return { receiver, other, worker };
}

export default [
  {
    name: "200 MiB from a worker to a page, while the main process answers another",
    limit: 2_000,
    prepare: () => (input ??= prepare()),
    async run({ receiver, other }: Input) {
      const received = receiver.page.mainFrame.evaluate(`new Promise((resolve) => {
        const port = openPort("work");
        let size = 0;
        port.onmessage = ({ data }) => (size += data.bytes.length) === ${SIZE_MIB * 1024 * 1024} && resolve(true);
        port.postMessage(${SIZE_MIB});
      })`);
      const longestWait = other.page.mainFrame.evaluate(`(async () => {
        const port = openPort("echo");
        let longest = 0;
        for (let round = 0; round < 50; round++) {
          const start = performance.now();
          port.postMessage(round);
          await nextMessage(port);
          longest = Math.max(longest, performance.now() - start);
          await new Promise((resolve) => setTimeout(resolve, 5));
        }
        return longest;
      })()`);
      await received;
      const wait = (await longestWait) as number;
      if (wait > LONGEST_WAIT_MS) throw new Error(`The main process answered only after ${wait} ms`);
    },
  },
];
