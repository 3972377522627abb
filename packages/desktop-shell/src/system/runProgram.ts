import { spawn } from "node:child_process";
import { withResolvers } from "@zorvy/utils";

export interface ProgramResult {
  exitCode: number | null;
  /** Its output, without the final line break. */
  text: string;
}

export interface RunningProgram extends Promise<ProgramResult> {
  readonly pid: number | undefined;
  /** Resolves when the program prints something for the first time, or ends. */
  readonly firstOutput: Promise<void>;
}

/**
 * Runs a program until it ends or the signal aborts. No shell is involved, so arguments need no quotes. Rejects if the
 * program can't be started.
 */
export function runProgram(
  command: string,
  words: readonly string[],
  environment?: Record<string, string>,
  timeLimitMs?: number,
  signal?: AbortSignal,
): RunningProgram {
  let pid: number | undefined;
  const { promise: firstOutput, resolve: speak } = withResolvers<void>();
  const answer = new Promise<ProgramResult>((resolve, reject) => {
    const program = spawn(command, words, {
      stdio: ["ignore", "pipe", "ignore"],
      env: { ...process.env, ...environment },
      windowsHide: true,
      timeout: timeLimitMs,
    });
    pid = program.pid;
    // A dialog must not stay open after the application has ended.
    const end = () => program.kill();
    process.on("exit", end);
    signal?.addEventListener("abort", end);
    const chunks: Buffer[] = [];
    program.stdout.on("data", (chunk) => chunks.push(chunk));
    program.stdout.once("data", () => speak());
    program.on("error", reject);
    program.on("close", (exitCode) => {
      process.off("exit", end);
      signal?.removeEventListener("abort", end);
      resolve({
        exitCode,
        text: Buffer.concat(chunks)
          .toString()
          .replace(/\r?\n$/, ""),
      });
    });
  });
  void answer.catch(() => {}).then(() => speak());
  return Object.assign(answer, { pid, firstOutput });
}
