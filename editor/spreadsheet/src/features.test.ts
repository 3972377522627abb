// @vitest-environment happy-dom

import { AppLoadingState, actionTable, appStore } from "@zorvy/editor-shared";
import { clashingKeys, keyTable } from "@zorvy/editor-shared/testing";
import { fontRuler } from "@zorvy/graphics";
import { FileRuler } from "@zorvy/graphics/testing";
import { service } from "@zorvy/signals";
import { openWorkbook } from "@zorvy/workbook/testing";
import { expect, test } from "vitest";
import { formulaBarStore } from "./cellEditor/FormulaBarStore.ts";
import { commandManager } from "./editing/CommandManager.ts";
import { features } from "./features.ts";

test("the table of keys is up to date, and no key has two meanings on a cell or while it is edited", async () => {
  await expect(keyTable(features)).toMatchFileSnapshot("../keys.md");
  service.override(fontRuler, FileRuler);
  commandManager.load(await openWorkbook({ sheets: { A: "<sheetData/>", B: "<sheetData/>" } }));
  appStore.appLoadingState = AppLoadingState.Complete;
  appStore.appMode = "Edit";
  for (const { actions = [] } of Object.values(features)) for (const action of actions) actionTable.add(action);
  expect(clashingKeys()).toEqual([]);
  formulaBarStore.setEditMode("textComponent", { isProxy: true });
  formulaBarStore.insertText("a");
  expect(clashingKeys()).toEqual([]);
});
