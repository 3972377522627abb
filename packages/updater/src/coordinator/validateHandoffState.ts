/*
 * Turns a ready update, the updater's identity and facts about this computer into the request that
 * the coordinator carries out. Three checks run in order before anything is assembled, and the
 * first that fails ends the call with a HANDOFF_STATE_FAILED error whose `reason` names it. The
 * request is built after them, so it can rely on both releases fitting the target system.
 */
import { err, ok, type Result } from "@zorvy/utils";
import type { UpdaterConfig } from "../config/UpdaterConfig.ts";
import { createUpdateError, type UpdateError } from "../errors/UpdateError.ts";
import type { RequestNotPersistedState } from "../flow/AppUpdateState.ts";
import type { ReleaseManifest } from "../manifests/ReleaseManifest.ts";
import type { OperationRequest } from "../operation/OperationRequest.ts";
import { type Edition, installerKindOf } from "../values.ts";

/**
 * The parts of an operation request that aren't in the updater's state: how the application is installed and running on
 * this computer, and the digests of trusted programs.
 */
export type HandoffFacts = Pick<
  OperationRequest,
  "targetSystem" | "installation" | "sourceApplication" | "coordinatorSha256" | "windowsHelperSha256" | "healthNonce"
> &
  Partial<Pick<OperationRequest, "healthCheckTimeoutMs">>;

/**
 * Used when the facts have no `healthCheckTimeoutMs`. A given 0 would be kept, as `??` replaces
 * only null and undefined.
 */
const HEALTH_CHECK_TIMEOUT_MS = 90_000;

/** Creates the coordinator's request for a ready update. Fails if the update is for another system or version. */
export function validateHandoffState(
  { identity }: UpdaterConfig,
  { update, operation }: Pick<RequestNotPersistedState, "update" | "operation">,
  facts: HandoffFacts,
): Result<OperationRequest, UpdateError> {
  const { targetSystem, windowsHelperSha256 } = facts;
  const { candidate, targetArtifact, rollback } = update;
  const installerKind = installerKindOf[targetSystem.platform];
  const fitsSystem = ({ platform, arch, artifact }: ReleaseManifest) =>
    platform === targetSystem.platform && arch === targetSystem.arch && artifact.kind === installerKind;
  // The rollback is checked as strictly as the target, because one `installerKind` is written into
  // both parts of the request.
  if (![candidate.release, rollback.manifest].every(fitsSystem)) return refuse("systemTargetMismatch");
  // The rollback has to bring back the version that the identity names: with 1.4.0 there, a
  // rollback to 1.3.0 is refused.
  if (rollback.version !== identity.version) return refuse("installedVersionMismatch");
  const isWindows = targetSystem.platform === "windows";
  // Refuses both a missing digest on Windows and a given one elsewhere.
  if ((windowsHelperSha256 !== undefined) !== isWindows) return refuse("windowsHelperBindingMismatch");
  // Spreading `false` adds nothing, so outside Windows the `windowsHelperSha256` key is absent,
  // not undefined.
  return ok({
    schemaVersion: 1,
    operationId: operation.operationId,
    createdAt: operation.startedAt,
    product: { product: identity.product, edition: identity.edition as Edition },
    targetSystem,
    target: {
      version: candidate.release.version,
      installerKind,
      releaseManifest: candidate.releaseCache,
      installer: targetArtifact,
    },
    rollback: {
      version: rollback.version,
      installerKind,
      releaseManifest: rollback.releaseManifest,
      installer: rollback.artifact,
    },
    installation: facts.installation,
    sourceApplication: facts.sourceApplication,
    coordinatorSha256: facts.coordinatorSha256,
    ...(isWindows && { windowsHelperSha256 }),
    healthNonce: facts.healthNonce,
    healthCheckTimeoutMs: facts.healthCheckTimeoutMs ?? HEALTH_CHECK_TIMEOUT_MS,
  });
}

function refuse(reason: string): Result<never, UpdateError> {
  return err(createUpdateError("HANDOFF_STATE_FAILED", { reason }));
}
