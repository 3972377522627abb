/*
 * Creates, starts, inspects and resumes update operations by running the coordinator and by using
 * files below the user data folder. `createOperation` turns a prepared update into a stored
 * request and returns the reference that the later calls need. These calls read the request from
 * disk again, so they also work in a process that didn't create it. `resumeCoordinator`
 * additionally needs the state that `inspectCoordinator` has reported. The only state kept in
 * memory between calls is the prepared source, which `prepareInstallation` fills and
 * `createOperation` uses up.
 */
import { randomBytes } from "node:crypto";
import { dirname, join } from "node:path";
import { err, ok, type Result, VError } from "@zorvy/utils";
import type { UpdaterConfig } from "../config/UpdaterConfig.ts";
import { createUpdateError, UpdateError, type UpdateErrorCode, wrapUpdateError } from "../errors/UpdateError.ts";
import { readOwnFile } from "../files/readOwnFile.ts";
import { replaceOwnFile } from "../files/writeOwnFile.ts";
import type { RequestNotPersistedState } from "../flow/AppUpdateState.ts";
import { logUpdateEvent, logUpdateWarning, measureDuration } from "../log/logUpdateEvent.ts";
import { acknowledgeHealth } from "../operation/acknowledgeHealth.ts";
import {
  type CoordinatorInspection,
  MAX_INSPECTION_BYTES,
  readCoordinatorInspection,
} from "../operation/CoordinatorInspection.ts";
import { createOperationStorage } from "../operation/createOperationStorage.ts";
import { type OperationReference, operationBindingMatches } from "../operation/OperationReference.ts";
import { type InstallationIdentity, installationKindOf, type OperationRequest } from "../operation/OperationRequest.ts";
import type { OperationResult } from "../operation/OperationResult.ts";
import { abandonOperation, isCoordinatorAlive } from "../operation/operationOwner.ts";
import { operationPaths } from "../operation/operationPaths.ts";
import { readInstalledVersion } from "../operation/readInstalledVersion.ts";
import { readCoordinatorResult, readOperationRequestFile } from "../operation/readOperationFiles.ts";
import { discardRecoveryAnchor, discoverRecoveryAnchor, persistRecoveryAnchor } from "../operation/recoveryAnchor.ts";
import type { SourceApplicationIdentity } from "../operation/SourceApplicationIdentity.ts";
import type { ActiveOperation, InstallState } from "../state/InstallState.ts";
import { installerKindOf, type TargetSystem } from "../values.ts";
import { digestExecutable, type Executable, findPinnedExecutable, pinExecutable } from "./Executable.ts";
import { inspectSourceApplication, type RelatedProcess } from "./inspectSourceApplication.ts";
import { type LaunchOutcome, launchCoordinator, resumeCoordinator, runForOutput } from "./runCoordinator.ts";
import { validateHandoffState } from "./validateHandoffState.ts";

/**
 * Expected failures are returned as an `UpdateError` instead of being thrown, so callers have to
 * check `ok`.
 */
type Outcome<T = undefined> = Promise<Result<T, UpdateError>>;

/**
 * Some of these functions are taken out of the object before they are called or handed on, so an
 * implementation must not rely on `this`.
 */
export interface CoordinatorOperationOptions {
  /**
   * The root for the pinned coordinators, the stored operations and their notes.
   */
  userDataPath: string;
  /** The folder with the application's own programs. */
  resourcesPath: string;
  /**
   * Besides its other settings, this gives the running version, which decides on Windows whether
   * the application may still deal with an operation itself.
   */
  updater: UpdaterConfig;
  /** The identity of the installed application on each kind of system. */
  installation: { [Kind in InstallationIdentity["kind"]]?: Extract<InstallationIdentity, { kind: Kind }> };
  /** The socket of the coordinator that has started this process. */
  healthEndpoint: string | null;
  /** Settles when the application has started successfully. */
  healthReadiness(): Promise<unknown>;
  /**
   * If this rejects, the preparation fails with the reason `sourceProcessEnumerationFailed`.
   */
  relatedProcesses(): Promise<readonly RelatedProcess[]>;
  /**
   * A failure is passed on unchanged by the preparation, but only makes `isCompletelyInstalled`
   * return `false`.
   */
  target(): Outcome<TargetSystem>;
}

/** The state of an operation without a result. On Windows, the system's installer may own it. */
export type OwnershipInspection =
  CoordinatorInspection | { status: "EXTERNALLY_OWNED" } | { status: "NATIVE_OWNER_ABSENT" };

/** An operation without a result that a coordinator can resume. */
export type ResumableOperation = Extract<CoordinatorInspection, { coordinatorSha256: string }>;

/** Whether the coordinator continues directly, or after the restart of the computer that it has requested. */
export type ResumeMode = "continue" | "restartRequired" | "rollbackRestartRequired";

/**
 * What a request must say about this computer and the running application. It describes the
 * processes of one moment, so it is used for one request only.
 */
interface Source {
  target: TargetSystem;
  /**
   * The pinned copy in the user's data, not the program in the application's folder.
   */
  coordinator: Executable;
  /**
   * Set only on Windows, where the helper program exists.
   */
  windowsHelperSha256?: string;
  sourceApplication: SourceApplicationIdentity;
}

/**
 * An inspection that breaks one of these limits ends as `inspectionProcessFailed`, which says
 * nothing about the operation itself.
 */
const INSPECTION = {
  timeMs: 10_000,
  bytes: MAX_INSPECTION_BYTES,
  failure: "Updater operation inspection process failed",
};
/**
 * Enough for a sequence number in decimal digits: the largest safe integer has 16 of them.
 */
const MAX_NOTE_BYTES = 32;
/**
 * The two accepted answers have 6 and 7 bytes with their line feed, so 64 bytes are plenty.
 */
const BROKER = { timeMs: 2000, bytes: 64, failure: "Windows recovery ownership inspection failed" };

/**
 * All requests of the application to the coordinator, the program that installs updates while the application is
 * closed.
 */
export class CoordinatorOperation {
  readonly #options: CoordinatorOperationOptions;
  /**
   * Set only after a complete preparation and cleared by `createOperation`. A failed preparation
   * leaves it undefined, so the next call starts again.
   */
  #source: Source | undefined;

  constructor(options: CoordinatorOperationOptions) {
    this.#options = options;
  }

  /** Does the slow preparations of an installation in advance. */
  async prepareInstallation(): Outcome {
    // The payload isn't returned, but it stays in `#source` for the next `createOperation`. A
    // repeated call finds it there and does no further work.
    const source = await this.#prepareSource();
    return source.ok ? ok() : source;
  }

  /** Writes the request for the coordinator. */
  async createOperation(prepared: RequestNotPersistedState): Outcome<OperationReference> {
    const { release } = prepared.update.candidate;
    const versions = { targetVersion: release.version, rollbackVersion: prepared.update.rollback.version };
    // Started before the source is prepared, so the logged duration includes the slow work if it
    // wasn't done in advance.
    const measured = measureDuration();
    logUpdateEvent("operation.composition.started", versions);
    const event = "operation.composition.completed";
    // Returns at once after a successful `prepareInstallation`. Otherwise the programs and
    // processes are examined now.
    const source = await this.#prepareSource();
    if (!source.ok) {
      logUpdateEvent(event, { outcome: "sourcePreparationFailed", code: source.error.code }, "warn");
      return source;
    }
    // The processes of the application may have changed by the next time.
    this.#source = undefined;
    const { target, coordinator, windowsHelperSha256, sourceApplication } = source.payload;
    const { userDataPath, updater, installation } = this.#options;
    // Combines the prepared update with the facts about this computer. The nonce consists of 32
    // new random bytes, written as 64 hexadecimal digits, so two requests don't share one.
    const request = validateHandoffState(updater, prepared, {
      targetSystem: target,
      installation: installation[installationKindOf(target.platform)]!,
      sourceApplication,
      coordinatorSha256: coordinator.sha256,
      windowsHelperSha256,
      healthNonce: randomBytes(32).toString("hex"),
    });
    // Nothing has been stored for the operation at this point. The cached source is already gone,
    // so another attempt examines the processes again.
    if (!request.ok) {
      logUpdateEvent("operation.request.completed", { outcome: "rejected", code: request.error.code }, "warn");
      return request;
    }
    // The main process isn't among the related ones, hence the added 1: three child processes are
    // logged as 4.
    logUpdateEvent("operation.request.completed", {
      outcome: "created",
      platform: target.platform,
      architecture: target.arch,
      installerKind: request.payload.target.installerKind,
      ...versions,
      targetBytes: prepared.update.targetArtifact.size,
      rollbackBytes: prepared.update.rollback.artifact.size,
      sourceProcessCount: sourceApplication.relatedProcesses.length + 1,
      healthCheckTimeoutMs: request.payload.healthCheckTimeoutMs,
    });
    // Only a request that was accepted gets here. The returned reference carries the digest of the
    // request, by which later calls identify it together with the operation's id.
    try {
      const operation = await createOperationStorage({ userDataPath, request: request.payload });
      logUpdateEvent(event, { outcome: "persisted", requestDigest: operation.requestDigest, ...measured() });
      return ok(operation);
    } catch (error) {
      logUpdateWarning(event, error, { outcome: "persistenceFailed", ...measured() });
      return fail("HANDOFF_STATE_FAILED", "operationPersistenceFailed", error);
    }
  }

  /** Starts the coordinator, which then waits for this process to end. */
  async launchCoordinator(operation: OperationReference): Outcome<LaunchOutcome> {
    // A request that can't be read is reported with the code of the step that needed it, here the
    // launch.
    const request = await this.#readRequest(operation, "COORDINATOR_LAUNCH_FAILED");
    if (!request.ok) return request;
    const event = "operation.coordinator.launch.completed";
    const measured = measureDuration();
    try {
      // Starts the copy whose digest is in the request. Its content is hashed again on this path,
      // so a missing or changed copy ends in the `catch` below and nothing is started.
      const { executablePath } = await this.#findCoordinator(request.payload);
      const outcome = await launchCoordinator(executablePath, this.#options.userDataPath, operation);
      logUpdateEvent(event, { outcome, ...measured() });
      return ok(outcome);
    } catch (error) {
      logUpdateWarning(event, error, { outcome: "failed", ...measured() });
      return fail("COORDINATOR_LAUNCH_FAILED", "coordinatorProcessFailed", error);
    }
  }

  /** Finds out which program owns an operation that has no result. */
  async inspectCoordinator(operation: OperationReference): Outcome<OwnershipInspection> {
    // Used when there is no usable answer to judge. An answer that arrives but can't be read, or
    // that belongs to another operation, gets the code `COORDINATOR_INSPECTION_REJECTED` instead.
    const unavailable = "COORDINATOR_INSPECTION_UNAVAILABLE";
    const request = await this.#readRequest(operation, unavailable);
    if (!request.ok) return request;
    // For example, the request has rollback version 1.2.3 and version 1.3.0 is running on Windows.
    // Then the broker is asked, and the coordinator isn't run at all.
    if (this.#isOwnedBySystem(request.payload)) {
      const ownership = await this.#askBroker(operation);
      const versions = {
        runningVersion: this.#options.updater.identity.version,
        sourceVersion: request.payload.rollback.version,
      };
      // `null` means that the broker gave no valid answer, which differs from the answer that no
      // owner exists.
      const fields = { ...versions, ownership: ownership.ok ? ownership.payload.status : null };
      logUpdateEvent("operation.coordinator.inspection.deferredToNativeBroker", fields);
      return ownership;
    }
    let answer: Uint8Array;
    try {
      const { executablePath } = await this.#findCoordinator(request.payload);
      const words = ["inspect-operation", this.#options.userDataPath, operation.operationId, operation.requestDigest];
      // Only the standard output counts here. Diagnostics on the error output don't invalidate the
      // answer, unlike with the broker.
      answer = (await runForOutput(executablePath, words, INSPECTION)).stdout;
    } catch (error) {
      logUpdateWarning("coordinator.operationInspection.process.failed", error);
      return fail(unavailable, "inspectionProcessFailed", error);
    }
    // A process that ran without an error may still have printed something unusable, so its output
    // is parsed as a separate step with its own reason.
    const inspection = readCoordinatorInspection(answer);
    if (!inspection.ok) return fail("COORDINATOR_INSPECTION_REJECTED", "inspectionOutputRejected", inspection.error);
    // An answer without a state has nothing to compare and is accepted. One with a state must
    // match the reference, or the caller would act on the state of a different operation.
    const isBound = !("state" in inspection.payload) || operationBindingMatches(operation, inspection.payload.state);
    return isBound ? inspection : fail("COORDINATOR_INSPECTION_REJECTED", "inspectionBindingMismatch");
  }

  /**
   * Lets a coordinator resume an operation that no other one is working on. If the operation makes no progress, it
   * isn't resumed again.
   */
  async resumeCoordinator(
    operation: OperationReference,
    { coordinatorSha256, state }: ResumableOperation,
    mode: ResumeMode,
  ): Outcome {
    const code = "COORDINATOR_RESUME_FAILED";
    const request = await this.#readRequest(operation, code);
    if (!request.ok) return request;
    // Checked before the note is written, so a refusal doesn't count as an attempt to resume.
    if (this.#isOwnedBySystem(request.payload)) return fail(code, "sourceCoordinatorOwnedByNativeBroker");
    // This small file in the operation's folder holds the sequence number at which a coordinator
    // was last resumed. Being on disk, it still counts after a restart of the application.
    const note = join(operationPaths(this.#options.userDataPath, operation.operationId).operation, "resumed");
    const sequence = String(state.sequence);
    // A note that can't be read, such as the missing one before the first attempt, is treated like
    // no note, and the operation is resumed.
    const noted = await readOwnFile(note, MAX_NOTE_BYTES);
    // If the note says 7 and the state is still at 7, the last coordinator has achieved nothing
    // and another would probably do the same. At 8 there was progress, so the operation is resumed
    // and the note becomes 8.
    if (noted.ok && noted.payload.toString() === sequence) {
      // Built directly instead of with `fail`, because this error must be marked as terminal.
      return err(new UpdateError(code, { reason: "noProgress" }, undefined, "terminal"));
    }
    const event = "operation.coordinator.resume.completed";
    const measured = measureDuration();
    try {
      // Written before the start, so that an attempt counts even if this process ends right after
      // it. If the note can't be written, no coordinator is started, since the limit on attempts
      // couldn't be kept.
      await replaceOwnFile(note, Buffer.from(sequence));
      // The digest reported by the inspection takes the place of the one in the request. The
      // platform, which decides the file name, still comes from the request.
      const { executablePath } = await this.#findCoordinator({ ...request.payload, coordinatorSha256 });
      // The coordinator isn't told which of the two kinds of restart took place; only the log
      // keeps the difference.
      const isAfterRestart = mode !== "continue";
      await resumeCoordinator(executablePath, this.#options.userDataPath, operation, { isAfterRestart });
      logUpdateEvent(event, { outcome: "spawned", mode, ...measured() });
      return ok();
    } catch (error) {
      logUpdateWarning(event, error, { outcome: "failed", mode, ...measured() });
      return fail(code, "coordinatorProcessFailed", error);
    }
  }

  /** Resolves when the application has started successfully. */
  async awaitStartupReadiness(): Outcome {
    try {
      await this.#options.healthReadiness();
      return ok();
    } catch (error) {
      // Has the same code as an inspection without an answer, so callers have to tell the two
      // apart by the reason.
      return fail("COORDINATOR_INSPECTION_UNAVAILABLE", "startupReadinessRejected", error);
    }
  }

  /** Confirms to the coordinator that has started this process that the new version works. */
  acknowledgeHealth(operation: Omit<ActiveOperation, "startedAt">): Outcome {
    // The readiness function is handed on without being called here, so this method doesn't itself
    // wait for the startup.
    const { userDataPath, updater, healthEndpoint: endpoint, healthReadiness: awaitReadiness } = this.#options;
    const runningVersion = updater.identity.version;
    return acknowledgeHealth({ userDataPath, operation, runningVersion, endpoint, awaitReadiness });
  }

  /** Stores a copy of the state next to its active operation, in case the state is lost. */
  persistRecoveryAnchor(state: InstallState): Outcome {
    return persistRecoveryAnchor({ userDataPath: this.#options.userDataPath, state });
  }

  /**
   * Needs only the reference, so it can be called without the full state that
   * `persistRecoveryAnchor` takes.
   */
  discardRecoveryAnchor(operation: OperationReference): Outcome {
    return discardRecoveryAnchor({ userDataPath: this.#options.userDataPath, operation });
  }

  /**
   * Takes no reference, because the state that would contain it may be what was lost. The binding
   * is therefore `null`, and the payload can be `null` too.
   */
  discoverRecoveryAnchor(): Outcome<InstallState | null> {
    const { userDataPath, updater } = this.#options;
    return discoverRecoveryAnchor({ userDataPath, binding: null, runningVersion: updater.identity.version });
  }

  /** Returns `null` if the operation hasn't ended. */
  readCoordinatorResult(operation: OperationReference): Outcome<OperationResult | null> {
    return readCoordinatorResult({ userDataPath: this.#options.userDataPath, operation });
  }

  /** Whether a coordinator is working on an operation now, regardless of the operation's files. */
  isCoordinatorAlive(operationId: string): Promise<boolean> {
    return isCoordinatorAlive(this.#options.userDataPath, operationId);
  }

  /** Moves an operation aside that can never be completed. */
  abandonOperation(operationId: string): Promise<void> {
    return abandonOperation(this.#options.userDataPath, operationId);
  }

  /** Whether the running version is completely installed, according to the system's package manager. */
  async isCompletelyInstalled(): Promise<boolean> {
    // `false` means that the installation isn't confirmed, not that it is known to be incomplete.
    // An unknown target and a missing Linux identity also lead to it.
    const { target, installation, updater } = this.#options;
    const system = await target();
    if (!system.ok || !installation.linux) return false;
    const { packageName } = installation.linux;
    // A failed query is logged and yields `undefined`, which can't equal the running version.
    const installed = await readInstalledVersion(installerKindOf[system.payload.platform], packageName).catch(
      (error) => {
        logUpdateWarning("recovery.installedVersion.unavailable", error);
      },
    );
    return installed === updater.identity.version;
  }

  /**
   * Works in a fixed order: find the target, prepare the programs, list the processes, then let
   * the pinned coordinator describe them. Each step returns its own failure, and the result is
   * cached only at the end.
   */
  async #prepareSource(): Outcome<Source> {
    if (this.#source) return ok(this.#source);
    const { userDataPath, relatedProcesses } = this.#options;
    const code = "HANDOFF_STATE_FAILED";
    const event = "operation.sourcePreparation.completed";
    const measured = measureDuration();
    const found = await this.#options.target();
    if (!found.ok) {
      logUpdateEvent(event, { outcome: "targetUnavailable", code: found.error.code }, "warn");
      return found;
    }
    const target = found.payload;
    const isWindows = target.platform === "windows";
    const { platform } = target;
    let programs: Pick<Source, "coordinator" | "windowsHelperSha256">;
    try {
      if (isWindows) logUpdateEvent("coordinator.windowsBinaries.preparation.started");
      const packaged = this.#packaged(isWindows ? "update-coordinator.exe" : "update-coordinator");
      // The helper is only hashed where it lies, while the coordinator is also copied. Its digest
      // goes into the request.
      const helper = isWindows ? await digestExecutable(this.#packaged("install-helper.exe")) : undefined;
      // Must come before the processes are inspected, because this copy of the coordinator is the
      // program that inspects them.
      programs = { coordinator: await pinExecutable(userDataPath, packaged), windowsHelperSha256: helper?.sha256 };
      const coordinatorSha256 = programs.coordinator.sha256;
      const prepared = { outcome: "success", coordinatorSha256, helperSha256: helper?.sha256, ...measured() };
      if (isWindows) logUpdateEvent("coordinator.windowsBinaries.preparation.completed", prepared);
      const fields = { outcome: "success", platform, coordinatorSha256, helperBound: !!helper, ...measured() };
      logUpdateEvent("operation.binaryPreparation.completed", fields);
    } catch (error) {
      const failed = { outcome: "failed", ...measured() };
      if (isWindows) logUpdateWarning("coordinator.windowsBinaries.preparation.completed", error, failed);
      logUpdateWarning("operation.binaryPreparation.completed", error, { ...failed, platform });
      return fail(code, "updaterBinaryPreparationFailed", error);
    }
    // Separate from the preparation of the programs, so that a failure to list the processes gets
    // its own reason in the log and the error.
    let processes: readonly RelatedProcess[];
    try {
      processes = await relatedProcesses();
    } catch (error) {
      logUpdateWarning("operation.sourceInspection.completed", error, { outcome: "enumerationFailed" });
      return fail(code, "sourceProcessEnumerationFailed", error);
    }
    const identity = await inspectSourceApplication(programs.coordinator.executablePath, processes);
    if (!identity.ok) {
      // This counts the processes as they were listed. The count logged on success is the one the
      // coordinator has returned, which may be lower because unusable entries are left out.
      const fields = { outcome: "rejected", code: identity.error.code, processMetricCount: processes.length };
      logUpdateEvent("operation.sourceInspection.completed", fields, "warn");
      return identity;
    }
    const relatedProcessCount = identity.payload.relatedProcesses.length;
    logUpdateEvent("operation.sourceInspection.completed", { outcome: "success", relatedProcessCount });
    logUpdateEvent(event, { outcome: "success", platform, ...measured() });
    // The only place that fills the cache. A failure in an earlier step has already returned, so a
    // partial source is never stored.
    this.#source = { target, ...programs, sourceApplication: identity.payload };
    return ok(this.#source);
  }

  /**
   * With the resources in "/opt/product/resources", the coordinator is
   * "/opt/product/resources/updater/update-coordinator".
   */
  #packaged(name: string): string {
    return join(this.#options.resourcesPath, "updater", name);
  }

  /**
   * The caller chooses the code, so the same unreadable file is reported as a failed launch,
   * inspection or resumption.
   */
  async #readRequest(operation: OperationReference, code: UpdateErrorCode): Outcome<OperationRequest> {
    const read = await readOperationRequestFile({ userDataPath: this.#options.userDataPath, operation });
    return read.ok ? ok(read.payload.request) : fail(code, "operationRequestRejected", read.error);
  }

  /**
   * Returns the copy of the coordinator that the request names, even if the application has been replaced since then.
   */
  #findCoordinator({ coordinatorSha256: sha256, targetSystem }: OperationRequest): Promise<Executable> {
    // Must be the same names as in `#prepareSource`, because a pinned copy keeps the file name of
    // its original.
    const name = targetSystem.platform === "windows" ? "update-coordinator.exe" : "update-coordinator";
    return findPinnedExecutable(this.#options.userDataPath, name, sha256);
  }

  /**
   * On Windows, if the running version isn't the one that requested the update, the system's installer owns the
   * operation.
   */
  #isOwnedBySystem({ targetSystem, rollback }: OperationRequest): boolean {
    // With rollback version 1.2.3, this is `false` while 1.2.3 is running and `true` on Windows
    // once another version runs. On other platforms it is `false` for any version.
    return targetSystem.platform === "windows" && rollback.version !== this.#options.updater.identity.version;
  }

  async #askBroker({ operationId, requestDigest }: OperationReference): Outcome<OwnershipInspection> {
    // Outside of the application's folder, which the system may be replacing.
    const broker = join(dirname(dirname(this.#options.resourcesPath)), "updater", "recovery-broker.exe");
    try {
      const words = ["--inspect-ownership", operationId, requestDigest];
      const { stdout, stderr } = await runForOutput(broker, words, BROKER);
      // Any diagnostics make the answer void, even if the standard output is valid.
      if (stderr.length) throw new VError("Windows recovery ownership inspection wrote unexpected diagnostics");
      const answer = stdout.toString();
      // Compared exactly, including the line feed: "OWNED" alone or with "\r\n" isn't accepted.
      if (answer === "OWNED\n") return ok({ status: "EXTERNALLY_OWNED" });
      if (answer === "ABSENT\n") return ok({ status: "NATIVE_OWNER_ABSENT" });
      throw new VError("Windows recovery ownership inspection returned an invalid status");
    } catch (error) {
      // Also receives the errors thrown above. An unclear answer thus stays a failure and is never
      // taken for the absence of an owner.
      return fail("COORDINATOR_INSPECTION_UNAVAILABLE", "nativeOwnershipUnavailable", error);
    }
  }
}

function fail(code: UpdateErrorCode, reason: string, cause?: unknown): Result<never, UpdateError> {
  // True for errors with a string code, such as a file system error with "ENOENT". They are
  // wrapped, while other causes, or none, lead to a newly created error.
  const isCoded = cause instanceof Error && "code" in cause && typeof cause.code === "string";
  if (isCoded) return err(wrapUpdateError(code, cause as Error & { code: string }, { reason }));
  return err(createUpdateError(code, { reason }, cause));
}
