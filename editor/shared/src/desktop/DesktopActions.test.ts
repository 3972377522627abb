/*
 * Tests the base class, without an override of `perform`.
 */
import { expect, it } from "vitest";
import { desktopActions } from "./DesktopActions.ts";

it("throws if there is no desktop application to handle an action", () => {
  expect(() => desktopActions.openFile()).toThrow("DesktopActions.file.open not implemented — use service.override");
  expect(() => desktopActions.save()).toThrow("DesktopActions.file.save not implemented");
  // `perform` throws before `#saves` is incremented, so the failed save isn't counted.
  expect(desktopActions.isSaving).toBe(false);
});
