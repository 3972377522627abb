/*
 * Runs `runPrintHelper` against real shell processes that play the helper: they print lines of the
 * protocol and then exit, stay or misbehave. Results are flattened to short strings, so that a
 * table can state them. Time limits are tested with fake timers, which are advanced only after
 * `PrintProtocol.receive` has been called for the expected lines, because the child process itself
 * runs in real time.
 */
import { existsSync } from "node:fs";
import { join } from "node:path";
import { setImmediate as nextTurn } from "node:timers/promises";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import { afterEach, expect, test, vi } from "vitest";
import type { PrintResult } from "./PrintFailure.ts";
import { PrintProtocol } from "./PrintProtocol.ts";
import { runPrintHelper } from "./runPrintHelper.ts";

const line = (event: string, fields = {}) => `${JSON.stringify({ event, ...fields })}\n`;
const prepared = line("prepared", { pages: [{ width: 595, height: 842 }] });
/**
 * Each output contains the ones before it, because the protocol rejects a helper that skips a
 * required stage.
 */
const dialogOpen = prepared + line("dialog-open");
const submitting = dialogOpen + line("submitting");
const accepted = submitting + line("accepted");
/**
 * `exec` replaces the shell, so that the process to be killed is the sleep itself and not a child
 * of it.
 */
const STAY = "exec sleep 1000";

/** Runs a helper that prints `output` and then executes `script`. */
const run = (output: string, script: string, signal = new AbortController().signal) =>
  runPrintHelper({ executable: "sh", arguments: ["-c", `printf %s "$0"; ${script}`, output] }, signal).then(describe);

/**
 * A failure becomes, for example, "native-failure, lost, uncertain". An absent code and a certain
 * outcome are left out.
 */
function describe(result: PrintResult): string {
  if (result.ok) return result.payload;
  const { code, nativeCode, submissionUncertain } = result.error;
  return [code, nativeCode, submissionUncertain && "uncertain"].filter(Boolean).join(", ");
}

/** Runs a helper that doesn't exit, and calls `act` when all of its lines have been received. */
async function runUntilHeard(output: string, act: (abort: AbortController) => unknown): Promise<string> {
  const heard = vi.spyOn(PrintProtocol.prototype, "receive");
  const abort = new AbortController();
  const result = run(output, STAY, abort.signal);
  // Each line ends in a newline, so two lines split into three parts and two calls are awaited. An
  // empty output isn't waited for. `nextTurn` isn't faked, so the loop goes on under fake timers.
  while (heard.mock.calls.length < output.split("\n").length - 1) await nextTurn();
  act(abort);
  return result;
}

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

// `slice(0, -5)` cuts `ed"}` and the newline from the last line, and the script sends them later.
// A failure is uncertain once "submitting" was reached, even after "accepted", except for
// "submission-refused".
test.each([
  ["prints", accepted, "", "accepted"],
  ["sends its last line in two parts", accepted.slice(0, -5), `sleep 0.05; printf '%s\\n' 'ed"}'`, "accepted"],
  ["is cancelled", prepared + line("cancelled"), "", "cancelled"],
  ["fails", line("failed", { code: "no-printer" }), "exit 3", "native-failure, no-printer"],
  [
    "is refused by the printing system",
    submitting + line("failed", { code: "submission-refused" }),
    "",
    "native-failure, submission-refused",
  ],
  [
    "doesn't know whether the job was accepted",
    submitting + line("failed", { code: "lost" }),
    "",
    "native-failure, lost, uncertain",
  ],
  ["fails after the job was accepted", accepted, "exit 1", "helper-crashed, uncertain"],
  ["crashes while submitting", submitting, "kill -9 $$", "helper-crashed, uncertain"],
  ["exits without a last message", dialogOpen, "", "helper-crashed"],
  ["prints something else than messages", "Gtk-WARNING\n", STAY, "invalid-protocol"],
  ["cancels before preparing", line("cancelled"), STAY, "invalid-protocol"],
  ["sends an empty list of pages", line("prepared", { pages: [] }), STAY, "invalid-protocol"],
  ["sends an invalid failure code", line("failed", { code: "No" }), STAY, "invalid-protocol"],
  ["sends a message after its last one", accepted + line("cancelled"), STAY, "invalid-protocol, uncertain"],
  ["ends in the middle of a line", `${prepared}${line("cancelled")}{`, "", "invalid-protocol"],
  ["floods", "", "exec cat /dev/zero", "invalid-protocol"],
])("the result is reported of a helper that %s", async (_, output, script, result) => {
  expect(await run(output, script)).toBe(result);
});

// In the last row the helper has sent its final message and gets only five seconds to exit. As it
// is killed, the acceptance doesn't count.
test.each([
  ["", 120_000, "preparation-timeout"],
  [prepared, 60_000, "dialog-timeout"],
  [dialogOpen + line("preparing-output"), 120_000, "preparation-timeout"],
  [submitting, 300_000, "submission-timeout, uncertain"],
  [accepted, 5000, "helper-crashed, uncertain"],
])("a helper that stops responding after %j is killed", async (output, limit, result) => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  expect(await runUntilHeard(output, () => vi.advanceTimersByTime(limit))).toBe(result);
});

test("the dialog may stay open for a day, and an abort is only uncertain while the job is being submitted", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  // `advanceTimersByTime` returns `vi`, which is truthy, so the abort follows.
  const abortLate = (abort: AbortController) => vi.advanceTimersByTime(86_400_000) && abort.abort();
  expect(await runUntilHeard(dialogOpen, abortLate)).toBe("cancelled");
  // Discards the calls counted by the first spy. The next run would otherwise wait for too few
  // lines.
  vi.restoreAllMocks();
  expect(await runUntilHeard(submitting, (abort) => abort.abort())).toBe("interrupted, uncertain");
});

test("a helper that doesn't exit is killed with all its processes, and a missing one is reported", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const [abort, mark] = [new AbortController(), join(temporaryFolder(), "deaf")];
  // The child process keeps the output open, so the run only ends when the child does.
  const result = run("", `trap '' TERM; sleep 1000 & touch ${mark}; wait`, abort.signal);
  // The file appears only after the shell has begun to ignore TERM, which its child inherits, so
  // the abort can't come too early.
  while (!existsSync(mark)) await nextTurn();
  abort.abort();
  vi.advanceTimersByTime(5000);
  expect(await result).toBe("cancelled");

  // The path is doubled to get one that doesn't exist.
  const missing = await runPrintHelper({ executable: mark.repeat(2), arguments: [] }, new AbortController().signal);
  expect(describe(missing)).toBe("helper-unavailable");
});
