import { CalculationServer, type WorkerRequest } from "@zorvy/calculation";
import { type FormulaWorker, FormulaWorkerBuilder } from "../FormulaWorkerBuilder.ts";

/** Does in the test's own process what the page's worker does. */
export class LocalWorkerBuilder extends FormulaWorkerBuilder {
  override buildWorker(): FormulaWorker {
    const send = (message: unknown) => {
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
