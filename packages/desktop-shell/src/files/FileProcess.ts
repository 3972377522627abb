import { FileOperationError, type FileResult } from "@zorvy/files";
import { err, Questions } from "@zorvy/utils";
import { forkWorker, type Worker } from "../worker/forkWorker.ts";
import { runWorkerInside } from "../worker/runWorkerInside.ts";
import { type FileReport, type FileRequest, serveFiles, type WatchReport } from "./serveFiles.ts";

/**
 * A process that touches users' files for this one. When a folder doesn't respond, it gets no more work and is ended.
 */
export class FileProcess {
  isStuck = false;
  readonly #worker: Worker;
  readonly #questions: Questions<FileResult<any>>;

  /**
   * Without the script of its program, this process does the work. One that has work and doesn't get on with it for
   * `patienceMs` won't come back.
   */
  constructor(program: string | undefined, patienceMs: number, onWatched: (report: WatchReport) => void) {
    this.#worker = program ? startProcess(program) : runWorkerInside(async () => serveFiles);
    const lose = () => {
      this.isStuck = true;
      this.#questions.answerAll(err(new FileOperationError("OPERATION_TIMEOUT")));
    };
    // A process that hangs in a call of the system doesn't end either, so nobody waits for that.
    const giveUp = () => {
      this.#worker.kill();
      lose();
    };
    this.#questions = new Questions({ limitMs: patienceMs, onExceeded: giveUp });
    this.#worker.on("exit", lose);
    this.#worker.on("error", lose);
    this.#worker.on("message", (message) => {
      const report = message as FileReport;
      if ("watch" in report) onWatched(report);
      else if ("id" in report) {
        const { answer } = report;
        const error = answer.ok ? undefined : new FileOperationError(answer.error.code, answer.error.context);
        this.isStuck ||= error?.code === "OPERATION_TIMEOUT";
        this.#questions.answer(report.id, error ? err(error) : (answer as FileResult<any>));
        // What else it does may still succeed.
        if (this.isStuck && !this.#questions.count) this.end();
      }
      this.#questions.noteLife();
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
      // It has just ended, which settles all that was asked.
    }
  }

  end(): void {
    this.#worker.kill();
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
