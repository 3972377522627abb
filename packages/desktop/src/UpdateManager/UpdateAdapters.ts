import type {
  ArtifactDownloads,
  CoordinatorOperation,
  MetadataRepository,
  TargetSystem,
  UpdateError,
  UpdateSettingsStore,
} from "@zorvy/updater";
import type { Result } from "@zorvy/utils";

/** Everything through which updates reach beyond the process. */
export interface UpdateAdapters {
  state: UpdateSettingsStore;
  metadata: MetadataRepository;
  artifacts: ArtifactDownloads;
  processes: CoordinatorOperation;
  authorization: InstallationAuthorization;
  /** For which system updates must be made. */
  target(): Promise<Result<TargetSystem, UpdateError>>;
}

/** Whether the system lets the updater install. On macOS the user has to allow it in the settings. */
export interface InstallationAuthorization {
  authorize(): Promise<{ kind: AuthorizationKind }>;
  openSettings(): Promise<boolean>;
}

export type AuthorizationKind = "enabled" | "approvalRequired" | "bootstrapRequired" | "unsupported" | "unavailable";
