import { readdirSync, readFileSync } from "node:fs";
import type { ProcessIdentity } from "@zorvy/updater";
import { sleep } from "@zorvy/utils";

interface ProcessStatus {
  /** The processes that a process starts belong to its session, unless they start their own. */
  session: number;
  /** The time since the system start, in clock ticks. */
  startTime: string;
}

const POLL_MS = 50;
/** How long a process may take to end normally. */
const GRACE_MS = 3000;

/**
 * Returns the identity of a process, or undefined if it has ended. The process ID alone isn't enough, because it can be
 * reused.
 */
export function identifyProcess(pid: number): ProcessIdentity | undefined {
  const status = readStatus(pid);
  if (!status) return;
  const boot = readFileSync("/proc/sys/kernel/random/boot_id", "utf8").trim();
  return { pid, startIdentity: `${boot}:${status.startTime}` };
}

export function isAlive({ pid, startIdentity }: ProcessIdentity): boolean {
  return identifyProcess(pid)?.startIdentity === startIdentity;
}

/**
 * Waits until all processes have ended. Returns false after the time limit. The time that the computer sleeps doesn't
 * count.
 */
export async function waitForEnd(processes: readonly ProcessIdentity[], timeoutMs: number): Promise<boolean> {
  const deadline = performance.now() + timeoutMs;
  while (processes.some(isAlive)) {
    if (performance.now() >= deadline) return false;
    await sleep(POLL_MS);
  }
  return true;
}

/** Ends a process that has started a session, and all others in that session. */
export async function endSession(leader: ProcessIdentity): Promise<void> {
  const members = membersOf(leader);
  for (const signal of ["SIGTERM", "SIGKILL"] as const) {
    for (const { pid } of members.filter(isAlive)) tryToEnd(pid, signal);
    if (await waitForEnd(members, GRACE_MS)) return;
  }
}

/** A session continues after its leader has ended, and its ID isn't reused until its last process has ended. */
function membersOf(leader: ProcessIdentity): ProcessIdentity[] {
  const current = identifyProcess(leader.pid);
  if (current && current.startIdentity !== leader.startIdentity) return [];
  const pids = readdirSync("/proc")
    .filter((name) => /^\d+$/.test(name))
    .map(Number);
  return pids.filter((pid) => readStatus(pid)?.session === leader.pid).flatMap((pid) => identifyProcess(pid) ?? []);
}

function tryToEnd(pid: number, signal: NodeJS.Signals): void {
  try {
    process.kill(pid, signal);
  } catch {
    // It has already ended.
  }
}

function readStatus(pid: number): ProcessStatus | undefined {
  let text: string;
  try {
    text = readFileSync(`/proc/${pid}/stat`, "latin1");
  } catch {
    return;
  }
  // The program's name comes first, in brackets, and can contain any character.
  const fields = text.slice(text.lastIndexOf(")") + 2).split(" ");
  const hasEnded = fields[0] === "Z" || fields[0] === "X";
  return hasEnded ? undefined : { session: Number(fields[3]), startTime: fields[19]! };
}
