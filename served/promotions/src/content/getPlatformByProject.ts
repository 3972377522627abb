/*
 * Classifies a project by an exact, case-sensitive match with the touch list; an unknown name
 * counts as "desktop".
 */
import type { Project } from "../records/vocabulary.ts";
import type { Platform } from "./contexts.ts";

export const TOUCH_PROJECTS: readonly string[] = ["stowlyTouch", "postivaTouch", "marvaneTouch"] satisfies Project[];

export function getPlatformByProject(project: string): Platform {
  return TOUCH_PROJECTS.includes(project) ? "touch" : "desktop";
}
