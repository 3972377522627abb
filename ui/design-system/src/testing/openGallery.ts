import { execFile } from "node:child_process";
import { join } from "node:path";
import { promisify } from "node:util";
import { app, createWindow } from "@zorvy/desktop-shell";
import { prepareWindows } from "@zorvy/desktop-shell/testing";
import type { Locale } from "@zorvy/i18n";
import { DrivenWindow } from "@zorvy/main/testing";

let prepared: Promise<DrivenWindow> | undefined;

/** Loads the gallery anew in its one window, with the focus in its document. */
export async function openGallery(locale: Locale = "en", width = 1100, height = 700, scale = 1): Promise<DrivenWindow> {
  const window = await (prepared ??= prepare());
  await window.window.page.load(join(app.pageFolder, "index.html"), { query: { ui: locale } });
  await window.resize(width, height, scale);
  await window.click("#document");
  await window.evaluate("document.fonts.ready.then(() => {})");
  return window;
}

/** Bundles the gallery as the application's pages are, into a folder that goes with this process. */
async function prepare(): Promise<DrivenWindow> {
  await prepareWindows(app, {});
  const script = `
    const { build, loadConfigFromFile } = await import("vite");
    const { config } = await loadConfigFromFile({ command: "build" }, "scripts/build/pages.config.ts");
    config.build.outDir = process.argv[1];
    delete config.build.rolldownOptions.input;
    await build({ ...config, configFile: false, root: "ui/design-system/src/testing" });`;
  // In a process of its own, so that it gets the React that users get.
  await promisify(execFile)(process.execPath, ["--input-type=module", "-e", script, app.pageFolder], {
    env: { ...process.env, NODE_ENV: "production" },
  });
  return new DrivenWindow(createWindow({ width: 1100, height: 800, show: true }));
}
