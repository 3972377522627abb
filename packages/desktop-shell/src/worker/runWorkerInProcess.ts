import type { Port } from "@zorvy/desktop-ipc";
import { EventEmitter } from "@zorvy/signals";
import { toError } from "@zorvy/utils";
import { Emitter } from "../events/Emitter.ts";
import type { Worker, WorkerEvents } from "./forkWorker.ts";
import type { ParentEvents, WorkerParent } from "./workerParent.ts";

/** The code of a worker, which gets the main process as its parent. */
export type WorkerProgram = (parent: WorkerParent) => void;

/** Runs the code of a worker in this process. Messages aren't copied, and its work blocks all windows. */
export function runWorkerInProcess(load: () => Promise<WorkerProgram>): Worker {
  return new InsideWorker(load);
}

class InsideWorker extends Emitter<WorkerEvents> implements Worker {
  readonly #inbox = new EventEmitter<ParentEvents>();
  /** Messages wait in order until the program is loaded. */
  readonly #started: Promise<void>;
  #hasEnded = false;

  constructor(load: () => Promise<WorkerProgram>) {
    super();
    this.#started = load()
      .then((program) => {
        program({
          on: (name, listener) => this.#inbox.subscribe(name, listener),
          postMessage: (message) => this.#hasEnded || this.emit("message", message),
        });
        this.emit("spawn");
      })
      .catch((error) => void this.emit("error", toError(error)));
  }

  postMessage(data: unknown, ports: readonly Port[] = []): void {
    if (this.#hasEnded) throw new Error("The worker has ended");
    void this.#started.then(() => this.#inbox.emit("message", { data, ports: [...ports] }));
  }

  kill(): void {
    if (this.#hasEnded) return;
    this.#hasEnded = true;
    void this.#started.then(() => {
      this.#inbox.emit("disconnect");
      this.emit("exit", false);
    });
  }
}
