import { existsSync, mkdirSync, mkdtempSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { delimiter, dirname, join } from "node:path";
import type { App } from "../app/App.ts";
import { findBrowser } from "../engine/findBrowser.ts";

/**
 * Why this machine can't show windows to tests, or nothing when it can. Tests that need windows are skipped then, save on
 * the build server, where they fail.
 */
export function whyNoWindows(): string | undefined {
  if (process.env.CI) return;
  if (!findBrowser()) return "no Chromium is installed";
  const folders = (process.env.PATH ?? "").split(delimiter);
  for (const program of ["Xvfb", "openbox", "xdotool"]) {
    if (!folders.some((folder) => existsSync(join(folder, program)))) return `no ${program} is installed`;
  }
}

/** Gives a test a virtual display, and a user's folder of its own, which this answers. Nothing may have started yet. */
export function prepareDesktop(): string {
  delete process.env.DISPLAY;
  delete process.env.WAYLAND_DISPLAY;
  process.env.ZORVY_UNPACKAGED = "1";
  return (process.env.XDG_CONFIG_HOME = mkdtempSync(join(tmpdir(), "zorvy-test-")));
}

/** Lets a test use the application's windows, with these pages. */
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
