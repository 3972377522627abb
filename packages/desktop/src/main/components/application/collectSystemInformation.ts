import { formatBytes } from "@zorvy/utils";

/** What helps to understand a report from a machine that nobody here has seen. */
export async function collectSystemInformation() {
  const { cpu, graphics, mem, osInfo } = await import("systeminformation");
  const [system, processor, memory, { controllers }] = await Promise.all([osInfo(), cpu(), mem(), graphics()]);
  return {
    os: `${system.distro} ${system.release} (${system.arch})`,
    cpu: `${processor.manufacturer} ${processor.brand} (${processor.physicalCores} Phys. Cores)`,
    memory: formatBytes(memory.total),
    gpu: controllers[0]?.model || "N/A",
  };
}
