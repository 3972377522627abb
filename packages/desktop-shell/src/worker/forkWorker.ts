import { type ChildProcess, fork } from "node:child_process";
import type { Port } from "@zorvy/desktop-ipc";
import { platformFlags } from "@zorvy/utils";
import { Emitter } from "../events/Emitter.ts";
import { SocketPort } from "../ports/SocketPort.ts";
import type { WorkerMessage } from "./WorkerMessage.ts";

export interface WorkerEvents {
  spawn: [];
  /** `ranOutOfMemory` is `true` if the worker exceeded its memory limit. */
  exit: [ranOutOfMemory: boolean];
  error: [error: Error];
  message: [message: unknown];
}

/** A part of the application without windows, which is controlled by messages. */
export interface Worker extends Pick<Emitter<WorkerEvents>, "on"> {
  /**
   * Besides the values that ports support, a message may contain maps. It can include one port that hasn't been
   * started: the page at its other end then communicates with the worker directly. Throws if the worker has ended.
   */
  postMessage(value: unknown, ports?: readonly Port[]): void;
  /** Ends the worker immediately. "exit" is still fired. */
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
    // If the worker ends before it gets the connection, the page must be notified. On Windows, a closed socket can't be
    // sent.
    const keepOpen = !platformFlags.isWindows;
    this.#process.send({ value, waiting } satisfies WorkerMessage, socket, { keepOpen }, () => socket.destroy());
  }

  kill(): void {
    this.#process.kill("SIGKILL");
  }
}

export interface WorkerOptions {
  /** Its name in the system's list of processes. */
  serviceName: string;
  env?: NodeJS.ProcessEnv;
  /** The memory limit for its objects. By default, it depends on the machine. */
  maxMegabytes?: number;
}

/** The exit code of an aborted process on Windows, which has no signals. */
const ABORTED = 134;

const running = new Set<number>();

/** Returns the process ids of the running workers. */
export function workerProcesses(): number[] {
  return [...running];
}

/** Starts a module as a separate process, which communicates through `parent`. */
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
