/*
 * Checks the lines that an `ErrorLogger` writes for window errors, rejections and render errors.
 * Globals and settings are replaced before each test, and the queue's `push` puts its decoded
 * lines into `lines` instead of sending them. The tests fire events at the fake window and read
 * the newest line.
 */
import { LineQueue } from "@zorvy/services-menu";
import { staticSettingsStore } from "@zorvy/session-editor";
import { service } from "@zorvy/signals";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { ErrorLogger } from "./ErrorLogger.ts";

const SECRET = "token=abc";
const PAGE = "https://docs.example/document_window/index.html";
let lines: string[];
let values: { metricsEnabled?: boolean };
let logger: ErrorLogger;

beforeEach(() => {
  [lines, values] = [[], {}];
  // The mock holds this very object, so a test changes the settings by setting a member of
  // `values`, not by assigning a new object.
  service.mock(staticSettingsStore, { values });
  // A bare `EventTarget` is enough to dispatch errors without a browser.
  vi.stubGlobal("window", new EventTarget());
  vi.stubGlobal("navigator", { userAgent: "" });
  vi.stubGlobal("location", {
    ...new URL(`${PAGE}?${SECRET}`),
    origin: new URL(PAGE).origin,
    pathname: "/document_window/index.html",
  });
  vi.spyOn(LineQueue.prototype, "push").mockImplementation((line) => void lines.push(decodeURIComponent(line)));
  logger = new ErrorLogger(new LineQueue(""), { uid: "1", lang: "ru", platform: "desktop", service: "stowlyDesktop" });
  logger.runInit();
});
afterEach(() => {
  logger.destroy();
  service.destroy();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/**
 * Returns the newest line. If the event adds none, that's the line of an earlier one.
 */
function fail(message: string, details: object = {}): string {
  window.dispatchEvent(Object.assign(new Event("error"), { message, ...details }));
  return lines.at(-1)!;
}

it("tells its own failures from those of others", () => {
  expect(fail("x is undefined", { filename: `${PAGE}?${SECRET}`, lineno: 3 })).toMatch(
    /^\/reqid=[-\w]+\/path=690\.2361\/vars=-url=https:\/\/docs\.example\/document_window\/index\.html,-line=3,.*-silent=no/,
  );
  expect(fail("Script error.")).toContain("/path=690.2609/");
  const error = { stack: "at chrome-extension://x" };
  expect(fail("x", { filename: "chrome-extension://x", error })).toMatch(/690\.2854.*-external=url~3;stack~0,/);
  expect(fail("ResizeObserver loop limit exceeded")).toMatch(/690\.2854.*-externalCustom=message~0,/);
  logger.logRenderError(new Error("No picture"), { componentStack: `at Popup (${PAGE}?${SECRET}:3:1)` });
  expect(lines.at(-1)).toMatch(/690\.2354.*-method=componentDidCatch,-msg=No picture,.*-type=error-boundary/s);
  for (const place of [`index.html?${SECRET}`, `/index.html#${SECRET}`, `?${SECRET}`, `./x?abc`])
    fail(`No page at "${place}"`);
  // Each address above has "abc" after a "?" or "#", so this fails if a query or hash gets into
  // any line.
  expect(lines.join()).not.toMatch(/abc/);
  // The "?" of optional chaining in a message must not be cut off like a query.
  expect(fail("a?.b is no function")).toContain("-msg=a?.b is no function,");
});

it("reports no more of one kind than its limit, and nothing that the server forbids or that comes after its end", () => {
  // 101 equal errors leave 100 lines: 10 with silent=no, 90 with silent=yes, and none for the
  // last.
  for (let count = 0; count < 101; count++) fail("x is undefined");
  expect(lines.map((line) => /-silent=(\w+)/.exec(line)![1])).toEqual([
    ...Array(10).fill("no"),
    ...Array(90).fill("yes"),
  ]);
  const reject = (reason: unknown) => window.dispatchEvent(Object.assign(new Event("unhandledrejection"), { reason }));
  // Still gets a line, the 101st, because the limit counts each kind separately.
  logger.logRenderError("", {});
  expect(lines.at(-1)).toContain("-msg=Empty error,");
  values.metricsEnabled = false;
  logger.logRenderError("", {});
  // Switched on again, so that only `destroy` can be what keeps the late rejection out.
  values.metricsEnabled = true;
  // `afterEach` calls this a second time, so it has to bear being repeated.
  logger.destroy();
  reject(new Error("late"));
  expect(lines).toHaveLength(101);
});
