import { formatBytes } from "@zorvy/utils";
import { askSystem } from "./askSystem.ts";

/** What helps to understand a report from a machine that nobody here has seen. */
export async function collectSystemInformation() {
  const { osInfo, cpu, mem, graphics } = await askSystem("osInfo", "cpu", "mem", "graphics");
  return {
    os: `${osInfo.distro} ${osInfo.release} (${osInfo.arch})`,
    cpu: `${cpu.manufacturer} ${cpu.brand} (${cpu.physicalCores} Phys. Cores)`,
    memory: formatBytes(mem.total),
    gpu: graphics.controllers[0]?.model || "N/A",
  };
}
