import {
  type ConversionCommands,
  type ConversionFailure,
  type ConversionMethod,
  conversionChannels,
  type OpeningEncoding,
  type Port,
  PortIntake,
  type WorkerReport,
  type WorkerRequest,
} from "@zorvy/desktop-ipc";
import { forkWorker, runWorkerInProcess, type Worker } from "@zorvy/desktop-shell";
import { type FileErrorCode, FileOperationError, type FileResult } from "@zorvy/files";
import { Destroyable } from "@zorvy/signals";
import { err, PendingRequests, type Result, toError } from "@zorvy/utils";
import { desktopConfig } from "../../config/desktopConfig.ts";
import { MainLogger } from "../../logging/MainLogger.ts";
import type { EditedDocumentOptions } from "../../WindowManager/EditedDocument.ts";

export type ServedWindow = Pick<EditedDocumentOptions, "window" | "kind" | "pageAddress">;

export interface ConversionListeners {
  /** Returns whether the renderer with this time origin may load the document now. */
  ready(timeOrigin: number): Promise<boolean>;
  /** Called when the worker has encoded the document for the current renderer. */
  openingEncoded(encoding: OpeningEncoding): void;
}

/** A failure without a code is a failure of the worker itself. */
type Answer = Result<any, Partial<ConversionFailure>>;

/** The failure of requests whose worker ended before it responded. */
export const WORKER_LOST_REASON = "File converter stopped";
/** Enough for ten thousand pages of text. Larger documents must not take all memory of the machine. */
const MAX_MEGABYTES = 2048;
/** A worker that has work and sends nothing for this long is considered lost. */
const SILENCE_LIMIT_MS = 120_000;

/** Runs the conversion worker of a window, and passes it the message port of the window's renderer. */
export class FileConverterHost extends Destroyable {
  /** How many milliseconds the latest worker took to start. */
  startupMs: number | undefined;
  readonly #intake: PortIntake;
  readonly #listeners: ConversionListeners;
  readonly #questions = new PendingRequests<Answer>({
    limitMs: SILENCE_LIMIT_MS,
    // A process that hangs in a system call can't be ended, so this doesn't wait for its exit.
    onExceeded: () => this.stopWorker("File converter timed out"),
  });
  #worker: Worker | undefined;

  constructor({ window, kind, pageAddress }: ServedWindow, listeners: ConversionListeners) {
    super();
    this.#listeners = listeners;
    this.#intake = new PortIntake(window.page, conversionChannels[kind], {
      isReady: listeners.ready,
      receive: (port) => this.#tell({ method: "attach", generation: this.#intake.generation }, port),
      invalidate: () => this.#worker && this.#tell({ method: "disconnect" }),
    });
    this.#intake.trustedAddress = pageAddress;
    this.onDestroy(this.#intake);
    this.onDestroy(() => this.#worker?.kill());
  }

  /** The running worker, if any. A new worker has no document. */
  get worker(): object | undefined {
    return this.#worker;
  }

  /** Ends the worker until the next request. Pending requests fail with `reason`. */
  stopWorker(reason?: string): void {
    const worker = this.#worker;
    this.#forget(reason);
    worker?.kill();
  }

  /**
   * Sends a request to the worker, and starts it if necessary. Never rejects. After `stop` is aborted, the worker may
   * end the request early with a failure.
   */
  async request<Method extends ConversionMethod>(
    method: Method,
    input: ConversionCommands[Method]["input"],
    stop?: AbortSignal,
  ): Promise<FileResult<ConversionCommands[Method]["payload"]>> {
    const question = this.#questions.add();
    try {
      if (this.destroyed) throw new Error("File converter is unavailable");
      this.start();
      this.#tell({ id: question.id, method, input });
      // If the worker was lost, its work has ended anyway.
      const tellToStop = () => this.#worker && this.#tell({ method: "stop", id: question.id });
      if (stop?.aborted) tellToStop();
      else stop?.addEventListener("abort", tellToStop);
    } catch (error) {
      this.#questions.resolve(question.id, err({ reason: toError(error).message }));
    }
    const answer = await question.answer;
    if (answer.ok) return answer;
    const isSave = method === "save";
    const { code = isSave ? "WRITE_ERROR" : "READ_ERROR", reason } = answer.error;
    const path = "path" in input ? input.path : undefined;
    // The thread that waits for the folder is blocked, and with it all other work of this worker.
    if (code === "OPERATION_TIMEOUT") this.stopWorker();
    return err(new FileOperationError(code, { path, operation: isSave ? "write" : "read", metadata: { reason } }));
  }

  /** Starts the worker unless it is running. */
  start(): void {
    if (this.#worker) return;
    const start = performance.now();
    const worker = startWorker();
    this.#worker = worker;
    worker.on("spawn", () => {
      this.startupMs = performance.now() - start;
    });
    const lose = (reason?: string, code?: FileErrorCode) => worker === this.#worker && this.#forget(reason, code);
    worker.on("exit", (ranOutOfMemory) => {
      // A retry with another worker would fail in the same way.
      if (ranOutOfMemory) lose("File converter ran out of memory", "FILE_TOO_LARGE");
      else lose();
    });
    worker.on("error", () => lose());
    worker.on("message", (report) => worker === this.#worker && this.#hear(report as WorkerReport));
  }

  #forget(reason = WORKER_LOST_REASON, code?: FileErrorCode): void {
    this.#worker = undefined;
    this.#intake.release();
    this.#questions.resolveAll(err({ code, reason }));
  }

  #hear(report: WorkerReport): void {
    const { generation } = this.#intake;
    if ("id" in report) this.#questions.resolve(report.id, report.result);
    else if ("log" in report) MainLogger.writeLine(JSON.parse(report.log));
    else if ("detached" in report && report.detached === generation) this.#intake.release();
    else if ("openingEncoded" in report && report.generation === generation) {
      this.#listeners.openingEncoded(report.openingEncoded);
    }
    this.#questions.restartTimeout();
  }

  #tell(message: WorkerRequest, ...ports: Port[]): void {
    if (!this.#worker) throw new Error("File converter is unavailable");
    this.#worker.postMessage(message, ports);
  }
}

function startWorker(): Worker {
  const { fileConversionEntry, loadConversion } = desktopConfig();
  const env = {
    ...process.env,
    // Node.js would read all certificates at startup, but the worker never uses the network.
    NODE_EXTRA_CA_CERTS: undefined,
    // By default, glibc raises this threshold after large allocations, and then keeps blocks as large as a saved file.
    MALLOC_MMAP_THRESHOLD_: String(128 * 1024),
    // Uses huge pages for large blocks. On a virtual machine, allocating small pages takes longer than filling them.
    GLIBC_TUNABLES: "glibc.malloc.hugetlb=1",
  };
  const options = { serviceName: "Zorvy File Converter", env, maxMegabytes: MAX_MEGABYTES };
  if (fileConversionEntry) return forkWorker(fileConversionEntry, [], options);
  if (!loadConversion) throw new Error("File converter is unavailable");
  return runWorkerInProcess(loadConversion);
}
