import { logger } from "@zorvy/signals";
import * as v from "valibot";
import { previewOf } from "../requests/parseJsonResponse.ts";
import { type PushContent, pushContent } from "../routes/answers.ts";

const frame = v.variant("operation", [
  /** The server is there; this is the last bundle of the session. */
  v.looseObject({
    operation: v.literal("ping"),
    sessionId: v.optional(v.string()),
    lastBundleId: v.optional(v.number()),
  }),
  v.looseObject({ operation: v.literal("subscribed") }),
  v.looseObject({ operation: v.literal("pellixws-error") }),
  /** The content is JSON in a text. */
  v.looseObject({ operation: v.picklist(["SESSION", "WORKER", "ASSET_VERIFIER"]), message: v.string() }),
]);

/** Word of another service than the session's, such as the one that checks pictures. */
export interface PushNotification {
  operation: "WORKER" | "ASSET_VERIFIER";
  content: unknown;
}

export type PushFrame =
  | { operation: "ping"; sessionId?: string; lastBundleId?: number }
  | { operation: "subscribed" | "pellixws-error" }
  | { operation: "SESSION"; content: PushContent }
  | PushNotification;

/** Reads a message of the push server; `undefined` for one that can't be read, which the log has then, and for unknown ones. */
export function readPushFrame(data: unknown): PushFrame | undefined {
  const parsed = parse(String(data), "Failed to parse WebSocket message");
  const { success, output } = v.safeParse(frame, parsed);
  if (!success) return undefined;
  if (!("message" in output) || typeof output.message !== "string") return output as PushFrame;
  const content = parse(output.message, "Failed to parse message content");
  if (content === undefined) return undefined;
  if (output.operation !== "SESSION") return { operation: output.operation, content } as PushNotification;
  const checked = v.safeParse(pushContent, content);
  if (checked.success) return { operation: "SESSION", content: checked.output };
  const places = checked.issues.map((issue) => v.getDotPath(issue) ?? "");
  logger.error("Unexpected message content", "network", { additional: { type: "websocket", places } });
  return undefined;
}

function parse(text: string, complaint: string): unknown {
  try {
    return JSON.parse(text);
  } catch (error) {
    logger.error(complaint, "network", { error, additional: { type: "websocket", content: previewOf(text) } });
    return undefined;
  }
}
