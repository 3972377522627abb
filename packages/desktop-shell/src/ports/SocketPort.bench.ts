import { join } from "node:path";
import { fileURLToPath } from "node:url";
import type { ChannelEvent } from "@zorvy/desktop-ipc/testing";
import type { Benchmark } from "../../../../scripts/build/benchmark.ts";
import { app, createWindow, forkWorker, type Window, type Worker } from "../index.ts";
import { prepareWindows } from "../testing/prepareWindows.ts";
import testBridge from "../testing/testBridge.ts?script";
import { testPages } from "../testing/testPages.ts";

/** The worker process loads this module again. */
if (process.send) await import("../testing/echoWorker.ts");

const SIZE_MIB = 200;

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

/** Lets the worker send data while another page continuously sends requests to the main process. */
async function transfer({ receiver, other }: Input): Promise<{ duration: number; longestWait: number }> {
  await other.page.mainFrame.evaluate(`(async () => {
    const port = openPort("echo");
    const ask = () => (port.postMessage(0), nextMessage(port));
    await ask();
    globalThis.isOver = false;
    globalThis.longestWait = (async () => {
      let longest = 0;
      while (!isOver) {
        const start = performance.now();
        await ask();
        longest = Math.max(longest, performance.now() - start);
        await new Promise((resolve) => setTimeout(resolve, 5));
      }
      return longest;
    })();
  })()`);
  const start = performance.now();
  await receiver.page.mainFrame.evaluate(`new Promise((resolve) => {
    const port = openPort("work");
    let size = 0;
    port.onmessage = ({ data }) => (size += data.bytes.length) === ${SIZE_MIB * 1024 * 1024} && resolve(true);
    port.postMessage(${SIZE_MIB});
  })`);
  const duration = performance.now() - start;
  return { duration, longestWait: (await other.page.mainFrame.evaluate("isOver = true; longestWait")) as number };
}

const figure = (name: string, key: "duration" | "longestWait", limit: number): Benchmark<Input> => ({
  name,
  limit,
  prepare: () => (input ??= prepare()),
  run: async (input) => (await transfer(input))[key],
});

export default [
  figure("200 MiB from a worker to a page", "duration", 2_000),
  figure("200 MiB from a worker to a page: the longest wait of another for the main process", "longestWait", 100),
];
