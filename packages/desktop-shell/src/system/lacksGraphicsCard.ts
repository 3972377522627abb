import { existsSync } from "node:fs";

/** Through one of these a Linux program reaches a graphics card, whoever wrote the driver. */
const GRAPHICS_DEVICES = ["/dev/dri", "/dev/nvidiactl", "/dev/dxg", "/dev/mali0"];

/** As virtual machines and terminal servers do. Elsewhere than on Linux programs find it out themselves. */
export function lacksGraphicsCard(): boolean {
  return process.platform === "linux" && !GRAPHICS_DEVICES.some((device) => existsSync(device));
}
