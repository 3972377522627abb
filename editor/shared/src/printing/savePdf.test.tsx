// @vitest-environment happy-dom
import { toastStore } from "@zorvy/design-system/core";
import type { Answer } from "@zorvy/desktop-ipc";
import { service } from "@zorvy/signals";
import { err, ok } from "@zorvy/utils";
import { afterEach, expect, test, vi } from "vitest";
import { renderForExport, savePdf } from "./savePdf.tsx";

afterEach(() => service.destroy());

/**
 * The contents don't matter, but the size does: `renderForExport` answers with an error for an
 * empty blob.
 */
const pdf = new Blob(["%PDF"]);
const titles = () => toastStore.toasts.map(({ title }) => title);

/** Simulates the main process: it asks for the document after the user has chosen a file, and writes it. */
const mainProcess = (render: () => Promise<Blob | undefined>, written: Answer<string | null>) =>
  vi.fn(async () => {
    // The progress notice is checked from inside the rendering, because `savePdf` closes it as
    // soon as the main process has answered.
    const rendered = await renderForExport(async (_, onPage) => {
      onPage(2, 3);
      expect(titles()).toEqual(["Сохраняем PDF…"]);
      return render();
    });
    // A failed rendering becomes the answer of the whole export, so the "can't be made" row never
    // gets to its `ok("a.pdf")`.
    return rendered.ok ? written : rendered;
  });

test.each([
  ["is saved", async () => pdf, ok("a.pdf"), ["PDF сохранён"]],
  // The main process has already shown this failure.
  ["can't be written", async () => pdf, ok(null), []],
  ["can't be made", () => Promise.reject(new Error("No font")), ok("a.pdf"), ["Не удалось сохранить PDF"]],
  ["is too large for the main process", async () => pdf, err("Too long"), ["Не удалось сохранить PDF"]],
])("the notice about an export stays until the PDF %s", async (_, render, written, left) => {
  const api: any = {
    ExportPDF: { ask: mainProcess(render, written) },
    ShowExportedPDF: { ask: vi.fn(async () => ok()) },
  };
  // Array elements are evaluated in order, so the titles are read after `savePdf` has finished.
  expect([await savePdf(api), titles()]).toEqual([left[0] === "PDF сохранён", left]);
  // Where no notice is left, the optional chain does nothing, and the next line then expects no
  // call.
  toastStore.toasts[0]?.actions?.[0]?.onClick();
  expect(api.ShowExportedPDF.ask).toHaveBeenCalledTimes(left[0] === "PDF сохранён" ? 1 : 0);
});
