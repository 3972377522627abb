/*
 * Connects a calculation server to an object shaped like a worker. Messages in both directions
 * wait for `setImmediate`, so a sender continues before its message is handled.
 */
import { CalculationServer, type WorkerRequest } from "@zorvy/calculation";
import { type FormulaWorker, FormulaWorkerBuilder } from "../FormulaWorkerBuilder.ts";

/** Runs the code of the calculation worker in the process of the test. */
export class LocalWorkerBuilder extends FormulaWorkerBuilder {
  override buildWorker(): FormulaWorker {
    const send = (message: unknown) => {
      // Copied before the delay, so later changes to `message` don't reach the handler.
      const data = structuredClone(message);
      setImmediate(() => worker.onmessage?.call(worker as Worker, { data } as MessageEvent));
    };
    const server = new CalculationServer(send);
    const worker: FormulaWorker = {
      postMessage: (message: WorkerRequest) => void setImmediate(() => server.receive(message)),
      terminate() {},
      onmessage: null,
      onerror: null,
    };
    return worker;
  }
}
