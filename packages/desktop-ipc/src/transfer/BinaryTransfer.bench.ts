/*
 * Measures how long 200 MiB take from the main thread to a worker through `BinaryTransfer`. The
 * module plays both roles: `connect` starts it again as a worker, which accepts frames and reports
 * the decoded length, and `run` compares that with `SIZE`.
 */
import { isMainThread, MessageChannel, parentPort, Worker, workerData } from "node:worker_threads";
import { MessageChannelPort } from "../ports/MessageChannelPort.ts";
import { BinaryTransfer } from "./BinaryTransfer.ts";

const SIZE = 200 * 1024 * 1024;

/** The receiver runs in its own thread, which loads this module again. */
if (!isMainThread && workerData?.port) {
  const port = new MessageChannelPort(workerData.port);
  const transfer = new BinaryTransfer((frame) => port.postMessage(frame));
  port.on("message", (frame) => {
    const message = transfer.accept(frame);
    // A failed transfer posts `false`, so `run` throws instead of waiting forever.
    if (message) parentPort?.postMessage(message.ok && (message.payload as Uint8Array).length);
  });
  port.start();
}

interface Connection {
  worker: Worker;
  transfer: BinaryTransfer;
  content: Uint8Array;
}

async function connect(): Promise<Connection> {
  const { port1, port2 } = new MessageChannel();
  const worker = new Worker(new URL(import.meta.url), { workerData: { port: port2 }, transferList: [port2] });
  await new Promise((resolve) => worker.once("online", resolve));
  const port = new MessageChannelPort(port1 as unknown as MessagePort);
  const transfer = new BinaryTransfer((frame) => port.postMessage(frame));
  // Takes in the acknowledgements. Without it, `send` would stay pending after its "begin" frame.
  port.on("message", (frame) => transfer.accept(frame));
  port.start();
  return { worker, transfer, content: new Uint8Array(SIZE).fill(1) };
}

export default [
  {
    name: "binary transfer of 200 MiB between two threads",
    limit: 2_000,
    prepare: connect,
    async run({ worker, transfer, content }: Connection) {
      const received = new Promise((resolve) => worker.once("message", resolve));
      // The encoding adds a few bytes to the 200 MiB, which makes 201 parts, each acknowledged
      // before the next.
      await transfer.send(content);
      if ((await received) !== SIZE) throw new Error("The content arrived incomplete");
      await worker.terminate();
    },
  },
];
