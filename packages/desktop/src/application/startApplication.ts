import { setImmediate as nextTurn } from "node:timers/promises";
import { app, userFiles } from "@zorvy/desktop-shell";
import { normalizeVersion } from "@zorvy/utils";
import { pageHostsOf } from "../config/AuthConfig.ts";
import { bindDesktopConfig, type DesktopConfig } from "../config/desktopConfig.ts";
import type { DeveloperTools } from "../DevtoolsManager/DeveloperTools.ts";
import { type Launch, noUpdater, type Updater } from "../UpdateManager/Updater.ts";
import { speakAppLocale } from "./appLocale.ts";
import { handleInstallerEvent } from "./handleInstallerEvent.ts";
import { classifyLaunch, parseRunArguments, splitSignInCallbacks } from "./runArguments.ts";

export interface ApplicationConfig extends DesktopConfig {
  /** The main process's half of the developer tools. Only the developers' entry has it. */
  devtools?: DeveloperTools;
}

/**
 * Runs the application, or lets the instance that runs already do what the user wants. The browser waits for all that
 * this module imports, so whatever can be loaded later belongs to `runApplication`.
 */
export async function startApplication(config: ApplicationConfig): Promise<void> {
  bindDesktopConfig(config);
  userFiles.program = config.userFilesEntry;
  app.name = config.identity.installerName;
  app.title = config.identity.productName;
  app.version = normalizeVersion(config.version);
  if (config.deployment.kind === "saas") app.webHosts = pageHostsOf(config.deployment.auth);
  speakAppLocale();
  if (handleInstallerEvent(process.argv.slice(2), app.path("executable"))) return app.quit();

  // A copy that runs from its source would replace an installed one.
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
  // The lock comes first of all: its holder alone writes to the user's folders, and the browser starts with it.
  if (!(await becomeApplication(updater, launch))) return app.quit();
  // The browser takes longest, and is on its way only after this turn.
  await nextTurn();
  userFiles.prepare();
  const { runApplication } = await import("./runApplication.ts");
  await runApplication(config, updater, commandLine, runArguments.files);
}

/** Returns whether this process is the application now. If not, whoever is has been told what the user wants. */
async function becomeApplication(updater: Updater, launch: Launch): Promise<boolean> {
  try {
    let outcome = await updater.runUpdaterStartup(launch);
    // The other instance may be ending, and leave its place to this one.
    while (outcome === "secondary" && !(await app.passStartOn())) outcome = await updater.runUpdaterStartup(launch);
    return outcome === "ready";
  } catch (error) {
    if (!app.storageFailure) throw error;
    const [{ ZorvyDialog }, { storageNotice }] = await Promise.all([
      import("../ZorvyDialog.ts"),
      import("./storageNotice.ts"),
    ]);
    await new ZorvyDialog().show(storageNotice("refused"));
    return false;
  }
}

async function loadUpdater(config: NonNullable<DesktopConfig["updater"]>): Promise<Updater> {
  const { ApplicationUpdater } = await import("../UpdateManager/ApplicationUpdater.ts");
  return new ApplicationUpdater(config);
}
