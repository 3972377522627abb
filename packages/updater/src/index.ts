// Errors and logging.

export {
  createUpdateError,
  type Retryability,
  toUpdateCause,
  UpdateError,
  type UpdateErrorCode,
  type UpdateErrorContext,
  wrapUpdateError,
} from "./errors/UpdateError.ts";
export {
  type FunnelTerminal,
  funnelOutcomeId,
  logFunnelAttempt,
  logFunnelExit,
  logFunnelStage,
  logFunnelTerminal,
} from "./log/logFunnel.ts";
export { logUpdateEvent, logUpdateWarning, measureDuration, withUpdateLogContext } from "./log/logUpdateEvent.ts";

// Private files of the updater.

export { FileReadError, openOwnFile } from "./files/openOwnFile.ts";
export { ensureOwnFolder } from "./files/ownFolder.ts";
export { readLogTail, readOwnFile } from "./files/readOwnFile.ts";
export { createOwnFile, replaceOwnFile } from "./files/writeOwnFile.ts";

// Messages and files between the application and the update coordinator.

export type { CoordinatorInspection } from "./operation/CoordinatorInspection.ts";
export { HEALTH_FOLDER, HEALTH_SOCKET } from "./operation/healthEndpoint.ts";
export {
  type HealthAcknowledgement,
  type HealthResponse,
  MAX_ACKNOWLEDGEMENT_BYTES,
  readHealthAcknowledgement,
} from "./operation/healthMessages.ts";
export { lockFile } from "./operation/lockFile.ts";
export { type OperationReference, operationBindingMatches } from "./operation/OperationReference.ts";
export type { ArtifactPair, InstallationIdentity, OperationRequest } from "./operation/OperationRequest.ts";
export type { OperationResult } from "./operation/OperationResult.ts";
export {
  initialOperationState,
  MAX_STATE_BYTES,
  type OperationFailure,
  type OperationFailureCode,
  type OperationPhase,
  type OperationState,
  readOperationState,
} from "./operation/OperationState.ts";
export { abandonOperation, isCoordinatorAlive } from "./operation/operationOwner.ts";
export { type OperationPaths, operationPaths } from "./operation/operationPaths.ts";
export { readInstalledVersion } from "./operation/readInstalledVersion.ts";
export { readCoordinatorResult, readOperationRequestFile } from "./operation/readOperationFiles.ts";
export { takeRequestedDocuments } from "./operation/requestedDocuments.ts";
export type { ProcessIdentity, SourceApplicationIdentity } from "./operation/SourceApplicationIdentity.ts";
export { type Edition, type InstallerKind, installerKindOf, type TargetSystem } from "./values.ts";

// Access to the coordinator from the application.

export {
  CoordinatorOperation,
  type CoordinatorOperationOptions,
  type ResumeMode,
} from "./coordinator/CoordinatorOperation.ts";
export type { RelatedProcess, SourceProcessType } from "./coordinator/inspectSourceApplication.ts";

// For support reports.

export { collectUpdaterDiagnostics } from "./diagnostics/collectUpdaterDiagnostics.ts";

// The settings for updates in a build.

export { type UpdaterConfig, validateUpdaterConfig } from "./config/UpdaterConfig.ts";
export { type UpdaterBuildValues, updaterConfigOf } from "./config/updaterConfigOf.ts";

// Manifests and update candidates.

export { type ChannelManifest, parseChannelManifest } from "./manifests/ChannelManifest.ts";
export { channelManifestUrl, releaseManifestUrl } from "./manifests/feedUrls.ts";
export { ManifestError } from "./manifests/ManifestError.ts";
export type { ManifestContext } from "./manifests/manifestFields.ts";
export {
  checkCachedArtifacts,
  checkManifestPair,
  isSameCandidate,
  offerIdOf,
  type ReadyUpdate,
  type UpdateCandidate,
} from "./manifests/ReadyUpdate.ts";
export {
  parseInstalledReleaseManifest,
  type ReleaseManifest,
  verifyReleaseManifest,
} from "./manifests/ReleaseManifest.ts";

// The state of the updater, in memory and on disk.

export {
  type AppUpdateState,
  idleState,
  type RequestNotPersistedState,
  type RequestPersistedState,
} from "./flow/AppUpdateState.ts";
export { type DownloadProgress, deriveUpdateStatus, type UpdateStatus } from "./flow/deriveUpdateStatus.ts";
export { type AppUpdateEvent, updateTransition } from "./flow/updateTransition.ts";
export {
  type ActiveOperation,
  baselineInstallState,
  type CoordinatorOutcome,
  type InstallState,
  type PendingCandidate,
} from "./state/InstallState.ts";
export { identityOf } from "./state/installStateChanges.ts";
export type { JsonStorage } from "./state/StateDocument.ts";
export { UpdateSettingsStore } from "./state/UpdateSettingsStore.ts";

// Permission of the system to install updates.

export { MacosUpdaterProvider } from "./authorization/MacosUpdaterProvider.ts";

// The cache and downloads.

export type { CacheEntry } from "./CacheEntry.ts";
export { ArtifactStore } from "./cache/ArtifactStore.ts";
export { digestFile } from "./cache/digestFile.ts";
export { ArtifactDownloads } from "./downloads/ArtifactDownloads.ts";
export { type FetchedManifest, MetadataRepository } from "./downloads/MetadataRepository.ts";
export { detectSystemTarget } from "./system/detectSystemTarget.ts";
