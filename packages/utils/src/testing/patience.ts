// Tests that stand in for a page can't import the system's modules.
const { availableParallelism, loadavg } = process.getBuiltinModule("node:os");

const QUIET_LIMIT_MS = 60_000;

/**
 * How many milliseconds a test waits for something before it gives up. What takes a second on a quiet machine takes ten
 * on one that has ten times as much to do as it can, and this grows with that.
 */
export function patience(): number {
  return QUIET_LIMIT_MS * Math.max(1, loadavg()[0]! / availableParallelism());
}
