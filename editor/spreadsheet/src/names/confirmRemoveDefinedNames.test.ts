// @vitest-environment happy-dom
import { modalStore } from "@zorvy/design-system/core";
import { AppLoadingState, appStore } from "@zorvy/editor-shared";
import { service, when } from "@zorvy/signals";
import { openWorkbook } from "@zorvy/workbook/testing";
import type { ReactElement } from "react";
import { afterEach, expect, test } from "vitest";
import { commandManager } from "../editing/CommandManager.ts";
import { confirmRemoveDefinedNames } from "./confirmRemoveDefinedNames.ts";

afterEach(() => service.destroy());

test("the user's names are removed after confirmation, and those of the program are kept", async () => {
  // The prefix `_xlnm.` is reserved by the file format for built-in names, so the middle one must
  // survive.
  const names = ["Prices", "_xlnm.Print_Area", "Total"].map(
    (name) => `<definedName name="${name}" localSheetId="0">A!$A$1</definedName>`,
  );
  const workbook = `<definedNames>${names.join("")}</definedNames>`;
  commandManager.load(await openWorkbook({ sheets: { A: "<sheetData/>" }, workbook }));
  appStore.appLoadingState = AppLoadingState.Complete;
  const left = () => commandManager.model.workbook.definedNames.definedName.map(({ name }) => name);
  let seen: unknown;
  // Not awaited, because the test itself has to submit the dialog further down. The callback
  // records the names at the moment it runs, which shows that they are deleted before
  // `onConfirmed` is called.
  void confirmRemoveDefinedNames(() => {
    seen = left();
  });
  await when(() => modalStore.showModal);
  // Nothing may be deleted while the question is still open.
  expect(left()).toHaveLength(3);
  // Calls the handler from the element's props, so the dialog needn't be rendered.
  (modalStore.shown!.content as ReactElement<{ onSubmit(): void }>).props.onSubmit();
  expect(seen).toEqual(["_xlnm.Print_Area"]);
});
