import { spawn } from "node:child_process";
import type { Readable } from "node:stream";

export interface LogCommand {
  program: string;
  words: readonly string[];
  outputBytes: number;
  /** The error message if the command can't be terminated. */
  terminationFailure: string;
}

/** The last output of a command, and how it has ended. */
export interface LogAnswer {
  stdout: Buffer;
  stderr: Buffer;
  stdoutTruncated: boolean;
  stderrTruncated: boolean;
  timedOut: boolean;
  exitCode: number | null;
  signal: string | null;
  error: Error | null;
}

export const ERROR_OUTPUT_BYTES = 256 * 1024;
export const TIME_LIMIT_MS = 30_000;
export const GRACE_MS = 2000;

/** Keeps the last bytes of a stream. */
class Tail {
  #bytes = Buffer.alloc(0);
  isTruncated = false;

  constructor(
    stream: Readable,
    private readonly maxBytes: number,
  ) {
    stream.on("data", (chunk: Buffer) => {
      const all = Buffer.concat([this.#bytes, chunk]);
      this.isTruncated ||= all.length > this.maxBytes;
      this.#bytes = all.subarray(-this.maxBytes);
    });
  }

  get bytes(): Buffer {
    return this.#bytes;
  }
}

/**
 * Runs a command that reads the system's log. Always resolves, at the latest after the time limit and the grace period.
 */
export function readSystemLog({ program, words, outputBytes, terminationFailure }: LogCommand): Promise<LogAnswer> {
  return new Promise((resolve) => {
    const command = spawn(program, words, { stdio: ["ignore", "pipe", "pipe"] });
    const stdout = new Tail(command.stdout, outputBytes);
    const stderr = new Tail(command.stderr, ERROR_OUTPUT_BYTES);
    let timedOut = false;
    let survival: Error | null = null;
    const end = (signal: "SIGTERM" | "SIGKILL") => {
      if (!command.kill(signal)) survival = new Error(terminationFailure);
    };
    const settle = (exitCode: number | null, signal: string | null, error: Error | null = null) => {
      clearTimeout(limit);
      clearTimeout(grace);
      resolve({
        stdout: stdout.bytes,
        stderr: stderr.bytes,
        stdoutTruncated: stdout.isTruncated,
        stderrTruncated: stderr.isTruncated,
        timedOut,
        exitCode,
        signal,
        error: error ?? survival,
      });
    };
    const limit = setTimeout(() => {
      timedOut = true;
      end("SIGTERM");
    }, TIME_LIMIT_MS);
    const grace = setTimeout(() => {
      end("SIGKILL");
      settle(command.exitCode, command.signalCode);
      // Child processes of the command may still have them open.
      command.stdout.destroy();
      command.stderr.destroy();
      command.unref();
    }, TIME_LIMIT_MS + GRACE_MS);
    command.on("error", (error) => settle(null, null, error));
    command.on("close", settle);
  });
}
