import { logger } from "@zorvy/signals";
import * as v from "valibot";
import { redactedPreview } from "../http/parseJsonResponse.ts";
import {
  type AssetCheckResult,
  assetCheckResult,
  type ExportNotification,
  exportNotification,
  type PushContent,
  pushContent,
} from "../routes/responses.ts";

/** The schema of each service's messages. */
const contents = { SESSION: pushContent, WORKER: exportNotification, ASSET_VERIFIER: assetCheckResult };

const frame = v.variant("operation", [
  /** Sent regularly, with the last bundle of the session. */
  v.looseObject({
    operation: v.literal("ping"),
    sessionId: v.optional(v.string()),
    lastBundleId: v.optional(v.number()),
  }),
  v.looseObject({ operation: v.literal("subscribed") }),
  v.looseObject({ operation: v.literal("pellixws-error") }),
  /** `message` is a JSON string. */
  v.looseObject({ operation: v.picklist(["SESSION", "WORKER", "ASSET_VERIFIER"]), message: v.string() }),
]);

/** A message from a service other than the session, such as the one that checks pictures. */
export type PushNotification =
  { operation: "WORKER"; content: ExportNotification } | { operation: "ASSET_VERIFIER"; content: AssetCheckResult };

export type PushFrame =
  | { operation: "ping"; sessionId?: string; lastBundleId?: number }
  | { operation: "subscribed" | "pellixws-error" }
  | { operation: "SESSION"; content: PushContent }
  | PushNotification;

/**
 * Parses a message of the push server. Returns `undefined` for unknown messages, and for malformed ones, which are
 * logged.
 */
export function readPushFrame(data: unknown): PushFrame | undefined {
  const parsed = parse(String(data), "Failed to parse WebSocket message");
  const { success, output } = v.safeParse(frame, parsed);
  if (!success) return undefined;
  if (!("message" in output) || typeof output.message !== "string") return output as PushFrame;
  const content = parse(output.message, "Failed to parse message content");
  if (content === undefined) return undefined;
  const operation = output.operation as keyof typeof contents;
  const checked = v.safeParse(contents[operation], content);
  if (checked.success) return { operation, content: checked.output } as PushFrame;
  const places = checked.issues.map((issue) => v.getDotPath(issue) ?? "");
  logger.error("Unexpected message content", "network", { additional: { type: "websocket", places } });
  return undefined;
}

function parse(text: string, complaint: string): unknown {
  try {
    return JSON.parse(text);
  } catch (error) {
    logger.error(complaint, "network", { error, additional: { type: "websocket", content: redactedPreview(text) } });
    return undefined;
  }
}
