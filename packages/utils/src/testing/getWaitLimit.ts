// Tests with a simulated DOM can't import modules of Node.js.
const { availableParallelism, loadavg } = process.getBuiltinModule("node:os");

const QUIET_LIMIT_MS = 60_000;

/** Time that a test has left after a wait has failed, to report what it was waiting for. */
const LAST_WORDS_MS = 10_000;

let end = Number.POSITIVE_INFINITY;

/** Records the start of a test and its time limit. */
export function beginTest(limitMs: number): void {
  end = now() + limitMs - LAST_WORDS_MS;
}

/**
 * Returns how many milliseconds a test should wait before it fails. Grows with the load of the machine, because
 * everything takes ten times as long if there are ten times as many processes as processors.
 */
export function getWaitLimit(): number {
  const wanted = QUIET_LIMIT_MS * Math.max(1, loadavg()[0]! / availableParallelism());
  return Math.max(LAST_WORDS_MS, Math.min(wanted, end - now()));
}

/** Tests may have replaced all other clocks. */
function now(): number {
  return process.uptime() * 1000;
}
