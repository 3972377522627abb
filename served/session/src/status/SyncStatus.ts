import { documentTitleStore } from "@zorvy/editor-shared";
import type { LifecyclePhase } from "@zorvy/session-client";
import { editingSession } from "../session/EditingSession.ts";
import { hasUnsentChanges } from "../session/hasUnsentChanges.ts";
import { sessionAppStore } from "../session/SessionAppStore.ts";

/** Whether the server has all edits that the user sees. */
export const SyncStatus = {
  LOADING: "loading",
  SUCCESS: "success",
  SAVING: "saving",
  ERROR: "error",
  OFFLINE: "offline",
  SUCCESS_AFTER_OFFLINE: "successAfterOffline",
} as const;
export type SyncStatus = (typeof SyncStatus)[keyof typeof SyncStatus];

export interface SyncFlags {
  readonly isCriticalDeadlock: boolean;
  readonly isOffline: boolean;
  readonly isDocumentLoaded: boolean;
  readonly isSyncing: boolean;
  readonly isSuccessAfterOffline?: boolean;
}

/** Returns the most serious status that applies. */
export function chooseSyncStatus(flags: SyncFlags): SyncStatus {
  if (flags.isCriticalDeadlock) return SyncStatus.ERROR;
  if (flags.isOffline) return SyncStatus.OFFLINE;
  if (!flags.isDocumentLoaded) return SyncStatus.LOADING;
  if (flags.isSyncing) return SyncStatus.SAVING;
  return flags.isSuccessAfterOffline ? SyncStatus.SUCCESS_AFTER_OFFLINE : SyncStatus.SUCCESS;
}

/** Whether the web page is connecting to its session and nothing prevents that. */
export function isLifecycleSyncing(phase: LifecyclePhase, restrictions: number): boolean {
  return phase !== "online" && !restrictions;
}

/** The current flags of the web page. Observable. */
export function currentSyncFlags(): SyncFlags {
  const { isOffline, isDocumentLoaded, lifecyclePhase, restrictions } = sessionAppStore;
  // Edits that the server refuses aren't saved, either.
  const isCriticalDeadlock = sessionAppStore.isCriticalDeadlock || !!editingSession.sync?.isRefused;
  const isSyncing =
    isLifecycleSyncing(lifecyclePhase, restrictions) || hasUnsentChanges() || !documentTitleStore.isSaved;
  return { isCriticalDeadlock, isOffline, isDocumentLoaded, isSyncing };
}
