import { whyNoWindows } from "@zorvy/desktop-shell/testing";
import { describe, expect, test } from "vitest";
import { DrivenApplication } from "./testing/index.ts";
import { LOCAL_FILES, LOCAL_WORK, workLocally } from "./testing/workLocally.ts";

describe.skipIf(whyNoWindows())("a local file", () => {
  test.each(LOCAL_FILES)(
    "has nothing to do with a server, whatever the address says and without a network (%s)",
    async (name) => {
      expect(await workLocally(await DrivenApplication.start(), name)).toEqual(LOCAL_WORK);
    },
  );
});
