/*
 * Checks saving a copy from both ends: through the menu action, to see when it is enabled, and
 * through `saveCopy`, to see what is kept of the host's answer. The document host is mocked in
 * both, so each test decides how the upload ends.
 */
import { appStore, documentHost } from "@zorvy/editor-shared";
import { service } from "@zorvy/signals";
import { withResolvers } from "@zorvy/utils";
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { BridgeError } from "../hostFrame/BridgeError.ts";
import { hostFrame } from "../hostFrame/HostFrame.ts";
import { SessionAppStore } from "../session/SessionAppStore.ts";
import { staticSettingsStore } from "../settings/StaticSettingsStore.ts";
import { saveCopy } from "./saveCopy.ts";
import { saveCopyFeature } from "./saveCopyFeature.ts";

beforeEach(() => {
  vi.stubGlobal("navigator", { onLine: true });
  vi.stubGlobal("location", {});
  service.override(appStore, SessionAppStore);
  // With no `createCopyEnabled` in the values copying is still allowed, since only an explicit
  // `false` turns it off.
  service.mock(staticSettingsStore, { values: {} } as object);
});
afterEach(() => {
  service.destroy();
  vi.unstubAllGlobals();
});

test("a second copy can't be started while the first is being saved", async () => {
  const upload = withResolvers<string>();
  service.mock(documentHost, {
    resourceName: "a.docx",
    isCopyAllowed: true,
    uploadCopy: () => upload.promise,
  } as object);
  const action = saveCopyFeature.actions!.find(({ name }) => name === "saveCopy")!;
  const saving = action.run(undefined, "Menu");
  expect(action.isEnabled!()).toBe(false);
  // A failed save must enable the action again too. The pending flag belongs to the module, so
  // destroying the services wouldn't reset it for later tests.
  upload.reject(new BridgeError("ACCESS_DENIED"));
  await saving;
  expect(action.isEnabled!()).toBe(true);
});

// A missing name or path becomes an empty string, and so does an address that doesn't start with
// `http:` or `https:`. An answer of `undefined` isn't an object, so parsing it fails and there is
// no copy to return.
test.each([
  [{ url: "https://stowly.example/1" }, { name: "", url: "https://stowly.example/1", path: "" }],
  [
    { name: "a.docx", url: "javascript:alert()", path: null },
    { name: "a.docx", url: "", path: "" },
  ],
  [undefined, undefined],
])("the copy has only the valid data of the host's response: %j", async (answer, copy) => {
  service.mock(documentHost, { resourceName: "a", uploadCopy: async () => "" } as object);
  const saveToStowly = vi.fn(async () => answer);
  Object.assign(hostFrame(), { api: { saveToStowly } });
  // The `HostFrame` outlives the services, and would affect other tests.
  onTestFinished(() => void Object.assign(hostFrame(), { api: undefined }));
  expect(await saveCopy("stowlyErrorTitle")).toEqual(copy);
  // One call even for `undefined`: a failed parse counts as "LOCAL_UNKNOWN", which isn't retried.
  expect(saveToStowly).toHaveBeenCalledExactlyOnceWith("a.docx", "");
});
