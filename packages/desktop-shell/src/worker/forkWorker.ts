import { type ChildProcess, fork } from "node:child_process";
import type { Port } from "@zorvy/desktop-ipc";
import { platformFlags } from "@zorvy/utils";
import { Emitter } from "../events/Emitter.ts";
import { SocketPort } from "../ports/SocketPort.ts";
import type { WorkerMessage } from "./WorkerMessage.ts";

export interface WorkerEvents {
  spawn: [];
  /** A worker may have needed more memory than it had. */
  exit: [ranOutOfMemory: boolean];
  error: [error: Error];
  message: [message: unknown];
}

/** A part of the application without windows, which is spoken to by messages. */
export interface Worker extends Pick<Emitter<WorkerEvents>, "on"> {
  /**
   * Besides what ports carry, a message may hold maps. It can take along one port that hasn't been started: from then
   * on the page at its other end talks with the worker directly. Throws once the worker has ended.
   */
  postMessage(value: unknown, ports?: readonly Port[]): void;
  /** Ends the worker at once. It still raises "exit". */
  kill(): void;
}

class WorkerProcess extends Emitter<WorkerEvents> implements Worker {
  readonly #process: ChildProcess;

  constructor(process: ChildProcess) {
    super();
    this.#process = process;
    process.on("spawn", () => this.emit("spawn"));
    process.on("exit", (exitCode, signal) => this.emit("exit", signal === "SIGABRT" || exitCode === ABORTED));
    process.on("error", (error) => this.emit("error", error));
    process.on("message", (message) => this.emit("message", message));
  }

  postMessage(value: unknown, ports: readonly Port[] = []): void {
    if (!this.#process.connected) throw new Error("The worker has ended");
    const [port] = ports;
    if (!port) {
      this.#process.send({ value } satisfies WorkerMessage);
      return;
    }
    if (ports.length > 1 || !(port instanceof SocketPort)) throw new Error("A message takes one port of a page along");
    const { socket, waiting } = port.release();
    // If the worker ends before it has the connection, the page must notice. Windows can't give away what it closes.
    const keepOpen = !platformFlags.isWindows;
    this.#process.send({ value, waiting } satisfies WorkerMessage, socket, { keepOpen }, () => socket.destroy());
  }

  kill(): void {
    this.#process.kill("SIGKILL");
  }
}

export interface WorkerOptions {
  /** How the system's process list names it. */
  serviceName: string;
  env?: NodeJS.ProcessEnv;
  /** How much its objects may take. Otherwise that depends on the machine. */
  maxMegabytes?: number;
}

/** The exit code by which Windows tells of that. */
const ABORTED = 134;

const running = new Set<number>();

/** The ids of the workers that run, as the system numbers them. */
export function workerProcesses(): number[] {
  return [...running];
}

/** Starts a module as a process of its own. There it speaks through `parent`. */
export function forkWorker(entry: string, words: readonly string[], options: WorkerOptions): Worker {
  const { serviceName, env, maxMegabytes } = options;
  const execArgv = [`--title=${serviceName}`, ...(maxMegabytes ? [`--max-old-space-size=${maxMegabytes}`] : [])];
  const child = fork(entry, words, { serialization: "advanced", env, execArgv });
  const { pid } = child;
  if (pid) {
    running.add(pid);
    child.on("exit", () => running.delete(pid));
  }
  return new WorkerProcess(child);
}
