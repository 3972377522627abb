import type { FileHandle } from "node:fs/promises";
import { join } from "node:path";
import { logger } from "@zorvy/signals";
import {
  ArtifactStore,
  abandonOperation,
  createOwnFile,
  type HealthAcknowledgement,
  lockFile,
  type OperationFailure,
  type OperationPaths,
  type OperationPhase,
  type OperationReference,
  type OperationRequest,
  type OperationResult,
  readInstalledVersion,
  replaceOwnFile,
} from "@zorvy/updater";
import { hasErrorCode, sleep, startTimer, withResolvers } from "@zorvy/utils";
import { endSession, isAlive, waitForEnd } from "../processes.ts";
import { HealthEndpoint } from "./HealthEndpoint.ts";
import { HelperError, InstallHelper } from "./InstallHelper.ts";
import { installationFolderOf } from "./installationFolderOf.ts";
import type { Journal } from "./Journal.ts";
import { PausedApplication } from "./PausedApplication.ts";
import { showRepairMessage } from "./showRepairMessage.ts";

/** The fields of a result except the operation's identity and the time. */
type Ending<Result = OperationResult> = Result extends OperationResult
  ? Omit<Result, "schemaVersion" | "completedAt" | keyof OperationReference>
  : never;
/** The next phase, or undefined if the operation has its result. */
type Next = OperationPhase | undefined;

export interface CoordinatorOptions {
  userDataPath: string;
  paths: OperationPaths;
  /** While it is open, no other coordinator can work on the operation. */
  lock: FileHandle;
  request: OperationRequest;
  journal: Journal;
}

/** Before it quits, the application asks about each unsaved document. */
const EXIT_LIMIT_MS = 5 * 60_000;
const RELATED_EXIT_LIMIT_MS = 60_000;
/** How long an installer may continue after its helper has ended. */
const INSTALLER_LIMIT_MS = 15 * 60_000;
/** A program with incompatible files ends within this time after its start. */
const STARTUP_FAILURE_MS = 20_000;
const ROLLBACK_ATTEMPTS = 3;
const BUSY_PAUSE_MS = 1000;
/** Failures caused by the release, which would happen again in another attempt. */
const REJECTIONS: readonly string[] = ["MANIFEST_VERIFICATION_FAILED", "ARTIFACT_VERIFICATION_FAILED"];

/**
 * Installs an update while the application is closed, and starts the new version. If the new version doesn't report
 * that it works, the old one is installed again. Each phase is written to the journal before it begins, and another
 * coordinator can repeat it.
 */
export class Coordinator {
  readonly #options: CoordinatorOptions;
  #helper: InstallHelper | undefined;

  readonly #phases: Partial<Record<OperationPhase, () => Promise<Next>>> = {
    PREPARE_TO_QUIT: async () => "WAIT_FOR_PROCESS_EXIT",
    WAIT_FOR_PROCESS_EXIT: () => this.#awaitApplication(),
    INSTALL: () => this.#install(),
    RECONCILE_INSTALL: () => this.#reconcileInstall(),
    VERIFY_INSTALLED_VERSION: async () => "LAUNCH",
    LAUNCH: () => this.#tryTarget(),
    HEALTH_CHECK: () => this.#tryTarget(),
    COMMIT: () => this.#commitAgain(),
    ROLLBACK: () => this.#rollBack(),
    RECONCILE_ROLLBACK: () => this.#reconcileRollback(),
    VERIFY_ROLLBACK: async () => "LAUNCH_LKG",
    LAUNCH_LKG: () => this.#launchOldVersion(),
  };

  constructor(options: CoordinatorOptions) {
    this.#options = options;
  }

  get #state() {
    return this.#options.journal.state;
  }

  /** The command that starts the installed application. */
  get #launcher(): string {
    return `/usr/bin/${this.#options.request.installation.executableName}`;
  }

  /** Continues an operation from its current phase. */
  async run(): Promise<void> {
    try {
      for (let phase: Next = this.#state.phase; phase; ) {
        const begin: (() => Promise<Next>) | undefined = this.#phases[phase];
        if (!begin) throw new Error(`Nothing is known to follow ${phase}`);
        logger.info(`Begin ${phase}`);
        await this.#options.journal.write({ phase });
        phase = await begin();
      }
    } finally {
      await this.#helper?.finish();
    }
  }

  /** Continues the work of another coordinator. If that one hadn't started the installation, it is postponed. */
  async resume(): Promise<void> {
    const { phase } = this.#state;
    await waitForEnd([this.#options.request.sourceApplication.mainProcess], EXIT_LIMIT_MS);
    if (["PREPARE_TO_QUIT", "WAIT_FOR_PROCESS_EXIT", "INSTALL"].includes(phase)) {
      await this.#options.journal.write({ phase: "RECONCILE_INSTALL" });
    }
    await this.run();
  }

  /**
   * Abandons an operation that can't continue and starts the application, so that the user can keep working. Does
   * nothing if the application is damaged.
   */
  async abandon(): Promise<void> {
    const { userDataPath, request } = this.#options;
    if (!(await this.#readInstalledVersion())) return;
    await abandonOperation(userDataPath, request.operationId);
    // The application ends after it has handed over the operation, which may have been a moment ago.
    await waitForEnd([request.sourceApplication.mainProcess], EXIT_LIMIT_MS);
    await this.#startApplication();
  }

  /** Starts the installed version, unless the application is still running. */
  async #startApplication(): Promise<void> {
    if (isAlive(this.#options.request.sourceApplication.mainProcess)) return;
    const application = await PausedApplication.start(this.#launcher);
    application.release();
  }

  /** Starts the damaged application, which tells the user what to do. If it can't start, this process does it. */
  async #startDamagedApplication(): Promise<void> {
    const ending = withResolvers<boolean>();
    const application = await PausedApplication.start(this.#launcher).catch(() => undefined);
    application?.onExit((hasFailed) => ending.resolve(hasFailed));
    application?.release();
    startTimer(() => ending.resolve(false), STARTUP_FAILURE_MS);
    if (!application || (await ending.promise)) await showRepairMessage();
  }

  async #awaitApplication(): Promise<Next> {
    const { mainProcess, relatedProcesses } = this.#options.request.sourceApplication;
    const hasEnded =
      (await waitForEnd([mainProcess], EXIT_LIMIT_MS)) && (await waitForEnd(relatedProcesses, RELATED_EXIT_LIMIT_MS));
    return hasEnded ? "INSTALL" : this.#leaveAsItWas(this.#failure("PROCESS_EXIT_TIMEOUT"));
  }

  async #install(): Promise<Next> {
    const { target, rollback } = this.#options.request;
    const installed = await this.#readInstalledVersion();
    // Another user of this computer may have installed it already.
    if (installed === target.version) return "RECONCILE_INSTALL";
    if (installed !== rollback.version) return this.#leaveAsItWas(this.#failure("INSTALLED_VERSION_MISMATCH"));
    try {
      const helper = await this.#getHelper();
      await this.#options.journal.write({ installAttempts: 1 });
      await helper.install("target");
    } catch (error) {
      if (!(error instanceof HelperError)) throw error;
      if (error.code === "AUTHORIZATION_CANCELLED") {
        return this.#conclude({ status: "AUTHORIZATION_CANCELLED", phase: "INSTALL" }, "start");
      }
      const failure = this.#failure(error.code, error.diskSpace);
      if (REJECTIONS.includes(failure.code)) {
        return this.#conclude({ status: "TERMINAL_FAILURE", failure }, "start");
      }
      await this.#options.journal.write({ failure });
    }
    return "RECONCILE_INSTALL";
  }

  /** If the installer was interrupted, only the system knows whether it has installed the version. */
  async #reconcileInstall(): Promise<Next> {
    await this.#awaitInstaller();
    const { target, rollback } = this.#options.request;
    const installed = await this.#readInstalledVersion();
    if (installed === target.version) return "VERIFY_INSTALLED_VERSION";
    const failure = this.#state.failure ?? this.#failure("INSTALLER_FAILED");
    if (installed === rollback.version) return this.#leaveAsItWas(failure);
    await this.#options.journal.write({ failure });
    return "ROLLBACK";
  }

  async #tryTarget(): Promise<Next> {
    const { journal, request } = this.#options;
    // A new version that an earlier coordinator has started can't connect to this one.
    if (this.#state.targetProcess) await endSession(this.#state.targetProcess);
    const decision = withResolvers<boolean>();
    let isDecided = false;
    const decide = (isHealthy: boolean) => {
      if (isDecided) return;
      isDecided = true;
      decision.resolve(isHealthy && this.#commit().then(() => true));
    };
    const endpoint = await HealthEndpoint.open(async (message) => {
      decide(this.#isFromTarget(message));
      return (await decision.promise) ? "ACCEPTED" : "REJECTED";
    });
    const stopTimer = startTimer(() => decide(false), request.healthCheckTimeoutMs);
    let application: PausedApplication | undefined;
    let isHealthy = false;
    try {
      application = await PausedApplication.start(this.#launcher, this.#healthSwitches(endpoint.path));
      await journal.write({ phase: "HEALTH_CHECK", targetProcess: application.identity });
      application.onExit(() => decide(false));
      application.release();
      isHealthy = await decision.promise;
    } catch (error) {
      // If the command is missing, the new version is at fault.
      if (application) throw error;
      logger.error("The new version can't be started", undefined, { error });
    } finally {
      stopTimer();
      if (application && !isHealthy) await endSession(application.identity);
      await endpoint.close();
    }
    if (isHealthy) return;
    await journal.write({ failure: this.#failure(application ? "HEALTH_CHECK_FAILED" : "APPLICATION_LAUNCH_FAILED") });
    return "ROLLBACK";
  }

  #healthSwitches(endpoint: string): string[] {
    const { operationId, requestDigest } = this.#state;
    const values = { "health-endpoint": endpoint, "operation-id": operationId, "request-digest": requestDigest };
    return Object.entries(values).map(([name, value]) => `--zorvy-updater-${name}=${value}`);
  }

  /** Returns whether the message comes from the process that was started, and from the right version. */
  #isFromTarget(message: HealthAcknowledgement | undefined): boolean {
    const { operationId, healthNonce, target } = this.#options.request;
    const { targetProcess } = this.#state;
    return (
      message?.operationId === operationId &&
      message.healthNonce === healthNonce &&
      message.runningVersion === target.version &&
      message.process.pid === targetProcess?.pid &&
      isAlive(targetProcess)
    );
  }

  /** The new version reads the result as soon as it learns that it stays installed. */
  async #commit(): Promise<void> {
    await this.#options.journal.write({ phase: "COMMIT" });
    await this.#concludeCommit();
  }

  async #commitAgain(): Promise<Next> {
    await this.#concludeCommit();
    await this.#startApplication();
    return;
  }

  #concludeCommit(): Promise<Next> {
    const installedVersion = this.#options.request.target.version;
    return this.#conclude({ status: "COMMITTED", installedVersion, targetProcess: this.#state.targetProcess! });
  }

  async #rollBack(): Promise<Next> {
    if ((await this.#readInstalledVersion()) === this.#options.request.rollback.version) return "RECONCILE_ROLLBACK";
    try {
      const helper = await this.#getHelper();
      await this.#options.journal.write({ installAttempts: 1, rollbackAttempts: 1 });
      await this.#installOldVersion(helper);
    } catch (error) {
      logger.error("The old version can't be installed", undefined, { error });
    }
    return "RECONCILE_ROLLBACK";
  }

  /**
   * Possibly only this version can be installed completely. Therefore, the installation is repeated if it fails, and
   * waits for other installers.
   */
  async #installOldVersion(helper: InstallHelper): Promise<void> {
    const deadline = performance.now() + INSTALLER_LIMIT_MS;
    for (let failures = 0; ; ) {
      try {
        return await helper.install("rollback");
      } catch (error) {
        const isBusy = error instanceof HelperError && error.code === "INSTALLER_START_FAILED";
        if (!isBusy) failures++;
        if (!helper.isRunning || failures === ROLLBACK_ATTEMPTS || performance.now() > deadline) throw error;
      }
      await sleep(BUSY_PAUSE_MS);
    }
  }

  async #reconcileRollback(): Promise<Next> {
    await this.#awaitInstaller();
    const { rollback } = this.#options.request;
    if ((await this.#readInstalledVersion()) === rollback.version) return "VERIFY_ROLLBACK";
    const failure = this.#failure("ROLLBACK_INSTALLER_FAILED");
    await this.#conclude({ status: "REPAIR_REQUIRED", failure, recoveryArtifact: rollback });
    await this.#startDamagedApplication();
    return;
  }

  async #launchOldVersion(): Promise<Next> {
    const application = await PausedApplication.start(this.#launcher);
    await this.#options.journal.write({ rollbackProcess: application.identity });
    await this.#conclude({
      status: "ROLLED_BACK",
      restoredVersion: this.#options.request.rollback.version,
      rollbackProcess: application.identity,
      failure: this.#state.failure ?? this.#failure("INTERNAL_FAILURE"),
    });
    application.release();
    return;
  }

  /** Ends an operation that has changed nothing. */
  #leaveAsItWas(failure: OperationFailure): Promise<Next> {
    return this.#conclude({ status: "RETRY_READY", failure }, "start");
  }

  /** Writes the result. Without it, a newly started version would assume that the operation is still running. */
  async #conclude(ending: Ending, then?: "start"): Promise<Next> {
    const { operationId, requestDigest } = this.#state;
    const result = { schemaVersion: 1, operationId, requestDigest, completedAt: Date.now(), ...ending };
    await replaceOwnFile(this.#options.paths.result, Buffer.from(JSON.stringify(result)));
    // The result is valid even if this fails.
    await this.#options.journal.write({ phase: ending.status }).catch((error) => {
      logger.warn("The journal can't be ended", undefined, { error });
    });
    logger.info(`End with ${ending.status}`, undefined, { additional: { ...ending } });
    if (then) await this.#startApplication();
    return;
  }

  #readInstalledVersion(): Promise<string | undefined> {
    const { installation, target } = this.#options.request;
    if (installation.kind !== "linux") throw new Error(`Nothing is known of installations of ${installation.kind}`);
    return readInstalledVersion(target.installerKind, installation.packageName);
  }

  #failure(code: OperationFailure["code"], diskSpace: OperationFailure["diskSpace"] = null): OperationFailure {
    return { code, phase: this.#state.phase, diskSpace } as OperationFailure;
  }

  /** The helper runs as long as the coordinator, so that the user enters the password only once. */
  async #getHelper(): Promise<InstallHelper> {
    if (this.#helper?.isRunning) return this.#helper;
    const { request, paths, userDataPath } = this.#options;
    const cache = new ArtifactStore({ userDataPath });
    const lock = await this.#lockInstaller();
    if (!lock) throw new HelperError("HELPER_UNAVAILABLE");
    try {
      this.#helper = await InstallHelper.start({
        home: installationFolderOf(request.installation),
        lock,
        pathOf: (entry) => cache.pathOf(entry),
        keepOutput: (release, output) =>
          replaceOwnFile(join(paths.operation, `${release}-installer.log`), Buffer.from(output)),
      });
    } finally {
      // The helper and the system's installer have inherited it.
      await lock.close();
    }
    await this.#helper.prepare(request);
    return this.#helper;
  }

  /** A helper that was killed may have left a running installer. */
  async #awaitInstaller(): Promise<void> {
    if (this.#helper?.isRunning) return;
    const lock = await this.#lockInstaller();
    if (!lock) throw new Error("The system's installer doesn't end");
    await lock.close();
  }

  async #lockInstaller(): Promise<FileHandle | undefined> {
    const path = join(this.#options.paths.operation, "installer.lock");
    await createOwnFile(path, new Uint8Array()).catch((error) => {
      if (!hasErrorCode(error, "EEXIST")) throw error;
    });
    return lockFile(path, INSTALLER_LIMIT_MS);
  }
}
