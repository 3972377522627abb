import { setImmediate as nextTurn } from "node:timers/promises";
import { app, userFiles } from "@zorvy/desktop-shell";
import { normalizeVersion } from "@zorvy/utils";
import { pageHostsOf } from "../config/AuthConfig.ts";
import { bindDesktopConfig, type DesktopConfig } from "../config/desktopConfig.ts";
import type { DeveloperTools } from "../DevtoolsManager/DeveloperTools.ts";
import { noUpdater, type Updater, type UpdaterLaunch } from "../UpdateManager/Updater.ts";
import { applyAppLocale } from "./appLocale.ts";
import { handleInstallerEvent } from "./handleInstallerEvent.ts";
import { classifyLaunch, parseRunArguments, splitSignInCallbacks } from "./runArguments.ts";

export interface ApplicationConfig extends DesktopConfig {
  /** The main process part of the developer tools. Only set by the developers' entry point. */
  devtools?: DeveloperTools;
}

/**
 * Starts the application, or passes the requested files to the running instance. The browser starts only after
 * everything imported here is loaded, so whatever can be loaded later belongs in `runApplication`.
 */
export async function startApplication(config: ApplicationConfig): Promise<void> {
  bindDesktopConfig(config);
  userFiles.program = config.userFilesEntry;
  app.name = config.identity.installerName;
  app.title = config.identity.productName;
  app.version = normalizeVersion(config.version);
  if (config.deployment.kind === "saas") app.webHosts = pageHostsOf(config.deployment.auth);
  applyAppLocale();
  if (handleInstallerEvent(process.argv.slice(2), app.path("executable"))) return app.quit();

  // A copy that runs from source would replace an installed one.
  const updater = config.updater && app.packaged ? await loadUpdater(config.updater) : noUpdater;
  const commandLine = splitSignInCallbacks(process.argv.slice(2), config.authProtocol).ordinary;
  const runArguments = parseRunArguments(commandLine, process.cwd());
  const launch = classifyLaunch(runArguments, updater.supportsHealthLaunch);
  if (launch.kind === "reject") {
    const { MainLogger } = await import("../logging/MainLogger.ts");
    const additional = { reason: launch.reason };
    new MainLogger().error("Updater health launch arguments were rejected", "desktop", { additional });
    return app.quit();
  }
  // The lock comes first: only its owner may write to the user's folders, and getting it also starts the browser.
  if (!(await becomeApplication(updater, launch))) return app.quit();
  // The browser takes longest to start, and starts only after this turn of the event loop.
  await nextTurn();
  userFiles.prepare();
  const { runApplication } = await import("./runApplication.ts");
  await runApplication(config, updater, commandLine, runArguments.files);
}

/**
 * Returns whether this process is now the application. If not, the running instance has received the user's request.
 */
async function becomeApplication(updater: Updater, launch: UpdaterLaunch): Promise<boolean> {
  try {
    let outcome = await updater.runUpdaterStartup(launch);
    // If the other instance is ending, this process takes its place.
    while (outcome === "secondary" && !(await app.forwardLaunch())) outcome = await updater.runUpdaterStartup(launch);
    return outcome === "ready";
  } catch (error) {
    if (!app.storageFailure) throw error;
    const [{ ZorvyDialog }, { storageDialog }] = await Promise.all([
      import("../ZorvyDialog.ts"),
      import("./storageDialog.ts"),
    ]);
    await new ZorvyDialog().show(storageDialog("refused"));
    return false;
  }
}

async function loadUpdater(config: NonNullable<DesktopConfig["updater"]>): Promise<Updater> {
  const { ApplicationUpdater } = await import("../UpdateManager/ApplicationUpdater.ts");
  return new ApplicationUpdater(config);
}
