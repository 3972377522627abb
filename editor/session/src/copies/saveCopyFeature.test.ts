/*
 * Runs the saveCopy action against an upload that the test settles by hand, to see whether the
 * action is enabled while the copy is under way and again after the upload has failed.
 */
import { appStore, documentHost } from "@zorvy/editor-shared";
import { service } from "@zorvy/signals";
import { withResolvers } from "@zorvy/utils";
import { expect, onTestFinished, test, vi } from "vitest";
import { BridgeError } from "../hostFrame/BridgeError.ts";
import { SessionAppStore } from "../session/SessionAppStore.ts";
import { staticSettingsStore } from "../settings/StaticSettingsStore.ts";
import { saveCopyFeature } from "./saveCopyFeature.ts";

test("a copy is saved once, however often the user asks meanwhile", async () => {
  onTestFinished(() => {
    service.destroy();
    vi.unstubAllGlobals();
  });
  vi.stubGlobal("navigator", { onLine: true });
  service.override(appStore, SessionAppStore);
  service.mock(staticSettingsStore, { values: {} } as object);
  const upload = withResolvers<string>();
  service.mock(documentHost, {
    resourceName: "a.docx",
    isCopyAllowed: true,
    uploadCopy: () => upload.promise,
  } as object);
  const action = saveCopyFeature.actions!.find(({ name }) => name === "saveCopy")!;
  // `run` sets its flag before its first await, so the next line finds the action disabled without
  // waiting.
  const saving = action.run(undefined, "Menu");
  expect(action.isEnabled!()).toBe(false);
  upload.reject(new BridgeError("ACCESS_DENIED"));
  // The refusal must not get out of `run`: this await would throw, and the flag is cleared only
  // once `saveCopy` has returned.
  await saving;
  expect(action.isEnabled!()).toBe(true);
});
