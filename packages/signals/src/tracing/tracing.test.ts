/*
 * Replaces the console with functions that record their arguments in `printed`, then checks which
 * traces and log messages arrive there and in what form. The end of a group is recorded as an
 * empty array.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { service } from "../services/service.ts";
import { ConsoleLogger, consoleLogger } from "./ConsoleLogger.ts";
import { devTracer, devTraceStyled } from "./DevTracer.ts";

const printed: unknown[][] = [];
beforeEach(() => {
  const print = (...values: unknown[]) => printed.push(values);
  vi.stubGlobal("console", { log: print, groupCollapsed: print, trace: print, groupEnd: () => printed.push([]) });
});
afterEach(() => {
  vi.unstubAllGlobals();
  // Emptied in place, because the constant array is shared by the tests.
  printed.length = 0;
  service.destroy();
});

it("traces only in renderers outside of production", () => {
  // Each page fails a different check of `shouldLog`: no window, no settings, production.
  for (const page of [undefined, {}, { AppSettings: { environment: "production" } }]) {
    vi.stubGlobal("window", page);
    devTraceStyled("Graph", "push");
  }
  expect(printed).toEqual([]);
  vi.stubGlobal("window", { AppSettings: { environment: "desktop" } });
  devTraceStyled.warn("Graph", "push", 1);
  expect(printed[0]?.[0]).toContain("Graph");
});

it("traces to a terminal if it is configured to", () => {
  const open = { RequireWindow: false, RequireAppSettings: false, RequireDevEnvironment: false, Trace: false };
  service.configure(devTracer, (tracer) => Object.assign(tracer, open));
  // The escape code in the data makes the logger print the label and the values in separate calls.
  devTraceStyled.error("Graph", "push", "\u001B[31mred", 2);
  expect(printed).toEqual([
    ["\u001B[31m🚨\u001B[0m", "\u001B[1mGraph\u001B[0m", ": push"],
    ["\u001B[1m🕐 Time:\u001B[0m", expect.stringMatching(/^\d{4}-.*Z$/)],
    ["\u001B[1m📦 Data:\u001B[0m"],
    ["\u001B[31mred", 2],
    [],
  ]);
});

it("writes to the console once a developer has enabled it", () => {
  consoleLogger.log("early");
  ConsoleLogger.enableLogging();
  consoleLogger.log("root");
  consoleLogger.name = "page";
  consoleLogger.log("named");
  // The switch is static, so it would otherwise stay on for later tests.
  ConsoleLogger.disableLogging();
  expect(printed).toEqual([["root"], ["[page]", "named"]]);
});
