import type { AppUpdateEvent, InstallState, OperationResult } from "@zorvy/updater";
import type { UpdateNotice } from "../UpdateFeedback.ts";

/** What the user has to see to, so that updates go on. */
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

/** Where an earlier run and the coordinator have left the updates. */
export interface Recovery {
  state: InstallState;
  /** What leads the updater from idleness to where it stands. */
  event?: AppUpdateEvent;
  /** A coordinator is at work, which this process would hinder. It starts the application when it is done. */
  isOwned?: boolean;
  /** It was started by this process, and knows what the user wants to open. */
  isResumed?: boolean;
  diagnostic?: UpdateDiagnostic;
  notice?: UpdateNotice;
}

export function diagnosticOf(result: OperationResult): UpdateDiagnostic | undefined {
  if (!("failure" in result)) return;
  const { code, phase, diskSpace } = result.failure;
  const needsRepair = result.status === "REPAIR_REQUIRED";
  const action = needsRepair ? "installLastKnownGoodManually" : "retryUpdate";
  if (diskSpace) return { kind: "insufficientDiskSpace", ...diskSpace, phase, action };
  return needsRepair
    ? { kind: "repairRequired", phase, failureCode: code, action: "installLastKnownGoodManually" }
    : undefined;
}
