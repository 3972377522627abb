/*
 * Sends bundles in several sessions and collects the source and path of each logged error, so the
 * final list shows both what was reported and what was skipped.
 */
import { SessionStore } from "@zorvy/session-client";
import { logger } from "@zorvy/signals";
import { afterEach, expect, it, vi } from "vitest";
import { checkOutgoingBundle } from "./checkOutgoingBundle.ts";

afterEach(() => {
  vi.unstubAllGlobals();
});

it("a character that the file can't contain is logged once per session, without the text around it", () => {
  const places: unknown[] = [];
  vi.spyOn(logger, "error").mockImplementation((_, __, options) => {
    const { source, path } = options!.additional as Record<string, unknown>;
    places.push(`${source} ${path}`);
  });
  vi.stubGlobal("location", { search: "" });
  const session = new SessionStore();
  session.resourceType = "DOCUMENT";
  const send = (sessionId: string, bundle: unknown[], bundleId?: number) => {
    session.setSession({ sessionId, userId: 1 });
    checkOutgoingBundle({ bundle, bundleId, transmissionId: "t" }, session);
  };
  // All valid: tab and newline are allowed in XML, the emoji is a complete surrogate pair, and
  // U+00A0 lies just above the rejected range.
  send("a", [["\tline\n", "emoji 😀", "\u00a0"]]);
  send("a", [[8, "id", 0, "bell \u0007"]]);
  send("a", [["\u0007"]]);
  // A lone surrogate. The key contains a space, so the path shows `<key>` instead.
  send("b", [{ text: { "my secret": "half \ud83d" } }], 4);
  session.resourceType = "SPREADSHEET";
  // Allowed in a workbook, but not in a text document.
  send("c", ["\u0085"]);
  vi.stubGlobal("location", { search: "?debug=true" });
  // Session "b" has already been reported, but debugging lifts that limit.
  send("b", ["\uffff"]);
  expect(places).toEqual(["sendBundleNC [0][3]", "sendBundle [0].text.<key>", "sendBundleNC [0]"]);
});
