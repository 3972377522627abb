/*
 * Runs the shared scenario of workLocally in a started application, once for each entry of
 * LOCAL_FILES, and compares its whole outcome with one expected result that holds for them all.
 */
import { findWindowProblem } from "@zorvy/desktop-shell/testing";
import { describe, expect, test } from "vitest";
import { DrivenApplication } from "./testing/index.ts";
import { EXPECTED_LOCAL_RESULT, LOCAL_FILES, workLocally } from "./testing/workLocally.ts";

describe.skipIf(findWindowProblem())("a local file", () => {
  test.each(LOCAL_FILES)(
    "never connects to a server, whatever its address contains, and works without a network (%s)",
    async (name) => {
      expect(await workLocally(await DrivenApplication.start(), name)).toEqual(EXPECTED_LOCAL_RESULT);
    },
  );
});
