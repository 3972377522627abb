import { createHash } from "node:crypto";
import { logUpdateEvent } from "./logUpdateEvent.ts";

type Fields = Record<string, unknown>;
export type FunnelStage = "eligible" | "checked" | "downloaded" | "ready" | "handoff" | "installed" | "committed";
export type FunnelAttempt = "retryReady" | "authorizationCancelled";
export type FunnelTerminal = "committed" | "securityRejected" | "rolledBack" | "terminalFailure" | "repairRequired";

/** Logs the progress of an offered update. */
export function logFunnelStage(stage: FunnelStage, fields: Fields): void {
  logUpdateEvent("funnel.stage", { ...fields, stage });
}

/** Logs an installation that ended before it began, so that the update is offered again. */
export function logFunnelAttempt(outcome: FunnelAttempt, fields: Fields): void {
  logUpdateEvent("funnel.attempt", { ...fields, outcome });
}

/** Logs the final outcome of an offered update. */
export function logFunnelTerminal(outcome: FunnelTerminal, fields: Fields): void {
  logUpdateEvent("funnel.terminal", { ...fields, outcome });
}

/** Logs why a check has found no update. */
export function logFunnelExit(reason: "checkCancelled" | "upToDate" | "failed", fields: Fields = {}): void {
  logUpdateEvent("funnel.exit", { ...fields, reason });
}

/** Derives an id from an outcome, so that an outcome that is logged again after a restart is counted once. */
export function funnelOutcomeId(outcome: {
  offerId: string;
  operationId: string | null;
  requestDigest: string | null;
  outcome: string;
  completedAt: number | null;
  reasonCode: string | null;
}): string {
  const { offerId, operationId, requestDigest, completedAt, reasonCode } = outcome;
  const identity = [offerId, operationId, requestDigest, outcome.outcome, completedAt, reasonCode];
  return createHash("sha256").update(JSON.stringify(identity)).digest("hex");
}
