import { fileURLToPath } from "node:url";
import { isBuilt } from "./buildState.mjs";
import "../installDesktop.mjs";

/** Starts a built main process, given by its path in `dist`, after building it if necessary. */
export async function startEntry(path) {
  if (!isBuilt()) {
    dismissBrowser();
    await import("../build.mjs");
  }

  // Runs the application in this process, which is faster than starting another one.
  const main = new URL(`../../dist/${path}`, import.meta.url);
  process.argv[1] = fileURLToPath(main);
  process.env.ZORVY_UNPACKAGED = "1";
  // npm runs scripts in the project's folder, but paths from the user are relative to the folder of their shell.
  if (process.env.INIT_CWD) process.chdir(process.env.INIT_CWD);
  await import(main);
}

/**
 * Ends the browser that the launcher has already started, because its window would stay empty until the build is
 * finished.
 */
function dismissBrowser() {
  const browser = Number.parseInt(process.env.ZORVY_EARLY_BROWSER, 10);
  delete process.env.ZORVY_EARLY_BROWSER;
  if (browser) process.kill(browser, "SIGKILL");
}
