import type {
  ArtifactDownloads,
  CoordinatorOperation,
  MetadataRepository,
  TargetSystem,
  UpdateError,
  UpdateSettingsStore,
} from "@zorvy/updater";
import type { Result } from "@zorvy/utils";

/** All access of the update manager to the world outside its process. */
export interface UpdateAdapters {
  state: UpdateSettingsStore;
  metadata: MetadataRepository;
  artifacts: ArtifactDownloads;
  processes: CoordinatorOperation;
  authorization: InstallationAuthorization;
  /** Returns the system that updates must be made for. */
  target(): Promise<Result<TargetSystem, UpdateError>>;
}

/** The system's permission to install updates. On macOS, the user grants it in the system settings. */
export interface InstallationAuthorization {
  authorize(): Promise<{ kind: AuthorizationKind }>;
  openSettings(): Promise<boolean>;
}

export type AuthorizationKind = "enabled" | "approvalRequired" | "bootstrapRequired" | "unsupported" | "unavailable";
