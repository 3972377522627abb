/*
 * Sorts a message to other users into a kind by the fields it carries, and separately lists what
 * is wrong with it. The two exported functions don't call each other, so a malformed body still
 * gets a kind. Validation collects problems instead of stopping at the first, except when
 * `message` is no plain object, because the later checks read its fields.
 */
import { isPlainObject } from "@zorvy/utils";

export type RelayKind = "cursor" | "initialPresence" | "consistency" | "sstLog" | "actionLog" | "other";

/** The allowed combinations of fields in a message. */
const FIELDS = [
  "relay,type",
  "bundle",
  "consistency",
  "replica",
  "consistency,extendedConsistency",
  "extendedConsistency,replica",
  "log,type",
];
const TYPES: readonly unknown[] = ["relay", "sstLog", "actionLog"];

/** Returns the kind of a message to other users. */
export function classifyRelayBody({ message, targetUserId }: Readonly<Record<string, unknown>>): RelayKind {
  if (!isPlainObject(message)) return "other";
  const { type, relay } = message;
  // `null` differs from `undefined` here, so a body with a `null` target is "initialPresence" too,
  // unless it is an "sstLog".
  if (targetUserId !== undefined) return type === "sstLog" ? type : "initialPresence";
  if ("consistency" in message || "replica" in message) return "consistency";
  if (type === "sstLog" || type === "actionLog") return type;
  if (isPlainObject(relay)) return relay.initRelay ? "initialPresence" : "cursor";
  return "bundle" in message ? "cursor" : "other";
}

/**
 * Returns the problems of a message to other users. Servers and other web pages would ignore a malformed message
 * without an error.
 */
export function validateRelayBody(body: Readonly<Record<string, unknown>>): string[] {
  const { message, targetUserId, ...others } = body;
  const problems: string[] = [];
  if (!("message" in body) || Object.keys(others).length) problems.push(`body keys: ${Object.keys(body)}`);
  if (!(targetUserId === undefined || targetUserId === null || Number.isInteger(targetUserId))) {
    problems.push("targetUserId is not an integer");
  }
  if (!isPlainObject(message)) return [...problems, "message is not an object"];
  // Sorting makes the key order irrelevant: `{ type, log }` becomes "log,type", which is in the
  // list.
  const fields = Object.keys(message).sort().join();
  if (!FIELDS.includes(fields)) problems.push(`message keys: ${fields}`);
  // The two consistency values are left out of the search below, so even a function in them isn't
  // reported.
  const { consistency: _, extendedConsistency: __, ...values } = message;
  if ("bundle" in values) {
    const { bundle } = values;
    if (!Array.isArray(bundle) || bundle.length !== 1) problems.push("bundle is not a single-element array");
    else if (!isPlainObject(bundle[0])) problems.push("bundle element is not an object");
  }
  if ("type" in values && !TYPES.includes(values.type)) problems.push(`type: ${values.type}`);
  return [...problems, ...findUnsendable(values, "message")];
}

/** Finds values that JSON would omit or change. */
function findUnsendable(value: unknown, path: string): string[] {
  if (typeof value === "object" && value !== null) {
    return Object.entries(value).flatMap(([key, item]) => findUnsendable(item, `${path}.${key}`));
  }
  // `undefined` passes as well as `null`, while NaN, infinities and functions are reported with
  // their path, such as "message.log.at: NaN".
  const isSendable = value == null || ["string", "boolean"].includes(typeof value) || Number.isFinite(value);
  return isSendable ? [] : [`${path}: ${String(value)}`];
}
