// Tests that stand in for a page can't import the system's modules.
const { availableParallelism, loadavg } = process.getBuiltinModule("node:os");

const QUIET_LIMIT_MS = 60_000;

/** What a test that waits in vain has left to say what never came. */
const LAST_WORDS_MS = 10_000;

let end = Number.POSITIVE_INFINITY;

/** Notes that a test begins, and how long it may take. */
export function beginTest(limitMs: number): void {
  end = now() + limitMs - LAST_WORDS_MS;
}

/**
 * How many milliseconds a test waits for something before it gives up. What takes a second on a quiet machine takes ten
 * on one that has ten times as much to do as it can, and this grows with that.
 */
export function patience(): number {
  const wanted = QUIET_LIMIT_MS * Math.max(1, loadavg()[0]! / availableParallelism());
  return Math.max(LAST_WORDS_MS, Math.min(wanted, end - now()));
}

/** Tests may have replaced all other clocks. */
function now(): number {
  return process.uptime() * 1000;
}
