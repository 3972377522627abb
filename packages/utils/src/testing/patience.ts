// Tests that stand in for a page can't import the system's modules.
const { availableParallelism, loadavg } = process.getBuiltinModule("node:os");

const QUIET_LIMIT_MS = 60_000;

/** A little less than a test may take, so that its failure names what never came. */
const LONGEST_MS = 110_000;

/**
 * How many milliseconds a test waits for something before it gives up. What takes a second on a quiet machine takes ten
 * on one that has ten times as much to do as it can, and this grows with that.
 */
export function patience(): number {
  return Math.min(LONGEST_MS, QUIET_LIMIT_MS * Math.max(1, loadavg()[0]! / availableParallelism()));
}
