import { FileOperationError, type FileResult } from "@zorvy/files";
import { err, PendingRequests } from "@zorvy/utils";
import { forkWorker, type Worker } from "../worker/forkWorker.ts";
import { runWorkerInProcess } from "../worker/runWorkerInProcess.ts";
import { type FileReport, type FileRequest, serveFiles, type WatchReport } from "./serveFiles.ts";

/**
 * A process that accesses users' files. If a folder doesn't respond, the process gets no further requests and is ended.
 */
export class FileProcess {
  isStuck = false;
  readonly #worker: Worker;
  readonly #questions: PendingRequests<FileResult<any>>;

  /**
   * Without `program`, the requests are handled in this process. A process that has work and makes no progress for
   * `maxSilenceMs` is considered stuck.
   */
  constructor(program: string | undefined, maxSilenceMs: number, onWatched: (report: WatchReport) => void) {
    this.#worker = program ? startProcess(program) : runWorkerInProcess(async () => serveFiles);
    const lose = () => {
      this.isStuck = true;
      this.#questions.resolveAll(err(new FileOperationError("OPERATION_TIMEOUT")));
    };
    // A process that hangs in a system call can't be ended, so this doesn't wait for its exit.
    const giveUp = () => {
      this.#worker.kill();
      lose();
    };
    this.#questions = new PendingRequests({ limitMs: maxSilenceMs, onExceeded: giveUp });
    this.#worker.on("exit", lose);
    this.#worker.on("error", lose);
    this.#worker.on("message", (message) => {
      const report = message as FileReport;
      if ("watch" in report) onWatched(report);
      else if ("id" in report) {
        const { answer } = report;
        const error = answer.ok ? undefined : new FileOperationError(answer.error.code, answer.error.context);
        this.isStuck ||= error?.code === "OPERATION_TIMEOUT";
        this.#questions.resolve(report.id, error ? err(error) : (answer as FileResult<any>));
        // Its other requests may still succeed.
        if (this.isStuck && !this.#questions.count) this.end();
      }
      this.#questions.restartTimeout();
    });
  }

  /** Never rejects. */
  ask(operation: string, input: readonly unknown[]): Promise<FileResult<any>> {
    const { id, answer } = this.#questions.add();
    this.tell({ id, operation, input });
    return answer;
  }

  tell(request: FileRequest): void {
    try {
      this.#worker.postMessage(request);
    } catch {
      // The process has just ended, which fails all pending requests.
    }
  }

  end(): void {
    this.#worker.kill();
  }
}

function startProcess(program: string): Worker {
  const env = {
    ...process.env,
    // Node.js would read all certificates at startup.
    NODE_EXTRA_CA_CERTS: undefined,
    // Each call to a folder that doesn't respond blocks a thread. The others must not wait for it.
    UV_THREADPOOL_SIZE: "16",
  };
  return forkWorker(program, [], { serviceName: "Zorvy Files", env });
}
