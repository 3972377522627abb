import { FileOperationError, type FileResult } from "@zorvy/files";
import { err, startTimer } from "@zorvy/utils";
import { forkWorker, type Worker } from "../worker/forkWorker.ts";
import { runWorkerInside } from "../worker/runWorkerInside.ts";
import { type FileReport, type FileRequest, SIGN_OF_LIFE_MS, serveFiles, type WatchReport } from "./serveFiles.ts";

/** A process that has work and gives no sign of life for so long won't come back. */
const SILENCE_LIMIT_MS = 3 * SIGN_OF_LIFE_MS;

/** A process that touches users' files for this one. When a folder doesn't respond, it gets no more work and is ended. */
export class FileProcess {
  isStuck = false;
  readonly #worker: Worker;
  readonly #pending = new Map<number, (answer: FileResult<any>) => void>();
  #lastId = 0;
  #stopWatch = () => {};

  /** Without the script of its program, this process does the work. */
  constructor(program: string | undefined, onWatched: (report: WatchReport) => void) {
    this.#worker = program ? startProcess(program) : runWorkerInside(async () => serveFiles);
    const lose = () => {
      this.isStuck = true;
      for (const id of [...this.#pending.keys()]) this.#settle(id, err(new FileOperationError("OPERATION_TIMEOUT")));
    };
    this.#worker.on("exit", lose);
    this.#worker.on("error", lose);
    this.#worker.on("message", (message) => {
      const report = message as FileReport;
      if ("watch" in report) onWatched(report);
      else if ("id" in report) {
        const { answer } = report;
        const error = answer.ok ? undefined : new FileOperationError(answer.error.code, answer.error.context);
        this.isStuck ||= error?.code === "OPERATION_TIMEOUT";
        this.#settle(report.id, error ? err(error) : (answer as FileResult<any>));
      }
      this.#renewWatch();
    });
  }

  /** Never rejects. */
  ask(operation: string, input: readonly unknown[]): Promise<FileResult<any>> {
    return new Promise((resolve) => {
      const id = ++this.#lastId;
      this.#pending.set(id, resolve);
      this.tell({ id, operation, input });
      this.#renewWatch();
    });
  }

  tell(request: FileRequest): void {
    try {
      this.#worker.postMessage(request);
    } catch {
      // It has just ended, which settles all that was asked.
    }
  }

  end(): void {
    this.#stopWatch();
    this.#worker.kill();
  }

  #settle(id: number, answer: FileResult<any>): void {
    const settle = this.#pending.get(id);
    this.#pending.delete(id);
    settle?.(answer);
    // What else it does may still succeed.
    if (this.isStuck && !this.#pending.size) this.end();
  }

  #renewWatch(): void {
    this.#stopWatch();
    this.#stopWatch = this.#pending.size ? startTimer(() => this.#worker.kill(), SILENCE_LIMIT_MS) : () => {};
  }
}

function startProcess(program: string): Worker {
  const env = {
    ...process.env,
    // Node.js would read all certificates before anything else.
    NODE_EXTRA_CA_CERTS: undefined,
    // Each call to a folder that doesn't respond takes a thread, and those to others shall not wait for it.
    UV_THREADPOOL_SIZE: "16",
  };
  return forkWorker(program, [], { serviceName: "Zorvy Files", env });
}
