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
  installState,
} from "./InstallState.ts";
import * as changes from "./installStateChanges.ts";
import { loadUpdateChannel } from "./loadUpdateChannel.ts";
import {
  type AntiReplayWatermark,
  judgeChannelManifest,
  type ManifestVerdict,
  type MetadataState,
  metadataState,
  NO_WATERMARKS,
} from "./MetadataState.ts";
import { type JsonStorage, type StateAccess, StateDocument } from "./StateDocument.ts";
import { UpdateSettingsError } from "./UpdateSettingsError.ts";

const doneNames = { unchanged: "unchanged", advance: "advanced", recover: "recovered" } as const;

type SettingsResult<T> = Promise<Result<T, UpdateSettingsError>>;
type Change = (state: InstallState) => changes.StateChange;

/**
 * What the updater remembers between two starts: its channel, the state of the installation, and which manifests it has
 * seen. Every change reads, decides and writes as one step, and writes nothing when it is refused or changes nothing.
 */
export class UpdateSettingsStore {
  readonly #identity: UpdaterConfig["identity"];
  readonly #state: StateDocument<typeof installState>;
  readonly #metadata: StateDocument<typeof metadataState>;
  #channel?: UpdateChannel;

  constructor(identity: UpdaterConfig["identity"], storage: JsonStorage) {
    this.#identity = identity;
    this.#state = new StateDocument(storage, "state.json", "installState", installState);
    this.#metadata = new StateDocument(storage, "metadata.json", "metadataState", metadataState);
  }

  /** The channel that this copy follows. A change of its file counts from the next start. */
  async loadChannel(): SettingsResult<UpdateChannel> {
    if (this.#channel) return ok(this.#channel);
    const loaded = await loadUpdateChannel(join(dirname(this.#state.path), "channel"), this.#identity.edition);
    if (loaded.ok) this.#channel = loaded.payload;
    return loaded;
  }

  /** The state of the installation, which begins with the running version. */
  load(): SettingsResult<InstallState> {
    return this.#change(ok);
  }

  /** Forgets everything but the running version. */
  async replaceWithBaseline(version: string): SettingsResult<InstallState> {
    if (version !== this.#identity.version) return refuse("baselineVersion");
    return this.#state.transaction((access) => writeState(access, baselineInstallState(version)));
  }

  /** Brings back the state in which an installation was handed over, from the copy that lies beside the operation. */
  async restoreActiveOperation(anchor: unknown): SettingsResult<InstallState> {
    const checked = this.#state.check(anchor);
    if (!checked.ok) return checked;
    const state = checked.payload;
    const { activeOperation, pendingCandidate, installedVersion } = state;
    const { product, edition, version } = this.#identity;
    const isOurs =
      activeOperation &&
      pendingCandidate?.product === product &&
      pendingCandidate.edition === edition &&
      [installedVersion, activeOperation.targetVersion].includes(version);
    if (!isOurs) return refuse("activeOperationRecovery");
    return this.#state.transaction(async (access) => {
      const stored = await access.read();
      if (!stored.ok && stored.error.code !== "INVALID_STORED_STATE") return stored;
      const current = stored.ok ? stored.payload : undefined;
      if (current && isEqual(current.activeOperation, activeOperation)) return ok(current);
      if (current && !isEqual(current, baselineInstallState(version))) {
        return refuse("activeOperationRecovery", "STATE_CONFLICT");
      }
      return writeState(access, state);
    });
  }

  /** Judges a verified manifest without remembering it. */
  async validateChannelManifest(manifest: ChannelManifest): SettingsResult<ManifestVerdict> {
    const judged = await this.#metadata.transaction((access) => this.#judge(access, manifest));
    if (!judged.ok) return judged;
    const { status, watermark } = judged.payload;
    return ok({ status, watermark });
  }

  /** Judges a verified manifest, and from now on refuses all that are older. */
  acceptChannelManifest(
    manifest: ChannelManifest,
  ): SettingsResult<{ status: "unchanged" | "advanced" | "recovered"; watermark: AntiReplayWatermark }> {
    return this.#metadata.transaction(async (access) => {
      const judged = await this.#judge(access, manifest);
      if (!judged.ok) return judged;
      const { status, watermark, next } = judged.payload;
      const written = next ? await access.write(next) : ok();
      return written.ok ? ok({ status: doneNames[status], watermark }) : written;
    });
  }

  /** Whether a release has failed within the last day. */
  async inspectCandidateQuarantine(
    candidate: changes.CandidateIdentity,
    time = Date.now(),
  ): SettingsResult<{ isSuppressed: boolean; state: InstallState }> {
    if (!Number.isSafeInteger(time) || time < 0) return refuse("quarantineTime");
    const pruned = await this.#change((state) => ok(changes.pruneQuarantine(state, time)));
    if (!pruned.ok) return pruned;
    return ok({ isSuppressed: changes.isQuarantined(pruned.payload, candidate), state: pruned.payload });
  }

  saveCandidate(candidate: UpdateCandidate, time = Date.now()): SettingsResult<InstallState> {
    return this.#change((state) => changes.saveCandidate(state, candidate, this.#identity, time, false));
  }

  /** Saves a candidate that the user asks for, although it has failed. */
  retryCandidate(candidate: UpdateCandidate, time = Date.now()): SettingsResult<InstallState> {
    return this.#change((state) => changes.saveCandidate(state, candidate, this.#identity, time, true));
  }

  markReady(update: ReadyUpdate): SettingsResult<InstallState> {
    return this.#change((state) => changes.markReady(state, update));
  }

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

  beginOperation(update: ReadyUpdate, operation: ActiveOperation): SettingsResult<InstallState> {
    return this.#change((state) => changes.beginOperation(state, update, operation));
  }

  cancelOperation(operationId: string): SettingsResult<InstallState> {
    return this.#change((state) => changes.cancelOperation(state, operationId));
  }

  recordCoordinatorOutcome(outcome: CoordinatorOutcome): SettingsResult<InstallState> {
    return this.#change((state) => changes.recordCoordinatorOutcome(state, outcome));
  }

  settleCoordinatorOutcome(outcome: CoordinatorOutcome, time = Date.now()): SettingsResult<InstallState> {
    return this.#change((state) => changes.settleCoordinatorOutcome(state, outcome, time));
  }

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

  #change(change: Change): SettingsResult<InstallState> {
    return this.#state.transaction(async (access) => {
      const stored = await access.read();
      if (!stored.ok) return stored;
      const changed = change(stored.payload ?? baselineInstallState(this.#identity.version));
      if (!changed.ok || changed.payload === stored.payload) return changed;
      return writeState(access, changed.payload);
    });
  }

  /** Damaged metadata counts as none: the manifest itself is verified, and replaces them. */
  async #judge(access: StateAccess<MetadataState>, manifest: ChannelManifest) {
    if (manifest.edition !== this.#identity.edition) return refuse("edition");
    const stored = await access.read();
    if (!stored.ok && stored.error.code !== "INVALID_STORED_STATE") return stored;
    return judgeChannelManifest((stored.ok && stored.payload) || NO_WATERMARKS, manifest, this.#identity);
  }
}

async function writeState(access: StateAccess<InstallState>, state: InstallState): SettingsResult<InstallState> {
  const written = await access.write(state);
  return written.ok ? ok(state) : written;
}

function refuse(scope: string, code: "CANDIDATE_MISMATCH" | "STATE_CONFLICT" = "CANDIDATE_MISMATCH") {
  return err(new UpdateSettingsError(code, { scope }));
}
