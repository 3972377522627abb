import { randomUUID } from "node:crypto";
import { computed, observable } from "@zorvy/signals";
import {
  type AppUpdateEvent,
  type AppUpdateState,
  createUpdateError,
  type DownloadProgress,
  deriveUpdateStatus,
  type InstallState,
  idleState,
  isSameCandidate,
  logFunnelExit,
  logUpdateEvent,
  logUpdateWarning,
  measureDuration,
  type OperationReference,
  operationBindingMatches,
  type ReadyUpdate,
  toUpdateCause,
  UpdateError,
  type UpdaterConfig,
  type UpdateStatus,
  updateTransition,
  withUpdateLogContext,
  wrapUpdateError,
} from "@zorvy/updater";
import { err, type Failure, ok, type Result } from "@zorvy/utils";
import { checkForUpdate } from "./scenarios/checkForUpdate.ts";
import { commitHealth } from "./scenarios/commitHealth.ts";
import { logCommit } from "./scenarios/logFailedInstallation.ts";
import type { UpdateDiagnostic } from "./scenarios/RecoveredState.ts";
import { type RecoveryOptions, recoverUpdate } from "./scenarios/recoverUpdate.ts";
import { resolveNativeOwnerAbsence } from "./scenarios/resolveNativeOwnerAbsence.ts";
import { startInstallation } from "./scenarios/startInstallation.ts";
import { logAndUnwrap, type UpdateStepContext } from "./scenarios/UpdateStepContext.ts";
import type { AuthorizationKind, UpdateAdapters } from "./UpdateAdapters.ts";
import type { UpdateNotice } from "./UpdateFeedback.ts";

type Outcome<T = void> = Promise<Result<T, UpdateError>>;

/** Failures while starting the coordinator after which the update can be installed another time. */
const HARMLESS_FAILURES = ["COORDINATOR_LAUNCH_FAILED", "HANDOFF_STATE_FAILED"];
/** Results after which the update is no longer mandatory. */
const FAILED_OUTCOMES = [
  "RETRY_READY",
  "AUTHORIZATION_CANCELLED",
  "ROLLED_BACK",
  "TERMINAL_FAILURE",
  "REPAIR_REQUIRED",
];

/** Tracks the state of the application's updates, and runs their operations. None of its methods rejects. */
export class UpdateManager {
  /** A problem after an installation that the user must solve. */
  diagnostic: UpdateDiagnostic | undefined;
  /** Whether a coordinator is installing an update. This process must end then. */
  isOwned = false;
  /** Whether this process has started that coordinator. */
  isResumed = false;
  @observable.ref accessor state: AppUpdateState = idleState;
  @observable.ref accessor #progress: DownloadProgress | null = null;
  @observable.ref accessor #installState: InstallState | undefined;
  @observable.ref accessor #check: { id: string; run: Outcome<ReadyUpdate | null>; stop: AbortController } | undefined;
  @observable.ref accessor #hasFailedHandOver = false;
  #initialization: Outcome | undefined;
  #notice: UpdateNotice | undefined;
  /** The id of the check that found the ready update. Its installation is logged under this id. */
  #readyCheckId: string | undefined;

  constructor(
    private readonly adapters: UpdateAdapters,
    private readonly updater: UpdaterConfig,
  ) {
    const { product, edition, version } = updater.identity;
    logUpdateEvent("manager.configured", { product, edition, version });
  }

  @computed get status(): UpdateStatus {
    return deriveUpdateStatus(this.state, this.#progress);
  }

  /** `false` during a check, which may replace the ready update. */
  @computed get canStartInstallation(): boolean {
    return !!this.#readyUpdate && !this.#check;
  }

  /** Whether the last installation failed. */
  @computed get hasFailedInstallation(): boolean {
    const status = this.#installState?.lastOutcome?.status;
    return this.#hasFailedHandOver || (!!status && FAILED_OUTCOMES.includes(status));
  }

  /** The version that is ready to be installed. */
  @computed get readyVersion(): string | undefined {
    return this.#readyUpdate?.candidate.release.version;
  }

  /** Whether the updater can start a check. */
  get canCheck(): boolean {
    return this.state.scenario === "NO_UPDATES" || !!this.#readyUpdate;
  }

  /** Whether the system's installer has abandoned an installation without a result. */
  get isNativeOwnerAbsent(): boolean {
    return isWithoutNativeOwner(this.state);
  }

  get #startedFor(): OperationReference | undefined {
    const outcome = this.#installState?.lastOutcome;
    if (this.state.scenario === "HEALTH_CHECK") return this.state.operation;
    return outcome?.status === "COMMITTED" ? outcome : undefined;
  }

  get #readyUpdate(): ReadyUpdate | undefined {
    const { state } = this;
    return state.scenario === "FETCH_UPDATE" && state.phase === "READY" ? state.update : undefined;
  }

  /** Returns the result of an installation that the user hasn't been told yet, and clears it. */
  takeNotice(): UpdateNotice | undefined {
    const notice = this.#notice;
    this.#notice = undefined;
    return notice;
  }

  /**
   * Restores the state that earlier runs left behind. Runs once, but can be repeated after a failure, or if an
   * operation is still unresolved.
   */
  initialize(options: RecoveryOptions = {}): Outcome {
    const running = (this.#initialization ??= this.#attempt(() => this.#recover(options)).then((result) => {
      const isSettled = result.ok && !["HEALTH_CHECK", "RECOVERY_REQUIRED"].includes(this.state.scenario);
      if (!isSettled) this.#initialization = undefined;
      return result;
    }));
    return running;
  }

  /**
   * Confirms to the coordinator that started this process that the new version works, and makes that the installed
   * version. Old command lines don't name the operation, so it is then taken from the stored state.
   */
  async acknowledgeHealth(launched: OperationReference | null): Outcome {
    const operation = launched ?? this.#startedFor;
    if (!operation)
      return err(createUpdateError("HEALTH_OPERATION_MISMATCH", { reason: "legacyOperationUnavailable" }));
    const { state } = this;
    const isChecked = state.scenario === "HEALTH_CHECK" && operationBindingMatches(state.operation, operation);
    if (state.scenario === "HEALTH_CHECK" && !isChecked) return err(createUpdateError("HEALTH_OPERATION_MISMATCH"));
    const { operationId, requestDigest } = operation;
    const targetVersion = this.updater.identity.version;
    return withUpdateLogContext({ operationId }, async () => {
      const heard = await this.adapters.processes.acknowledgeHealth({ operationId, requestDigest, targetVersion });
      if (!heard.ok) return heard;
      if (isChecked) await this.#attempt(() => commitHealth(this.#scenario(), state.operation));
      if (this.#isCommitted(operation)) {
        await this.#attempt(async () => this.#completeCommittedOperation());
        this.#notice = { kind: "installed", version: targetVersion };
      }
      // The new version is running now, even if storing its state fails.
      return ok();
    });
  }

  /**
   * Resolves an installation that the system's installer has abandoned. Returns "owned" if a coordinator is working on
   * it after all.
   */
  async resolveNativeOwnerAbsence(): Outcome<"owned" | "resolved"> {
    const { state } = this;
    if (!isWithoutNativeOwner(state)) {
      return err(createUpdateError("COORDINATOR_INSPECTION_REJECTED", { reason: "nativeOwnerAbsentStateUnavailable" }));
    }
    return withUpdateLogContext({ operationId: state.operation.operationId }, async () => {
      // A failure doesn't change the updater's state, because the next update cycle tries again.
      const isExpected = () => true;
      const settled = await this.#attempt(
        () => resolveNativeOwnerAbsence(this.#scenario(), state.operation),
        isExpected,
      );
      if (!settled.ok) return settled;
      if (!settled.payload) return ok("owned");
      this.#notice = settled.payload;
      return ok("resolved");
    });
  }

  /** Whether a coordinator is still waiting for a message from this process. */
  async isAwaited(launched: OperationReference | null): Promise<boolean> {
    const operation = launched ?? this.#startedFor;
    return !!operation && this.adapters.processes.isCoordinatorAlive(operation.operationId);
  }

  /** Whether a coordinator is still working on the installation that was running at startup. */
  async isInstalling(): Promise<boolean> {
    const operation = this.#installState?.activeOperation;
    return !!operation && this.adapters.processes.isCoordinatorAlive(operation.operationId);
  }

  /** Looks for an update. A manual check may return a release that failed earlier today. */
  async checkForUpdates(source: "automatic" | "manual"): Outcome<ReadyUpdate | null> {
    if (this.#check) {
      const rejection = { reason: "alreadyInProgress", source };
      withUpdateLogContext({ checkId: this.#check.id }, () => logUpdateEvent("check.rejected", rejection, "warn"));
      return err(createUpdateError("CHECK_IN_PROGRESS"));
    }
    const checkId = randomUUID();
    const stop = new AbortController();
    const run = withUpdateLogContext({ checkId }, async () => {
      const measured = measureDuration();
      const logEnd = (outcome: string, fields = {}) =>
        logUpdateEvent("check.completed", { ...fields, outcome, ...measured() });
      logUpdateEvent("check.requested", { currentStatus: this.status.kind, source });
      const result = await this.#runCheck(stop.signal, source === "manual");
      if (stop.signal.aborted) {
        logEnd("cancelled");
        logFunnelExit("checkCancelled");
      } else if (result.ok) {
        const candidateVersion = result.payload?.candidate.release.version ?? null;
        this.#readyCheckId = result.payload ? checkId : undefined;
        logEnd(candidateVersion ? "updateReady" : "upToDate", { candidateVersion });
        if (!candidateVersion) logFunnelExit("upToDate");
      } else {
        const { code, phase, retryability } = result.error;
        logEnd("failed", { code, phase, retryability });
      }
      return result;
    });
    this.#check = { id: checkId, run, stop };
    return run.finally(() => {
      this.#check = undefined;
    });
  }

  /** Cancels a running check. Resolves when it has ended. */
  async cancelUpdateCheck(reason: string): Promise<void> {
    this.#check?.stop.abort(new DOMException(reason, "AbortError"));
    await this.#check?.run;
  }

  async authorizeInstallation(): Promise<AuthorizationKind> {
    if (!this.#readyUpdate) return "unavailable";
    const { authorization } = this.adapters;
    const ask = async () => {
      logUpdateEvent("installation.authorization.started", { platform: process.platform });
      return (await authorization.authorize()).kind;
    };
    return (await this.#askSystem("installation.authorization.completed", ask, (kind) => kind)) ?? "unavailable";
  }

  async openAuthorizationSettings(): Promise<boolean> {
    const open = () => this.adapters.authorization.openSettings();
    const outcomeOf = (isOpen: boolean) => (isOpen ? "opened" : "notOpened");
    return !!(await this.#askSystem("installation.authorizationSettings.completed", open, outcomeOf));
  }

  /** Runs the slow preparations of an installation in advance. */
  async prepareInstallation(): Outcome {
    if (this.#check) return this.#refuseDuringCheck();
    if (!this.#readyUpdate) return err(createUpdateError("INVALID_TRANSITION", { action: "prepareInstallation" }));
    const prepared = await this.#underReadyCheck(() => this.adapters.processes.prepareInstallation());
    if (prepared.ok) return ok();
    this.#reportFailedHandOver();
    return prepared;
  }

  /** Passes the ready update to the coordinator, which waits for this process to end. */
  async prepareToInstall(): Outcome {
    if (this.#check) return this.#refuseDuringCheck();
    const update = this.#readyUpdate;
    if (!update) return err(createUpdateError("INVALID_TRANSITION", { action: "prepareToInstall" }));
    const isHarmless = (error: UpdateError) => HARMLESS_FAILURES.includes(error.code) && !!this.#readyUpdate;
    const handedOver = await this.#underReadyCheck(() =>
      this.#attempt(() => startInstallation(this.#scenario(), update), isHarmless),
    );
    if (!handedOver.ok) this.#reportFailedHandOver();
    return handedOver;
  }

  /** Clears a failure if the updater can continue. Returns whether it could. */
  clearError(): boolean {
    const { state } = this;
    if (state.scenario !== "ERROR") return true;
    if (!state.retryState && !state.dismissState) return false;
    this.#apply({ type: state.retryState ? "RETRY" : "DISMISS_ERROR" });
    return true;
  }

  #isCommitted(operation: OperationReference): boolean {
    const outcome = this.#installState?.lastOutcome;
    return outcome?.status === "COMMITTED" && operationBindingMatches(outcome, operation);
  }

  /**
   * If the stored state says that the new version was installed, but a failure came in between, completes the
   * operation.
   */
  #completeCommittedOperation(): void {
    const { lastOutcome, lastKnownGood, installedVersion: targetVersion } = this.#installState!;
    if (this.state.scenario === "NO_UPDATES" || lastOutcome?.status !== "COMMITTED") return;
    const { operationId, requestDigest, completedAt } = lastOutcome;
    this.#apply({ type: "COMMIT_RECOVERED", operationId });
    const operation = { operationId, requestDigest, targetVersion };
    logCommit(lastKnownGood.releaseManifest?.sha256, operation, completedAt, "persistedCommit");
  }

  async #recover(options: RecoveryOptions): Promise<void> {
    logUpdateEvent("manager.initialization.started");
    const recovery = await recoverUpdate(this.#scenario(), options);
    this.isOwned = !!recovery.isOwned;
    this.isResumed = !!recovery.isResumed;
    this.state = idleState;
    await this.#keep(recovery.state);
    if (recovery.event) this.#apply(recovery.event);
    this.diagnostic = recovery.diagnostic;
    this.#notice = recovery.notice ?? this.#notice;
    logUpdateEvent("manager.initialization.completed", { outcome: "success", scenario: this.state.scenario });
  }

  async #runCheck(signal: AbortSignal, retriesQuarantined: boolean): Outcome<ReadyUpdate | null> {
    const initialized = await this.initialize();
    if (!initialized.ok) return initialized;
    if (!this.canCheck) return err(createUpdateError("CHECK_IN_PROGRESS"));
    const retained = this.#readyUpdate;
    // The ready update stays available during a check for a newer one.
    const scenario = this.#scenario(retained && detachedState());
    const check = async () => {
      const update = await checkForUpdate(scenario, { retained, retriesQuarantined, signal });
      const isNews = update && retained && !isSameCandidate(retained.candidate, update.candidate);
      if (isNews) this.#apply({ type: "READY_REPLACED", update });
      return update;
    };
    const found = await this.#attempt(check, () => signal.aborted || !!retained);
    if (found.ok) return found.payload ? this.#acceptMetadata(found.payload) : found;
    if (!signal.aborted) return found;
    this.#progress = null;
    scenario.transition({ type: "CHECK_CANCELLED" });
    return ok(retained ?? null);
  }

  /**
   * From now on, older manifests are refused. Done only after the download, so that a release that failed to download
   * is offered again.
   */
  async #acceptMetadata(update: ReadyUpdate): Outcome<ReadyUpdate> {
    const { channel } = update.candidate;
    const event = "channel.manifest.antiReplay.completed";
    const accepted = await this.adapters.state.acceptChannelManifest(channel);
    if (accepted.ok) {
      logUpdateEvent(event, { outcome: "accepted", metadataVersion: channel.metadataVersion });
      return ok(update);
    }
    logUpdateWarning(event, accepted.error, { outcome: "advanceFailed" });
    return err(wrapUpdateError("ANTI_REPLAY_REJECTED", accepted.error, { action: "advance" }));
  }

  #scenario(transition = (event: AppUpdateEvent) => this.#apply(event)): UpdateStepContext {
    const { adapters, updater } = this;
    return {
      adapters,
      updater,
      installState: this.#installState!,
      transition,
      keep: (state) => this.#keep(state),
      showProgress: (progress) => {
        this.#progress = progress;
      },
    };
  }

  #apply(event: AppUpdateEvent): AppUpdateState {
    this.state = transitionOrThrow(this.state, event);
    const { scenario } = this.state;
    const phase = "phase" in this.state ? this.state.phase : null;
    logUpdateEvent("state.transition", { event: event.type, scenario, phase, status: this.status.kind });
    return this.state;
  }

  async #keep(state: InstallState): Promise<void> {
    this.#installState = state;
    await logAndUnwrap(this.adapters.artifacts.syncState(state));
  }

  #refuseDuringCheck(): Failure<UpdateError> {
    this.#notice = { kind: "failed" };
    return err(createUpdateError("CHECK_IN_PROGRESS"));
  }

  #reportFailedHandOver(): void {
    this.#hasFailedHandOver = true;
    this.#notice = { kind: "failed" };
  }

  /** Logs the response of the system. Returns `undefined` if the request failed. */
  async #askSystem<T>(event: string, ask: () => Promise<T>, outcomeOf: (answer: T) => string): Promise<T | undefined> {
    const measured = measureDuration();
    return this.#underReadyCheck(async () => {
      try {
        const answer = await ask();
        logUpdateEvent(event, { outcome: outcomeOf(answer), ...measured() });
        return answer;
      } catch (error) {
        logUpdateWarning(event, error, { outcome: "unexpectedFailure", ...measured() });
      }
    });
  }

  #underReadyCheck<T>(run: () => Promise<T>): Promise<T> {
    return withUpdateLogContext({ checkId: this.#readyCheckId }, run);
  }

  /** Runs a scenario. Unless `isExpected` returns `true`, a failure also becomes the state of the updater. */
  async #attempt<T>(run: () => Promise<T>, isExpected: (error: UpdateError) => boolean = () => false): Outcome<T> {
    try {
      return ok(await run());
    } catch (thrown) {
      const error =
        thrown instanceof UpdateError ? thrown : createUpdateError("UNEXPECTED_FAILURE", {}, toUpdateCause(thrown));
      if (!isExpected(error)) await this.#fail(error);
      return err(error);
    }
  }

  async #fail(error: UpdateError): Promise<void> {
    const { code, phase, retryability, context } = error;
    const next = updateTransition(this.state, { type: "FAIL", failure: { code, phase, retryability, context } });
    if (next.ok) this.state = next.payload;
    this.#progress = null;
    logUpdateEvent("failure.recorded", { code, phase, retryability }, "error", error);
    logFunnelExit("failed", { code, phase, retryability });
    if (!this.#installState) return;
    const recorded = await this.adapters.state.recordError(code, retryability, context);
    if (!recorded.ok) return logUpdateWarning("failure.outcome.persistence.failed", recorded.error);
    this.#installState = recorded.payload;
    const synced = await this.adapters.artifacts.syncState(recorded.payload);
    if (!synced.ok) logUpdateWarning("failure.outcome.cacheSync.failed", synced.error);
  }
}

function transitionOrThrow(state: AppUpdateState, event: AppUpdateEvent): AppUpdateState {
  const next = updateTransition(state, event);
  if (next.ok) return next.payload;
  throw createUpdateError("INVALID_TRANSITION", { event: event.type, flowCode: next.error.code }, next.error);
}

function detachedState(): (event: AppUpdateEvent) => AppUpdateState {
  let state = idleState;
  return (event) => (state = transitionOrThrow(state, event));
}

type RecoveryState = Extract<AppUpdateState, { scenario: "RECOVERY_REQUIRED" }>;

function isWithoutNativeOwner(state: AppUpdateState): state is RecoveryState {
  return state.scenario === "RECOVERY_REQUIRED" && state.reason === "nativeOwnerAbsent";
}
