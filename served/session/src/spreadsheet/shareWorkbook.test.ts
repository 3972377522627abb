// @vitest-environment happy-dom
import "@zorvy/spreadsheet-editor";
import { service } from "@zorvy/signals";
import { commandManager } from "@zorvy/spreadsheet-editor/shared";
import { afterEach, expect, it } from "vitest";
import { SharedCommandManager } from "./SharedCommandManager.ts";
import { shareWorkbook } from "./shareWorkbook.ts";

afterEach(() => service.destroy());

it("shareWorkbook replaces the command manager even if the editor's modules have been loaded before", () => {
  // The import of the editor above has already loaded its modules, so this override comes after
  // them.
  shareWorkbook();
  // `receive` takes in other users' edits, so finding it shows which manager is in place.
  expect(commandManager.as(SharedCommandManager).receive).toBeTypeOf("function");
});
