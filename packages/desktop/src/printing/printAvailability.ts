import { printers } from "@zorvy/desktop-shell";
import { platformFlags } from "@zorvy/utils";
import { desktopConfig } from "../config/desktopConfig.ts";
import { systemInfo } from "../system/SystemInfoService.ts";

const OLDEST_MAC_OS = 15;

/** Whether this build prints on this system. */
export async function printAvailability(): Promise<boolean> {
  if (!desktopConfig().printHelperEntry) return false;
  return !platformFlags.isMacOS || Number.parseInt((await systemInfo.getInfo()).version ?? "", 10) >= OLDEST_MAC_OS;
}

/** Whether there is a printer too. They come and go, so this is asked for each print. */
export async function canPrintNow(): Promise<boolean> {
  return (await printAvailability()) && (await printers.list()).length > 0;
}
