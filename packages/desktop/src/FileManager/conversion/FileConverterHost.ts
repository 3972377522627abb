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
import { forkWorker, runWorkerInside, type Worker } from "@zorvy/desktop-shell";
import { type FileErrorCode, FileOperationError, type FileResult } from "@zorvy/files";
import { Destroyable } from "@zorvy/signals";
import { err, Questions, type Result, toError } from "@zorvy/utils";
import { desktopConfig } from "../../config/desktopConfig.ts";
import { MainLogger } from "../../logging/MainLogger.ts";
import type { EditedDocumentOptions } from "../../WindowManager/EditedDocument.ts";

export type ServedWindow = Pick<EditedDocumentOptions, "window" | "kind" | "pageAddress">;

export interface ConversionListeners {
  /** Asked whether the page with this time origin may have the document now. */
  ready(timeOrigin: number): Promise<boolean>;
  /** The worker has encoded the document for the page that is shown. */
  openingEncoded(encoding: OpeningEncoding): void;
}

/** Without a code, it is the worker itself that has failed. */
type Answer = Result<any, Partial<ConversionFailure>>;

/** Why a request has failed whose worker has ended in the middle of it. */
export const WORKER_LOST = "File converter stopped";
/** Enough for a text of ten thousand pages. One that would take more must not take the whole machine. */
const MAX_MEGABYTES = 2048;
/** A worker that has work and gives no sign of life for so long won't come back. */
const SILENCE_LIMIT_MS = 120_000;

/** Runs the conversion worker of a window, and hands it the port that the window's page offers. */
export class FileConverterHost extends Destroyable {
  /** How many milliseconds the latest worker needed until it ran. */
  startupMs: number | undefined;
  readonly #intake: PortIntake;
  readonly #listeners: ConversionListeners;
  readonly #questions = new Questions<Answer>({
    limitMs: SILENCE_LIMIT_MS,
    // A process that hangs in a call of the system doesn't end either, so nobody waits for that.
    onExceeded: () => this.rest("File converter timed out"),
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

  /** The worker that runs, if any. Each begins without a document. */
  get worker(): object | undefined {
    return this.#worker;
  }

  /** Ends the worker until something is asked of it again. `reason` is the answer to what it still has to do. */
  rest(reason?: string): void {
    const worker = this.#worker;
    this.#forget(reason);
    worker?.kill();
  }

  /**
   * Asks the worker, which is started if need be. Never rejects. Once it is told to stop, the worker may end early,
   * with a failure.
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
      // A worker that was lost meanwhile has nothing to stop.
      const tellToStop = () => this.#worker && this.#tell({ method: "stop", id: question.id });
      if (stop?.aborted) tellToStop();
      else stop?.addEventListener("abort", tellToStop);
    } catch (error) {
      this.#questions.answer(question.id, err({ reason: toError(error).message }));
    }
    const answer = await question.answer;
    if (answer.ok) return answer;
    const isSave = method === "save";
    const { code = isSave ? "WRITE_ERROR" : "READ_ERROR", reason } = answer.error;
    const path = "path" in input ? input.path : undefined;
    // The folder doesn't respond, and the thread that waits for it is lost to all that the worker still has to do.
    if (code === "OPERATION_TIMEOUT") this.rest();
    return err(new FileOperationError(code, { path, operation: isSave ? "write" : "read", metadata: { reason } }));
  }

  /** Starts the worker unless it runs. */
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
      // Another worker would do the same.
      if (ranOutOfMemory) lose("File converter ran out of memory", "FILE_TOO_LARGE");
      else lose();
    });
    worker.on("error", () => lose());
    worker.on("message", (report) => worker === this.#worker && this.#hear(report as WorkerReport));
  }

  #forget(reason = WORKER_LOST, code?: FileErrorCode): void {
    this.#worker = undefined;
    this.#intake.release();
    this.#questions.answerAll(err({ code, reason }));
  }

  #hear(report: WorkerReport): void {
    const { generation } = this.#intake;
    if ("id" in report) this.#questions.answer(report.id, report.result);
    else if ("log" in report) MainLogger.writeLine(JSON.parse(report.log));
    else if ("detached" in report && report.detached === generation) this.#intake.release();
    else if ("openingEncoded" in report && report.generation === generation) {
      this.#listeners.openingEncoded(report.openingEncoded);
    }
    this.#questions.noteLife();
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
    // Node.js would read all certificates before anything else, and the worker never goes to the network.
    NODE_EXTRA_CA_CERTS: undefined,
    // Left to itself, the C library of Linux learns to keep blocks as large as a saved file, and never gives them back.
    MALLOC_MMAP_THRESHOLD_: String(128 * 1024),
    // Large blocks come in large pages. Page by page, a virtual machine takes longer to provide them than we to fill
    // them.
    GLIBC_TUNABLES: "glibc.malloc.hugetlb=1",
  };
  const options = { serviceName: "Zorvy File Converter", env, maxMegabytes: MAX_MEGABYTES };
  if (fileConversionEntry) return forkWorker(fileConversionEntry, [], options);
  if (!loadConversion) throw new Error("File converter is unavailable");
  return runWorkerInside(loadConversion);
}
