// @vitest-environment happy-dom

import { actionTable, appStore } from "@zorvy/editor-shared";
import { conflictingKeys, shortcutTable } from "@zorvy/editor-shared/testing";
import { expect, test } from "vitest";
import { formulaBarStore } from "./cellEditor/FormulaBarStore.ts";
import { features } from "./features.ts";
import { openInPage } from "./testing/openInPage.ts";

// Compares the shortcut table of the features with keys.md, then looks for conflicting keys in two
// states, first on a cell and then in the cell editor.
test("keys.md is up to date, and no key has two meanings on a cell or while it is edited", async () => {
  await expect(shortcutTable(features)).toMatchFileSnapshot("../keys.md");
  await openInPage({ sheets: { A: "<sheetData/>", B: "<sheetData/>" } });
  appStore.appMode = "Edit";
  for (const { actions = [] } of Object.values(features)) for (const action of actions) actionTable.add(action);
  expect(conflictingKeys()).toEqual([]);
  // The second check needs an open editor with text in it, because the keys in effect can differ
  // there.
  formulaBarStore.setEditMode("textComponent", { isProxy: true });
  formulaBarStore.insertText("a");
  expect(conflictingKeys()).toEqual([]);
});
