/*
 * Runs a Vite production build in a child Node process, using the project's page configuration
 * reduced to one entry page.
 */
import { execFile } from "node:child_process";
import { promisify } from "node:util";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";

/**
 * Builds the renderer of text documents with other build constants. Returns its folder, which is deleted when this
 * process ends.
 */
export async function buildPages(constants: Record<string, unknown>): Promise<string> {
  const folder = temporaryFolder();
  // Vite inserts these values as source text, so the string `off` needs its own quotes. A
  // DEPLOYMENT in `constants` overrides this default.
  const define = Object.entries({ DEPLOYMENT: "off", ...constants }).map(([name, value]) => [
    name,
    JSON.stringify(value),
  ]);
  const script = `
    const { build, loadConfigFromFile } = await import("vite");
    const { config } = await loadConfigFromFile({ command: "build" }, "scripts/build/pages.config.ts");
    config.build.outDir = process.argv[1];
    config.build.rolldownOptions.input = ["renderer/document_window/index.html"];
    await build({ ...config, configFile: false, define: JSON.parse(process.argv[2]) });`;
  // With `-e` there is no script path in `process.argv`, so the folder has index 1 and the
  // constants index 2.
  const args = ["--input-type=module", "-e", script, folder, JSON.stringify(Object.fromEntries(define))];
  await promisify(execFile)(process.execPath, args, { env: { ...process.env, NODE_ENV: "production" } });
  return folder;
}
