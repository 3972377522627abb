/*
 * Connects the rules for installations and manifests with the files that hold their state. A
 * change runs inside a transaction of its document: the stored state is read and validated, a
 * function computes the next state, and the result is written only if it is a different object.
 * The rules themselves are in `installStateChanges.ts` and `MetadataState.ts`, which do no file
 * access. The installation state and the watermarks are separate documents, so damage to one
 * leaves the other usable.
 */
import { dirname, join } from "node:path";
import { err, isEqual, ok, type Result } from "@zorvy/utils";
import type { UpdaterConfig } from "../config/UpdaterConfig.ts";
import type { Retryability, UpdateErrorContext } from "../errors/UpdateError.ts";
import type { ChannelManifest } from "../manifests/ChannelManifest.ts";
import type { ReadyUpdate, UpdateCandidate } from "../manifests/ReadyUpdate.ts";
import type { UpdateChannel } from "../values.ts";
import {
  type ActiveOperation,
  baselineInstallState,
  type CoordinatorOutcome,
  type InstallState,
  installStateSchema,
} from "./InstallState.ts";
import * as changes from "./installStateChanges.ts";
import { loadUpdateChannel } from "./loadUpdateChannel.ts";
import {
  type AntiReplayWatermark,
  judgeChannelManifest,
  type ManifestVerdict,
  type MetadataState,
  metadataStateSchema,
  NO_WATERMARKS,
} from "./MetadataState.ts";
import { type JsonStorage, type StateAccess, StateDocument } from "./StateDocument.ts";
import { UpdateSettingsError } from "./UpdateSettingsError.ts";

/**
 * A verdict says what would happen, while these names say what has happened, since they are
 * returned after the write.
 */
const doneNames = { unchanged: "unchanged", advance: "advanced", recover: "recovered" } as const;

type SettingsResult<T> = Promise<Result<T, UpdateSettingsError>>;
/**
 * Receives the stored state or the baseline, and must return the same object if nothing changes,
 * because `#change` compares by identity.
 */
type Change = (state: InstallState) => changes.StateChange;

/**
 * The updater's stored data: its channel, the state of installations, and the manifests seen so far. Every change is a
 * transaction, which writes nothing if the change is rejected or has no effect.
 */
export class UpdateSettingsStore {
  readonly #identity: UpdaterConfig["identity"];
  readonly #state: StateDocument<typeof installStateSchema>;
  readonly #metadata: StateDocument<typeof metadataStateSchema>;
  #channel?: UpdateChannel;

  constructor(identity: UpdaterConfig["identity"], storage: JsonStorage) {
    this.#identity = identity;
    this.#state = new StateDocument(storage, "state.json", "installState", installStateSchema);
    this.#metadata = new StateDocument(storage, "metadata.json", "metadataState", metadataStateSchema);
  }

  /** Returns the channel of this installation. Changes of its file take effect at the next start. */
  async loadChannel(): SettingsResult<UpdateChannel> {
    if (this.#channel) return ok(this.#channel);
    // The channel file lies beside `state.json`, so its path is derived from that of the document.
    const loaded = await loadUpdateChannel(join(dirname(this.#state.path), "channel"), this.#identity.edition);
    // A failure isn't remembered, so a later call reads the file again.
    if (loaded.ok) this.#channel = loaded.payload;
    return loaded;
  }

  /** Returns the state of installations. Initially, it only contains the running version. */
  load(): SettingsResult<InstallState> {
    // `ok` serves as the change that returns its input. If there is no file yet, the baseline
    // isn't the stored object, so the first load also writes it.
    return this.#change(ok);
  }

  /** Resets the state to the running version. */
  async replaceWithBaseline(version: string): SettingsResult<InstallState> {
    if (version !== this.#identity.version) return refuse("baselineVersion");
    // The old state isn't read, so this also works if the file is damaged.
    return this.#state.transaction((access) => writeState(access, baselineInstallState(version)));
  }

  /** Restores the state of an active installation from the copy in the operation's folder. */
  async restoreActiveOperation(anchor: unknown): SettingsResult<InstallState> {
    // The copy comes from outside this document, so it has to pass the same schema as the stored
    // state before its members are used.
    const checked = this.#state.check(anchor);
    if (!checked.ok) return checked;
    const state = checked.payload;
    const { activeOperation, pendingCandidate, installedVersion } = state;
    const { product, edition, version } = this.#identity;
    // While an operation from 1.0.0 to 1.1.0 is active, either version may be running, depending
    // on how far the installation got. A copy that names neither the running version nor this
    // product and edition is refused.
    const isOurs =
      activeOperation &&
      pendingCandidate?.product === product &&
      pendingCandidate.edition === edition &&
      [installedVersion, activeOperation.targetVersion].includes(version);
    if (!isOurs) return refuse("activeOperationRecovery");
    return this.#state.transaction(async (access) => {
      const stored = await access.read();
      // A damaged state is the case to repair, so it is treated like a missing one. Other read
      // errors are returned, because the file may still hold a valid state.
      if (!stored.ok && stored.error.code !== "INVALID_STORED_STATE") return stored;
      const current = stored.ok ? stored.payload : undefined;
      // The stored state already contains this operation and may have a later outcome than the
      // copy, so it is kept.
      if (current && isEqual(current.activeOperation, activeOperation)) return ok(current);
      // Only the untouched baseline may be overwritten. Another state holds progress that the
      // older copy would undo.
      if (current && !isEqual(current, baselineInstallState(version))) {
        return refuse("activeOperationRecovery", "STATE_CONFLICT");
      }
      return writeState(access, state);
    });
  }

  /** Validates a verified manifest without storing it. */
  async validateChannelManifest(manifest: ChannelManifest): SettingsResult<ManifestVerdict> {
    const judged = await this.#metadata.transaction((access) => this.#judge(access, manifest));
    if (!judged.ok) return judged;
    // `next` is left out, so the caller can't mistake it for a state that has been stored.
    const { status, watermark } = judged.payload;
    return ok({ status, watermark });
  }

  /** Validates a verified manifest and stores its version. Older manifests are rejected from now on. */
  acceptChannelManifest(
    manifest: ChannelManifest,
  ): SettingsResult<{ status: "unchanged" | "advanced" | "recovered"; watermark: AntiReplayWatermark }> {
    return this.#metadata.transaction(async (access) => {
      const judged = await this.#judge(access, manifest);
      if (!judged.ok) return judged;
      const { status, watermark, next } = judged.payload;
      // Without `next` the manifest is already known and there is nothing to write. A failed write
      // is returned as an error, so an acceptance that wasn't stored isn't reported as one.
      const written = next ? await access.write(next) : ok();
      return written.ok ? ok({ status: doneNames[status], watermark }) : written;
    });
  }

  /** Returns whether a release has failed within the last day. */
  async inspectCandidateQuarantine(
    candidate: changes.CandidateIdentity,
    time = Date.now(),
  ): SettingsResult<{ isSuppressed: boolean; state: InstallState }> {
    // With `NaN`, the comparison of ages would be false for each entry, and the whole quarantine
    // would be removed and stored that way.
    if (!Number.isSafeInteger(time) || time < 0) return refuse("quarantineTime");
    // Expired entries are removed from the file as well, but if none has expired, the same object
    // comes back and nothing is written.
    const pruned = await this.#change((state) => ok(changes.pruneQuarantine(state, time)));
    if (!pruned.ok) return pruned;
    return ok({ isSuppressed: changes.isQuarantined(pruned.payload, candidate), state: pruned.payload });
  }

  saveCandidate(candidate: UpdateCandidate, time = Date.now()): SettingsResult<InstallState> {
    return this.#change((state) => changes.saveCandidate(state, candidate, this.#identity, time, false));
  }

  /** Saves a candidate that the user has requested, even if it has failed before. */
  retryCandidate(candidate: UpdateCandidate, time = Date.now()): SettingsResult<InstallState> {
    return this.#change((state) => changes.saveCandidate(state, candidate, this.#identity, time, true));
  }

  markReady(update: ReadyUpdate): SettingsResult<InstallState> {
    return this.#change((state) => changes.markReady(state, update));
  }

  /**
   * Needs a pending candidate that is already ready and older than the new one. For the first
   * update, `saveCandidate` and `markReady` are used instead.
   */
  replaceReady(update: ReadyUpdate): SettingsResult<InstallState> {
    return this.#change((state) => changes.replaceReady(state, update));
  }

  quarantineCandidate(
    candidate: changes.CandidateIdentity,
    code: string,
    time = Date.now(),
  ): SettingsResult<InstallState> {
    return this.#change((state) => changes.quarantineCandidate(state, candidate, code, time));
  }

  /**
   * Requires an earlier `markReady` for the same update. Repeating the call with an equal
   * operation succeeds without a write.
   */
  beginOperation(update: ReadyUpdate, operation: ActiveOperation): SettingsResult<InstallState> {
    return this.#change((state) => changes.beginOperation(state, update, operation));
  }

  cancelOperation(operationId: string): SettingsResult<InstallState> {
    return this.#change((state) => changes.cancelOperation(state, operationId));
  }

  recordCoordinatorOutcome(outcome: CoordinatorOutcome): SettingsResult<InstallState> {
    return this.#change((state) => changes.recordCoordinatorOutcome(state, outcome));
  }

  /**
   * Ends the operation for the outcomes that leave the installed version as it was. `time` starts
   * the quarantine after a failure.
   */
  settleCoordinatorOutcome(outcome: CoordinatorOutcome, time = Date.now()): SettingsResult<InstallState> {
    return this.#change((state) => changes.settleCoordinatorOutcome(state, outcome, time));
  }

  /**
   * `startedAt` isn't needed, since the operation is recognized by its ID, request digest and
   * target version.
   */
  commitHealthyUpdate(
    operation: Omit<ActiveOperation, "startedAt">,
    healthAcknowledgedAt: number,
  ): SettingsResult<InstallState> {
    return this.#change((state) => changes.commitHealthyUpdate(state, operation, healthAcknowledgedAt));
  }

  recordError(
    code: string,
    retryability: Retryability,
    context: UpdateErrorContext,
    time = Date.now(),
  ): SettingsResult<InstallState> {
    return this.#change((state) => changes.recordError(state, code, retryability, context, time));
  }

  discardCandidate(): SettingsResult<InstallState> {
    return this.#change(changes.discardCandidate);
  }

  /**
   * Runs the change between read and write in one transaction, so no other change can slip in and
   * be overwritten. A rejected change returns its error before the write.
   */
  #change(change: Change): SettingsResult<InstallState> {
    return this.#state.transaction(async (access) => {
      const stored = await access.read();
      if (!stored.ok) return stored;
      // Without a file the running version is taken as the installed one.
      const changed = change(stored.payload ?? baselineInstallState(this.#identity.version));
      // Compares objects and not contents: an equal copy would be written again. With a missing
      // file `stored.payload` is undefined, so even an unchanged baseline is written.
      if (!changed.ok || changed.payload === stored.payload) return changed;
      return writeState(access, changed.payload);
    });
  }

  /** Damaged metadata is ignored: the verified manifest replaces it. */
  async #judge(access: StateAccess<MetadataState>, manifest: ChannelManifest) {
    // Checked before the file is read, because a manifest of another edition must not get a
    // watermark here.
    if (manifest.edition !== this.#identity.edition) return refuse("edition");
    const stored = await access.read();
    if (!stored.ok && stored.error.code !== "INVALID_STORED_STATE") return stored;
    // A missing file gives an undefined payload and a damaged one a failed result. Both lead to
    // the empty list, so the manifest counts as the first of its scope.
    return judgeChannelManifest((stored.ok && stored.payload) || NO_WATERMARKS, manifest, this.#identity);
  }
}

/**
 * Returns the state itself instead of the empty result of the write, so that callers get what is
 * now stored.
 */
async function writeState(access: StateAccess<InstallState>, state: InstallState): SettingsResult<InstallState> {
  const written = await access.write(state);
  return written.ok ? ok(state) : written;
}

/**
 * `scope` names the check that failed, since many refusals share the same code.
 */
function refuse(scope: string, code: "CANDIDATE_MISMATCH" | "STATE_CONFLICT" = "CANDIDATE_MISMATCH") {
  return err(new UpdateSettingsError(code, { scope }));
}
