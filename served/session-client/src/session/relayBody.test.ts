/*
 * Runs sample message bodies through the classifier and the validator together, so that each row
 * fixes both the kind and the exact problem texts in their order.
 */
import { expect, it } from "vitest";
import { classifyRelayBody, type RelayKind, validateRelayBody } from "./relayBody.ts";

/**
 * The explicit `undefined` counts as sendable, and being falsy it makes this relay a "cursor"; the
 * second row overrides it with `true`.
 */
const selection = { type: "relay", relay: { path: { start: 1 }, initRelay: undefined } };

// A body with problems still gets a kind: the 2.5 row stays "sstLog" although its target is
// rejected.
it.each<[RelayKind, Record<string, unknown>, string[]]>([
  ["cursor", { message: selection }, []],
  ["initialPresence", { message: { ...selection, relay: { path: {}, initRelay: true } } }, []],
  ["initialPresence", { message: selection, targetUserId: 2 }, []],
  ["sstLog", { message: { type: "sstLog", log: [] }, targetUserId: 2.5 }, ["targetUserId is not an integer"]],
  ["actionLog", { message: { type: "actionLog", log: { at: Number.NaN } } }, ["message.log.at: NaN"]],
  ["consistency", { message: { replica: {}, extendedConsistency: () => 1 } }, []],
  ["cursor", { message: { bundle: [{}, {}] } }, ["bundle is not a single-element array"]],
  ["cursor", { message: { bundle: [1] } }, ["bundle element is not an object"]],
  ["other", { message: { type: "news" } }, ["message keys: type", "type: news"]],
  ["other", { message: "hello", to: 1 }, ["body keys: message,to", "message is not an object"]],
])("a message of the kind %s: %j", (kind, body, problems) => {
  expect([classifyRelayBody(body), validateRelayBody(body)]).toEqual([kind, problems]);
});
