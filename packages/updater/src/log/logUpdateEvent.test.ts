import { logger } from "@zorvy/signals";
import { sleep } from "@zorvy/utils";
import { expect, test, vi } from "vitest";
import { logUpdateEvent, redactUrl, withUpdateLogContext } from "./logUpdateEvent.ts";

test("events contain the ids of the check and operation in which they occur, also after awaiting", async () => {
  const info = vi.spyOn(logger, "info").mockImplementation(() => {});
  await withUpdateLogContext({ checkId: "a" }, async () => {
    const inner = withUpdateLogContext({ operationId: "b" }, async () => {
      await sleep(0);
      logUpdateEvent("inner", { bytes: 1, checkId: "forged" });
    });
    logUpdateEvent("outer");
    await inner;
  });
  logUpdateEvent("outside");
  const fixed = { updaterLogSchemaVersion: 1 };
  expect(info.mock.calls).toEqual([
    ["Updater: outer", "desktop", { additional: { ...fixed, updaterEvent: "outer", checkId: "a", operationId: null } }],
    [
      "Updater: inner",
      "desktop",
      { additional: { ...fixed, bytes: 1, updaterEvent: "inner", checkId: "a", operationId: "b" } },
    ],
    [
      "Updater: outside",
      "desktop",
      { additional: { ...fixed, updaterEvent: "outside", checkId: null, operationId: null } },
    ],
  ]);
});

test("addresses are logged without their secret parts", () => {
  expect(redactUrl("https://me:secret@example.org:8443/a/b?token=1#part")).toBe("https://example.org:8443/a/b");
  expect(redactUrl("/a")).toBe("invalid-url");
});
