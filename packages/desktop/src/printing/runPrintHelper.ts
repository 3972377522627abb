import { type ChildProcess, spawn } from "node:child_process";
import { StringDecoder } from "node:string_decoder";
import { ok, startTimer } from "@zorvy/utils";
import { type PrintFailureCode, type PrintResult, type PrintStage, printFailure } from "./PrintFailure.ts";
import { PrintProtocol } from "./PrintProtocol.ts";

export interface NativePrintCommand {
  executable: string;
  arguments: readonly string[];
  environment?: Readonly<Record<string, string>>;
}

/** Calls `listener` whenever the document's window covers the dialog. Returns the function that unsubscribes it. */
export type SubscribeToDialogCovered = (listener: () => void) => () => void;

type Limit = readonly [milliseconds: number, failure: PrintFailureCode];

/** "dialog-open" has no limit, because the user may keep the dialog open. */
const STAGE_LIMITS: Readonly<Partial<Record<PrintStage, Limit>>> = {
  preparing: [120_000, "preparation-timeout"],
  "opening-dialog": [60_000, "dialog-timeout"],
  "preparing-output": [120_000, "preparation-timeout"],
  submitting: [300_000, "submission-timeout"],
};
const EXIT_LIMIT_MS = 5000;
const OUTPUT_LIMIT = 8 * 1024 * 1024;

/** Runs a print helper, and resolves when its process has ended. Never rejects. */
export async function runPrintHelper(
  command: NativePrintCommand,
  signal: AbortSignal,
  onCovered?: SubscribeToDialogCovered,
): Promise<PrintResult> {
  if (signal.aborted) return ok("cancelled");
  try {
    const env = { ...process.env, ...command.environment };
    // Runs in its own process group, so that its child processes can be killed with it.
    const helper = spawn(command.executable, command.arguments, { env, detached: true });
    helper.stdin.on("error", () => {});
    // Any input makes the helper bring its dialog to the front.
    const stopRaising = onCovered?.(() => helper.stdin.write("\n"));
    return await follow(helper, signal).finally(stopRaising);
  } catch {
    return printFailure("helper-unavailable");
  }
}

async function follow(helper: ChildProcess, signal: AbortSignal): Promise<PrintResult> {
  const protocol = new PrintProtocol();
  const decoder = new StringDecoder("utf8");
  let result: PrintResult | undefined;
  let stopTimer = () => {};
  let unfinishedLine = "";
  let size = 0;

  const end = (ending: PrintResult) => {
    if (result) return;
    result = ending;
    stopTimer();
    stopTimer = startTimer(() => killGroup(helper), EXIT_LIMIT_MS);
    helper.kill("SIGTERM");
  };
  const armLimit = () => {
    const limit: Limit | undefined = protocol.complete
      ? [EXIT_LIMIT_MS, "helper-crashed"]
      : STAGE_LIMITS[protocol.stage];
    stopTimer();
    if (limit) stopTimer = startTimer(() => end(protocol.failure(limit[1])), limit[0]);
  };
  const abort = () => end(protocol.stage === "submitting" ? protocol.failure("interrupted") : ok("cancelled"));

  helper.stdout!.on("data", (chunk: Buffer) => {
    if (result) return;
    size += chunk.length;
    if (size > OUTPUT_LIMIT) return end(protocol.failure("invalid-protocol"));
    const lines = decoder.write(chunk).split("\n");
    lines[0] = unfinishedLine + lines[0];
    unfinishedLine = lines.pop()!;
    for (const line of lines) {
      const received = protocol.receive(line);
      if (!received.ok) return end(received);
      armLimit();
    }
  });
  helper.stderr!.resume();
  helper.on("error", () => end(protocol.failure("helper-unavailable")));
  // After the helper was killed, its browser would continue writing to the folder that is deleted next.
  helper.on("exit", () => killGroup(helper));
  signal.addEventListener("abort", abort);
  armLimit();

  const exitCode = await new Promise<number | null>((resolve) => helper.on("close", resolve));
  stopTimer();
  signal.removeEventListener("abort", abort);
  return result ?? (unfinishedLine ? protocol.failure("invalid-protocol") : protocol.exited(exitCode));
}

function killGroup({ pid }: ChildProcess): void {
  try {
    if (pid) process.kill(-pid, "SIGKILL");
  } catch {
    // All processes of the group have ended.
  }
}
