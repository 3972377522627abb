/*
 * Checks how the title and the mode of a document follow the answers of the session. Each test
 * starts with a mocked desktop service and completed loading. `LocalSession` itself implements
 * neither `rename` nor `changeMode`, so the tests assign their own versions and then compare the
 * title, the mode and the notices.
 */
import { DocumentKind } from "@zorvy/constants";
import { toastStore } from "@zorvy/design-system/core";
import { service } from "@zorvy/signals";
import { afterEach, beforeEach, expect, test } from "vitest";
import { AppLoadingState, appStore } from "../app/AppStore.ts";
import { desktopService } from "../desktop/DesktopService.ts";
import { appModeService } from "../mode/AppModeService.ts";
import { documentTitleStore } from "../title/DocumentTitleStore.ts";
import { localSession } from "./LocalSession.ts";

const refuse = () => Promise.reject(new Error("No"));
const toasts = () => toastStore.toasts.map(({ title }) => title);

beforeEach(() => {
  service.mock(desktopService, { resourceName: "Акт от 12.05.docx" });
  appStore.appLoadingState = AppLoadingState.Complete;
});

afterEach(() => service.destroy());

test("the title changes only when the session has renamed the document", async () => {
  // Without `rename`, the result is null and the title stays. Only the last extension is cut from
  // the name, so the dot in "12.05" survives.
  expect([await documentTitleStore.rename("Счёт"), documentTitleStore.title]).toEqual([null, "Акт от 12.05"]);
  localSession.rename = refuse;
  expect([await documentTitleStore.rename("Счёт"), toasts()]).toEqual([null, ["Ошибка переименования документа"]]);
  // An "AbortError" leads to the same notice, and the list still has one entry, not two.
  localSession.rename = () => Promise.reject(new DOMException("Forbidden meanwhile", "AbortError"));
  expect([await documentTitleStore.rename("Счёт"), toasts()]).toEqual([null, ["Ошибка переименования документа"]]);
  // Adds " (2)" only if it gets exactly ".docx", so a wrong extension would show up in the title.
  localSession.rename = async (name, ext) => (ext === ".docx" ? `${name} (2)` : name);
  // A typed ".DOCX" must not end up in the name, and a known name that is only an extension still
  // provides it.
  for (const [known, typed] of [
    ["Акт.docx", "Счёт"],
    ["Акт.docx", "Счёт.DOCX"],
    [".docx", "Счёт"],
  ] as const) {
    desktopService.resourceName = known;
    await documentTitleStore.rename(typed);
    expect([documentTitleStore.title, desktopService.resourceName]).toEqual(["Счёт (2)", "Счёт (2).docx"]);
  }
});

// An existing ".xls" is kept, while a name without an extension gets ".xlsx" from the document
// kind. Without a base name, there is no file name at all.
test.each([
  ["Акт от 12.05.xls", "Акт от 12.05.xls", "Акт от 12.05.pdf"],
  ["Report", "Report.xlsx", "Report.pdf"],
  ["", undefined, undefined],
  [".docx", undefined, undefined],
])("a document named %j is saved as %s, or as PDF as %s", (resourceName, ...names) => {
  service.mock(desktopService, { resourceName, kind: DocumentKind.XLS });
  expect([documentTitleStore.getFileName("OOXML"), documentTitleStore.getFileName("PDF")]).toEqual(names);
});

test("the mode stays the same if the session refuses the change", async () => {
  await appModeService.changeMode("View");
  localSession.changeMode = refuse;
  await appModeService.changeMode("Edit");
  // After the refusal, the change must no longer be pending.
  expect([appStore.appMode, appModeService.isPending]).toEqual(["View", false]);
  expect(toasts()).toEqual(["Не удалось перейти в режим редактирования"]);
  // The session reloads the editor, so the notice stays until then.
  localSession.changeMode = async () => "reload";
  // Only the new notice is expected, so the one about the failure must be gone by then.
  await appModeService.changeMode("Edit");
  expect([appStore.appMode, toasts()]).toEqual(["View", ["Переключение в режим редактирования"]]);
});
