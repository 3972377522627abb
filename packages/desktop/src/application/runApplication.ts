import { app } from "@zorvy/desktop-shell";
import { createMessages, getLocale } from "@zorvy/i18n";
import { logger, reaction } from "@zorvy/signals";
import { type DialogButtonRole, type DialogEntry, platformFlags, startTimer } from "@zorvy/utils";
import { authRuntime } from "../AuthManager/AuthRuntime.ts";
import { autoRecoverManager } from "../AutoRecoverManager/AutoRecoverManager.ts";
import { appSession } from "../appSession.ts";
import type { DesktopConfig } from "../config/desktopConfig.ts";
import { documentFactory } from "../FileManager/documentFactory.ts";
import { checkCrashDumps, deleteCrashDumps } from "../help/checkCrashDumps.ts";
import { LandingWindowController } from "../LandingManager/LandingWindowController.ts";
import { refreshSystemRecent } from "../LandingManager/listRecentFiles.ts";
import { openMainLog } from "../logging/openMainLog.ts";
import { featureFlagsSettings } from "../SettingsManager/FeatureFlagsSettings.ts";
import { SettingsManager } from "../SettingsManager/SettingsManager.ts";
import { collectSystemInformation } from "../system/collectSystemInformation.ts";
import { getUserDisplayName } from "../system/getUserDisplayName.ts";
import { systemInfo } from "../system/SystemInfoService.ts";
import { updateFeedback } from "../UpdateManager/UpdateFeedback.ts";
import type { Updater } from "../UpdateManager/Updater.ts";
import { usageStatistics } from "../usageStatistics/UsageStatistics.ts";
import { DocumentOpener } from "../WindowManager/DocumentOpener.ts";
import { showDialogAbove } from "../WindowManager/showDialogAbove.ts";
import { WindowManager } from "../WindowManager/WindowManager.ts";
import { ZorvyDialog } from "../ZorvyDialog.ts";
import { applyAppLocale } from "./appLocale.ts";
import { damagedSettingsDialog } from "./damagedSettingsDialog.ts";
import { OpenRequests } from "./OpenRequests.ts";
import { offerRecoveryCopies, showRecoverableDrafts } from "./offerRecoveryCopies.ts";
import { QuitCoordinator } from "./QuitCoordinator.ts";
import { parseRunArguments, splitSignInCallbacks } from "./runArguments.ts";
import type { ApplicationConfig } from "./startApplication.ts";
import { storageDialog } from "./storageDialog.ts";

const { t } = createMessages({
  failed_title: {
    ru: "Невозможно открыть приложение",
    en: "The application can’t start",
    tr: "Uygulama başlatılamıyor",
    kk: "Қолданбаны ашу мүмкін емес",
  },
  failed_description: {
    ru: "Произошла критическая ошибка при открытии приложения.",
    en: "A critical error occurred while it was starting.",
    tr: "Başlatılırken kritik bir hata oluştu.",
    kk: "Қолданбаны ашу кезінде күрделі қате орын алды.",
  },
});

const BROWSER_LOSS_MEMORY_MS = 30_000;

/** Runs the only instance of the application. `commandLine` must not contain secrets. */
export async function runApplication(
  config: ApplicationConfig,
  updater: Updater,
  commandLine: string[],
  files: readonly string[],
): Promise<void> {
  openMainLog();
  outliveErrors();
  const additional = { commandLine, appName: app.name, version: config.version, commitSha: config.commit };
  logger.info("Start application", "desktop", { additional });
  logger.info(`Crash reports are stored in: ${app.path("crashDumps")}`, "desktop");
  claimSignInScheme(config);

  const settings = new SettingsManager(app.path("userData"));
  settings.runInit();
  const windows = new WindowManager(settings);
  const opener = new DocumentOpener(windows, documentFactory(settings));
  if (config.devtools) await config.devtools.start(settings, windows, opener, updater);
  applyAppLocale(featureFlagsSettings.flags);
  logger.info("Set application locale", "desktop", { additional: { locale: getLocale() } });
  usageStatistics.prepare(settings);
  windows.onLandingCreated((window) => new LandingWindowController(window, windows, opener, settings).runInit());
  const requests = new OpenRequests((path) => opener.openFile(path));
  const quitting = new QuitCoordinator({
    prepareUpdate: (intent) => updater.prepareUpdate(intent),
    writeRecoveryCopies: () => windows.writeRecoveryCopies(),
    closeAllWindows: () => windows.closeAll(),
    finishUpdate: (intent) => updater.finishUpdate(intent),
    persist: async () => {
      await usageStatistics.stop();
      await settings.flush();
      await deleteCrashDumps();
    },
    quit: () => app.quit(),
    resume: () => {
      if (!windows.editors.length && !windows.landing) void opener.openDefaultWindow();
    },
  });
  updateFeedback.install = () => quitting.request("update");
  app.on("before-quit", (event) => quitting.beforeQuit(event));
  app.on("session-end", () => quitting.endSession());
  app.on("browser-lost", () => void recoverWindows(windows, opener));
  app.on("window-all-closed", async () => {
    if (platformFlags.isMacOS) return;
    // The user may have opened another document just before the last window closed.
    await opener.settle();
    if (app.windows().every(({ isOffscreen }) => isOffscreen)) quitting.request("normal");
  });
  reaction(
    () => appSession.isQuitting,
    (isQuitting) => app.holdSecondLaunches(isQuitting),
  );
  app.on("second-instance", (words, workingFolder) => {
    const { ordinary, callbacks } = splitSignInCallbacks(words, config.authProtocol);
    logger.info("Got second instance", "desktop", { additional: { commandLine: ordinary } });
    const { files: requested } = parseRunArguments(ordinary, workingFolder);
    for (const address of callbacks) if (authRuntime.completeBrowserSignIn(address)) windows.openLanding();
    if (requested.length) requests.request(requested);
    else if (appSession.ready && !callbacks.length) void opener.openDefaultWindow();
  });

  void refreshSystemRecent(settings.files);
  requests.request(files);
  await authRuntime.initialize(settings);
  try {
    // The worker reads the first file while the browser is still starting.
    await requests.openPending();
    if (!windows.editors.length && !windows.landing) await opener.openDefaultWindow();
    // Starting a process blocks this one. Done now, it doesn't delay the first window.
    learnAboutMachine();
    await app.whenReady();
    logger.info("app.ready", "desktop");
    appSession.ready = true;
    // Opens files that were requested in the last moment.
    await requests.openPending();
    logger.info("Application is initialized and ready to work", "desktop");
    void tellOfStorage(settings, windows);
    void returnToWork(windows, opener);
  } catch (error) {
    logger.error("Unable to start the application", "desktop", { error });
    await new ZorvyDialog().show({
      severity: "CRITICAL",
      title: t("failed_title"),
      description: t("failed_description"),
    });
    app.quit();
  }
  usageStatistics.start();
  updater.start();
  // The developers' build must not replace the desktop entry of the released one.
  if (config.devtools) return;
  app
    .addToDesktopMenus(config.identity.productName)
    .catch((error) => logger.warn("Unable to write the desktop entry", "desktop", { error }));
}

/** Reports problems with the folder of the user's data. Shown above the documents that the user has opened. */
async function tellOfStorage(settings: SettingsManager, windows: WindowManager): Promise<void> {
  const { storageFailure: error } = app;
  if (error) logger.error("The folder with the user's data takes no files", "desktop", { error });
  // Waits until all settings have been read, so that `damagedCopies` is complete.
  await settings.flush();
  const notice = error ? storageDialog("limited") : damagedSettingsDialog(settings.damagedCopies);
  if (notice) await tellInFront(windows, notice);
}

/** Shows a message above the last window that doesn't concern its document. A user who is typing isn't interrupted. */
function tellInFront(windows: WindowManager, entry: DialogEntry): Promise<DialogButtonRole> {
  return showDialogAbove(() => windows.editors.at(-1)?.window ?? windows.landing, {
    ...entry,
    leavesFocus: "ifWriting",
  });
}

/** After a crash, first restores the user's work, and then asks for a report. */
async function returnToWork(windows: WindowManager, opener: DocumentOpener): Promise<void> {
  await showRecoverableDrafts(windows);
  await offerRecoveryCopies("ended", windows, opener);
  await autoRecoverManager.cleanup();
  await checkCrashDumps((entry) => tellInFront(windows, entry)).catch((error) =>
    logger.error("Unable to check crash reports", "desktop", { error }),
  );
}

let browserLostAt = Number.NEGATIVE_INFINITY;

/** Opens the start window again after the browser has crashed. Repeated crashes end the application. */
async function recoverWindows(windows: WindowManager, opener: DocumentOpener): Promise<void> {
  const now = performance.now();
  const isLasting = now - browserLostAt < BROWSER_LOSS_MEMORY_MS;
  browserLostAt = now;
  logger.error("The browser has ended", "desktop");
  if (appSession.isQuitting || isLasting) return;
  // Must be synchronous, because the application ends with its last window.
  windows.openLanding();
  await windows.finishTeardowns();
  await offerRecoveryCopies("lost_windows", windows, opener);
}

/** Registers the URL scheme that a browser uses to return from signing in. On Windows, the installer has done that. */
function claimSignInScheme({ deployment, authProtocol }: DesktopConfig): void {
  if (deployment.kind !== "saas" || (platformFlags.isWindows && app.packaged)) return;
  app
    .registerUrlScheme(authProtocol)
    .catch((error) => logger.warn("Unable to register the URL scheme", "desktop", { error }));
}

/** An uncaught error must not end the application with its open documents. */
function outliveErrors(): void {
  process.on("uncaughtException", (error) => logger.error("Unexpected error", "desktop", { error }));
}

/** Reads the user's name and, after the first document has opened, information about the system. */
function learnAboutMachine(): void {
  void getUserDisplayName().then((name) => {
    appSession.userName = name;
  });
  startTimer(() => {
    Promise.all([collectSystemInformation(), systemInfo.getInfo()]).then(
      ([machine, system]) => {
        const { version, locale, versions } = app;
        const additional = { app: { version, locale, ...versions }, system: { ...machine, ...system } };
        logger.info("System information", "desktop", { additional });
      },
      (error) => logger.warn("Unable to collect system information", "desktop", { error }),
    );
  }, 10_000);
}
