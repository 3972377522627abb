import { fileURLToPath } from "node:url";
import { isBuilt } from "./buildState.mjs";
import "../installDesktop.mjs";

/** Starts a built main process, named by its path in `dist`, and does first whatever is still missing. */
export async function startEntry(path) {
  if (!isBuilt()) {
    dismissBrowser();
    await import("../build.mjs");
  }

  // This process becomes the application, which spares the start of another.
  const main = new URL(`../../dist/${path}`, import.meta.url);
  process.argv[1] = fileURLToPath(main);
  process.env.ZORVY_UNPACKAGED = "1";
  // npm runs its scripts in the project's folder, but the user names a file from their own.
  if (process.env.INIT_CWD) process.chdir(process.env.INIT_CWD);
  await import(main);
}

/**
 * Ends the browser that the launcher has started beside this process, whose window would stay empty until all is built.
 */
function dismissBrowser() {
  const browser = Number.parseInt(process.env.ZORVY_EARLY_BROWSER, 10);
  delete process.env.ZORVY_EARLY_BROWSER;
  if (browser) process.kill(browser, "SIGKILL");
}
