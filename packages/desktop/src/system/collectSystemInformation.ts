import { readFile } from "node:fs/promises";
import { cpus, totalmem } from "node:os";
import { app } from "@zorvy/desktop-shell";
import { formatBytes } from "@zorvy/utils";
import { readSystemVersion } from "./readSystemVersion.ts";

/** Collects information about the machine for problem reports. */
export async function collectSystemInformation() {
  const [{ distro, release }, cores, graphicsCard] = await Promise.all([
    readSystemVersion(),
    countCores(),
    app.graphicsCard(),
  ]);
  return {
    os: `${distro} ${release} (${process.arch})`,
    cpu: `${cpus()[0]?.model.trim()} (${cores} Phys. Cores)`,
    memory: formatBytes(totalmem()),
    gpu: graphicsCard || "N/A",
  };
}

/** Counts physical cores. Only Linux reports which logical processors share a core. */
async function countCores(): Promise<number> {
  const text = await readFile("/proc/cpuinfo", "utf8").catch(() => "");
  const places = text.split("\n\n").flatMap((processor) => processor.match(/^(physical|core) id.*$/gm)?.join() ?? []);
  return new Set(places).size || cpus().length;
}
