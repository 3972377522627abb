import { expect, it } from "vitest";
import { desktopActions } from "./DesktopActions.ts";

it("says so when a page without the application asks it for something", () => {
  expect(() => desktopActions.openFile()).toThrow("DesktopActions.file.open not implemented — use service.override");
  expect(() => desktopActions.save()).toThrow("DesktopActions.file.save not implemented");
  expect(desktopActions.isSaving).toBe(false);
});
