/*
 * Checks which marks are kept and when reports are sent, with a clock that the tests set by hand
 * and an array that collects the reports. Reports go out in a microtask, so the tests await a
 * resolved promise before they look at them.
 */
import { err, ok } from "@zorvy/utils";
import { beforeEach, describe, expect, it } from "vitest";
import type { OpeningMeasurements } from "../payloads/fileState.ts";
import { LoadTimingMarks } from "./LoadTimingMarks.ts";

let now: number;
let reports: OpeningMeasurements[];
let marks: LoadTimingMarks;

beforeEach(() => {
  now = 10;
  reports = [];
  marks = new LoadTimingMarks((report) => reports.push(report), { timeOrigin: 1_000, now: () => now });
});

describe("LoadTimingMarks", () => {
  it("reports all marks after the first response, and later marks once per task", async () => {
    marks.mark("bootstrapStart");
    // A mark keeps its first time, so 99 is ignored, as are the negative and `NaN` times below.
    marks.mark("bootstrapStart", 99);
    marks.mark("loadEventEnd", -1);
    marks.mark("firstPaint", Number.NaN);
    await Promise.resolve();
    expect(reports).toEqual([]);

    await marks.receive(async () => ok());
    await Promise.resolve();
    // `snapshotReceived` is set after the report is scheduled, but still included, because the
    // marks are copied when the microtask runs.
    const opened = { navigationStart: 0, bootstrapStart: 10, openFileStart: 10, snapshotReceived: 10 };
    expect(reports).toEqual([{ timeOriginMs: 1_000, marks: opened }]);

    now = 20;
    marks.mark("documentConverted");
    // Both marks share one report. `spreadsheetModelReady` comes after that microtask, so it
    // causes a second one, in which `editorReadyReportSent` stays 20.
    marks.mark("editorReady");
    await Promise.resolve();
    marks.mark("spreadsheetModelReady");
    await Promise.resolve();
    const ready = { ...opened, documentConverted: 20, editorReady: 20, editorReadyReportSent: 20 };
    expect(reports.slice(1).map((report) => report.marks)).toEqual([ready, { ...ready, spreadsheetModelReady: 20 }]);
  });

  it("returns a failure if the channel closes, without logging it", async () => {
    const OpenFile = { ask: () => Promise.reject(new Error("closed")) };
    expect(await marks.requestFile({ OpenFile } as any)).toEqual(
      err("IPC connection lost while requesting the file: closed"),
    );
    // The request never got a response, so this mark is stored but not sent.
    marks.mark("editorReady");
    await Promise.resolve();
    expect(reports).toEqual([]);
  });

  it("includes the browser's timings that are available", async () => {
    const entry = (entryType: string, details: object) => ({ entryType, ...details }) as PerformanceEntry;
    marks.recordBrowserEntries([
      entry("paint", { name: "first-paint", startTime: 5 }),
      entry("paint", { name: "other", startTime: 6 }),
      entry("navigation", { domInteractive: 7, domContentLoadedEventEnd: 8, loadEventEnd: 0 }),
    ]);
    // A failed answer also starts the reports, but leaves `snapshotReceived` unset. The unknown
    // paint entry and the `loadEventEnd` of 0 add no marks.
    await marks.receive(async () => err("no file"));
    await Promise.resolve();
    expect(reports[0]?.marks).toEqual({
      navigationStart: 0,
      firstPaint: 5,
      domInteractive: 7,
      domContentLoaded: 8,
      openFileStart: 10,
    });
  });
});
