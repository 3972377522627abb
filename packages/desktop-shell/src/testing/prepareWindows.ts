import { mkdirSync, mkdtempSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import type { App } from "../app/App.ts";
import { findBrowser } from "../engine/findBrowser.ts";
import { findCommand } from "../system/findCommand.ts";

/**
 * Why this machine can't show windows to tests, or nothing when it can. Tests that need windows are skipped then, save on
 * the build server, where they fail.
 */
export function whyNoWindows(): string | undefined {
  if (process.env.CI) return;
  if (!findBrowser()) return "no Chromium is installed";
  const missing = ["Xvfb", "openbox", "xdotool"].find((program) => !findCommand(program));
  if (missing) return `no ${missing} is installed`;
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
