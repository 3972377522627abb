import { createHash } from "node:crypto";
import { logUpdateEvent } from "./logUpdateEvent.ts";

type Fields = Record<string, unknown>;
export type FunnelStage = "eligible" | "checked" | "downloaded" | "ready" | "handoff" | "installed" | "committed";
export type FunnelAttempt = "retryReady" | "authorizationCancelled";
export type FunnelTerminal = "committed" | "securityRejected" | "rolledBack" | "terminalFailure" | "repairRequired";

/** How far an offered update has come. */
export function logFunnelStage(stage: FunnelStage, fields: Fields): void {
  logUpdateEvent("funnel.stage", { ...fields, stage });
}

/** An installation that ended before it began, so that the update is offered again. */
export function logFunnelAttempt(outcome: FunnelAttempt, fields: Fields): void {
  logUpdateEvent("funnel.attempt", { ...fields, outcome });
}

/** What became of an offered update in the end. */
export function logFunnelTerminal(outcome: FunnelTerminal, fields: Fields): void {
  logUpdateEvent("funnel.terminal", { ...fields, outcome });
}

/** Why a check has led to no update. */
export function logFunnelExit(reason: "checkCancelled" | "upToDate" | "failed", fields: Fields = {}): void {
  logUpdateEvent("funnel.exit", { ...fields, reason });
}

/** Makes an id of an outcome itself, so that one which is logged again after a restart counts once. */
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
