import { mkdirSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import type { App } from "../app/App.ts";
import { findBrowser } from "../engine/findBrowser.ts";
import { findCommand } from "../system/findCommand.ts";
import { temporaryFolder } from "./temporaryFolder.ts";

/**
 * Returns why this machine can't show windows in tests, or `undefined` if it can. Tests that need windows are skipped
 * then, except on the build server, where they fail.
 */
export function findWindowProblem(): string | undefined {
  if (process.env.CI) return;
  if (!findBrowser()) return "no Chromium is installed";
  const missing = ["Xvfb", "openbox", "xdotool", "zenity"].find((program) => !findCommand(program));
  if (missing) return `no ${missing} is installed`;
}

/**
 * Returns environment variables that keep everything an application and its browser write inside one folder, and hide
 * all printers.
 */
export function userEnvironment(folder: string): Record<string, string> {
  return {
    XDG_CONFIG_HOME: folder,
    XDG_DATA_HOME: folder,
    XDG_CACHE_HOME: folder,
    TMPDIR: folder,
    CUPS_SERVER: join(folder, "cups.sock"),
  };
}

/**
 * Gives a test a virtual display and a temporary folder for the user's data, which is returned. Must be called before
 * anything starts.
 */
export function prepareDesktop(): string {
  delete process.env.DISPLAY;
  delete process.env.WAYLAND_DISPLAY;
  process.env.ZORVY_UNPACKAGED = "1";
  const folder = temporaryFolder();
  Object.assign(process.env, userEnvironment(folder));
  return folder;
}

/** Lets a test open the application's windows, with these pages. */
export async function prepareWindows(app: App, pages: Record<string, string>): Promise<void> {
  app.pageFolder = join(prepareDesktop(), "pages");
  for (const [name, text] of Object.entries(pages)) {
    const path = join(app.pageFolder, name);
    mkdirSync(dirname(path), { recursive: true });
    writeFileSync(path, text);
  }
  app.acquireInstanceLock();
  await app.whenReady();
}
