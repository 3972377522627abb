// @vitest-environment happy-dom
import { toastStore } from "@zorvy/design-system/core";
import { service } from "@zorvy/signals";
import { withResolvers } from "@zorvy/utils";
import { afterEach, expect, test, vi } from "vitest";
import { appStore } from "../app/AppStore.ts";
import { exportService } from "./ExportService.ts";

afterEach(() => service.destroy());

test("running exports are counted, and only a failure shows a notice", async () => {
  const names: string[] = [];
  // Downloads click a link that is never attached to the page. Replacing `click` records the file
  // name and saves nothing.
  vi.spyOn(HTMLAnchorElement.prototype, "click").mockImplementation(function (this: HTMLAnchorElement) {
    names.push(this.download);
  });
  const failing = withResolvers<Blob>();
  const exports = [
    exportService.execute("a.pdf", async () => new Blob(["a"])),
    exportService.execute("b.pdf", () => failing.promise),
  ];
  // Both calls raise the count before their first `await`, so it is already 2 here.
  expect(exportService.pendingExportsCount).toBe(2);
  failing.reject(new Error("No font"));
  expect(await Promise.all(exports)).toEqual([true, false]);
  expect(toastStore.toasts).toMatchObject([{ feedback: "danger", title: "Не удалось скачать файл" }]);
  toastStore.close("export-failed");

  // This render never settles and ignores its signal, so only the race against the abort can end
  // the export.
  const endless = exportService.execute("c.pdf", () => new Promise(() => {}));
  appStore.enterDeadlocked();
  expect(await endless).toBe(false);
  // Stopping the editor lowers the count again, but adds neither a toast nor a download.
  expect([exportService.pendingExportsCount, toastStore.toasts, names]).toEqual([0, [], ["a.pdf"]]);
});
