import { service } from "@zorvy/signals";

/** The part of `Worker` that a background calculation uses. */
export type FormulaWorker = Pick<Worker, "postMessage" | "terminate" | "onmessage" | "onerror">;

export class FormulaWorkerBuilder {
  buildWorker(): FormulaWorker {
    return new Worker(new URL("./worker.ts", import.meta.url), { type: "module", name: "calculation" });
  }
}

export const formulaWorkerBuilder = service(FormulaWorkerBuilder);
