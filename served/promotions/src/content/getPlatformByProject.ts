import type { Platform } from "./contexts.ts";

/** The surfaces for fingers. */
export const TOUCH_PROJECTS: readonly string[] = ["stowlyTouch", "postivaTouch", "marvaneTouch"];

export function getPlatformByProject(project: string): Platform {
  return TOUCH_PROJECTS.includes(project) ? "touch" : "desktop";
}
