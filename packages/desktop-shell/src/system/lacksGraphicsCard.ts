import { existsSync } from "node:fs";

/** Linux programs access graphics cards through one of these devices, whatever the driver. */
const GRAPHICS_DEVICES = ["/dev/dri", "/dev/nvidiactl", "/dev/dxg", "/dev/mali0"];

/** Whether there is no graphics card, as on virtual machines and terminal servers. Only needed on Linux. */
export function lacksGraphicsCard(): boolean {
  return process.platform === "linux" && !GRAPHICS_DEVICES.some((device) => existsSync(device));
}
