import { spawnSync } from "node:child_process";
import { existsSync, readFileSync } from "node:fs";
import { app } from "@zorvy/desktop-shell";
import type { DrivenWindow } from "./DrivenWindow.ts";
import { waitFor } from "./waitFor.ts";

/** Returns the process IDs of the driven application's conversion workers. */
function findWorkers(...options: string[]): number[] {
  const { stdout } = spawnSync("pgrep", [...options, "-P", `${process.pid}`, "-f", "File Converter"]);
  return `${stdout}`.split("\n").filter(Boolean).map(Number);
}

/** Kills all workers and waits until they have ended. */
export async function killWorkers(): Promise<void> {
  const workers = findWorkers();
  for (const pid of workers) process.kill(pid, "SIGKILL");
  await waitFor("the end of the workers", () => workers.every((pid) => !existsSync(`/proc/${pid}`)));
}

/** Kills all renderers and waits until the renderer of this window has been reloaded. */
export async function killRenderers(window: DrivenWindow): Promise<void> {
  const birth = () => window.evaluate("performance.timeOrigin");
  const before = await birth();
  for (const { type, pid } of await app.processMetrics()) if (type === "renderer") process.kill(pid, "SIGKILL");
  await waitFor("the new page", async () => (await birth().catch(() => before)) !== before && window.isReady());
}

/** Returns the current or maximum memory of the newest worker. */
export function workerMegabytes(figure: "VmRSS" | "VmHWM"): number {
  const status = readFileSync(`/proc/${findWorkers("-n")[0]}/status`, "utf8");
  return Number(new RegExp(`${figure}:\\s*(\\d+)`).exec(status)![1]) / 1024;
}

/** Returns the memory that a renderer's scripts use after garbage collection. */
export async function rendererMegabytes(window: DrivenWindow): Promise<number> {
  const session = await window.session();
  await session.ask("HeapProfiler.collectGarbage");
  const { usedSize, backingStorageSize } = await session.ask("Runtime.getHeapUsage");
  return (usedSize + backingStorageSize) / 1024 ** 2;
}
