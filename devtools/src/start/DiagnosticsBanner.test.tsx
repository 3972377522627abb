// @vitest-environment happy-dom
import { service } from "@zorvy/signals";
import { act } from "react";
import { createRoot } from "react-dom/client";
import { expect, it, vi } from "vitest";
import { devtoolsLogger } from "../diagnostics/DevtoolsLogger.ts";
import { devtools } from "../host/DevtoolsHost.ts";
import { keepPreferencesInMemory } from "../testing/keepPreferencesInMemory.ts";
import { DiagnosticsBanner } from "./DiagnosticsBanner.tsx";

it("lists errors, and reappears with new ones after it was closed", async () => {
  // React warns about `act` in an environment that doesn't set this flag.
  vi.stubGlobal("IS_REACT_ACT_ENVIRONMENT", true);
  vi.spyOn(console, "error").mockImplementation(() => {});
  keepPreferencesInMemory();
  const place = document.createElement("div");
  await act(async () => createRoot(place).render(<DiagnosticsBanner />));
  expect(place.textContent).toBe("");

  const init = () => Promise.reject(new Error("No luck"));
  // The host keeps the rejection of `init` as the plugin's error, so this entry doesn't come from
  // the logger.
  await act(async () => devtools.load([{ id: "core.pdf", meta: { title: "PDF", description: "", order: 0 }, init }]));
  await vi.waitFor(() => expect(place.textContent).toBe("Devtools: 1 error(s) core.pdf: No luck"));
  await act(async () => place.querySelector("button")!.click());
  expect(place.textContent).toBe("");

  await act(async () => {
    // The repeated message raises the count of its diagnostic instead of adding another: 1 plugin
    // error + 2 + 1 gives 4, in three entries. The new text also changes the alert's key, which
    // undoes the closing.
    for (const message of ["gone", "late", "gone"]) devtoolsLogger.report("load-failed", new Error(message));
  });
  expect(place.textContent).toBe(
    "Devtools: 4 error(s) core.pdf: No luck; [error] load-failed (bootstrap/load): gone (×2); " +
      "[error] load-failed (bootstrap/load): late",
  );
  await act(async () => {
    // The banner has two sources, and vanishes only when both are empty.
    devtoolsLogger.clear({ code: "load-failed" });
    service.destroy(devtools);
  });
  expect(place.textContent).toBe("");
});
