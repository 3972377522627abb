import type { AppUpdateEvent, InstallState, OperationResult } from "@zorvy/updater";
import type { UpdateNotice } from "../UpdateFeedback.ts";

/** A problem that the user must solve before updates can continue. */
export type UpdateDiagnostic =
  | {
      kind: "insufficientDiskSpace";
      volume: "cache" | "staging" | "destination";
      phase: string;
      requiredBytes: number;
      availableBytes: number;
      action: "retryUpdate" | "installLastKnownGoodManually";
    }
  | { kind: "repairRequired"; phase: string; failureCode: string; action: "installLastKnownGoodManually" };

/** The state of the updates that an earlier run and the coordinator left behind. */
export interface RecoveredState {
  state: InstallState;
  /** The event that moves the updater from idle to `state`. */
  event?: AppUpdateEvent;
  /** Whether a coordinator is working, which this process would block. It starts the application afterwards. */
  isOwned?: boolean;
  /** Whether this process started the coordinator, which then also got the user's files to open. */
  isResumed?: boolean;
  diagnostic?: UpdateDiagnostic;
  notice?: UpdateNotice;
}

export function updateDiagnosticOf(result: OperationResult): UpdateDiagnostic | undefined {
  if (!("failure" in result)) return;
  const { code, phase, diskSpace } = result.failure;
  const needsRepair = result.status === "REPAIR_REQUIRED";
  const action = needsRepair ? "installLastKnownGoodManually" : "retryUpdate";
  if (diskSpace) return { kind: "insufficientDiskSpace", ...diskSpace, phase, action };
  return needsRepair
    ? { kind: "repairRequired", phase, failureCode: code, action: "installLastKnownGoodManually" }
    : undefined;
}
