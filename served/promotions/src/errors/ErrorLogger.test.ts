/*
 * Feeds errors to `ErrorLogger` as events on a stubbed `window` or through its methods, and
 * matches the counter lines that come out. The queue's `push` is replaced, so lines end up in
 * `lines`. The globals must be stubbed before `initErrors`, because it attaches its listeners to
 * the `window` of that moment. Reports without `throttleSend` are made synchronously, so a test
 * can read the newest line right after an event. Each logger counts its own reports, so a new one
 * per test resets the limits.
 */
import { CounterLineQueue } from "@zorvy/services-menu";
import { staticSettingsStore } from "@zorvy/session-editor";
import { service } from "@zorvy/signals";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { ErrorLogger } from "./ErrorLogger.ts";
import { ignoredErrorPatterns } from "./outsideScripts.ts";

/**
 * Becomes part of many addresses below. What follows its "=" must not appear in a report.
 */
const SECRET = "token=xyz";
const PAGE = "https://docs.example/document_window/index.html";
let lines: string[];
let values: { metricsEnabled?: boolean };
let logger: ErrorLogger;

beforeEach(() => {
  [lines, values] = [[], {}];
  // The tests keep a reference to `values`, so one of them can turn reports off midway.
  service.mock(staticSettingsStore, { values });
  vi.stubGlobal("window", new EventTarget());
  vi.stubGlobal("navigator", { userAgent: "" });
  vi.stubGlobal("location", {
    ...new URL(`${PAGE}?${SECRET}`),
    origin: new URL(PAGE).origin,
    pathname: "/document_window/index.html",
  });
  vi.spyOn(CounterLineQueue.prototype, "push").mockImplementation((line) => void lines.push(decodeURIComponent(line)));
  logger = new ErrorLogger();
  logger.initErrors({
    reqid: "1",
    platform: "desktop",
    service: "stowlyDesktop",
    unhandledRejection: true,
    filters: ignoredErrorPatterns,
  });
});
afterEach(() => {
  logger.destroy();
  service.destroy();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/**
 * If the error is dropped, this returns the line of an earlier one, or `undefined` if there is
 * none.
 */
function fail(message: string, details: object = {}): string {
  window.dispatchEvent(Object.assign(new Event("error"), { message, ...details }));
  return lines.at(-1)!;
}

it("errors are distinguished by their source: the web page, extensions or other origins", () => {
  expect(fail("x is undefined", { filename: `${PAGE}?${SECRET}`, lineno: 3 })).toMatch(
    /^\/reqid=[-\w]+\/path=690\.2361\/vars=-url=https:\/\/docs\.example\/document_window\/index\.html,-line=3,.*-silent=no/,
  );
  expect(fail("Script error.")).toContain("/path=690.2609/");
  const error = { stack: "at chrome-extension://x" };
  // The address matches built-in pattern 3 and the stack matches pattern 0. Such a match decides
  // the kind before "script" and "uncaught" are considered.
  expect(fail("x", { filename: "chrome-extension://x", error })).toMatch(/690\.2854.*-external=url~3;stack~0,/);
  expect(fail("ResizeObserver loop limit exceeded")).toMatch(/690\.2854.*-externalCustom=message~0,/);
  const additional = { componentStack: `at Popup (${PAGE}?${SECRET}:3:1)` };
  logger.logError({ type: "error-boundary", method: "componentDidCatch", additional }, new Error("No picture"));
  expect(lines.at(-1)).toMatch(/690\.2354.*-method=componentDidCatch,-msg=No picture,.*-type=error-boundary/s);
  expect(lines.join()).not.toMatch(/xyz/);
});

// The last address contains a line break. Its second line has no path before the "?", so only the
// "=" of the parameter shows where to cut.
it.each([
  ["a page", `index.html?${SECRET}`],
  ["a fragment", `/index.html#${SECRET}`],
  ["a query alone", `?${SECRET}`],
  ["a query without parameters", "./my acts/the first.docx?xyz"],
  ["a partial query", `Act.docx&${SECRET}`],
  ["a parameter", SECRET],
  ["an encoded address", encodeURIComponent(`${PAGE}?${SECRET}`)],
  ["a document in brackets", `${PAGE}?resource-url=Act%20(1)[2].docx&${SECRET}`],
  ["a document in words", `${PAGE}?resource-url=Акт "О'Нил" (1),\n{2} #3?.docx&${SECRET}`],
])("queries are removed from reports for %s", (_, address) => {
  const message = `No page at "${address}" (or '${address}')`;
  fail(message, {
    filename: address,
    error: { stack: `Error: ${message}\n    at open (${address}:3:1)\n    at run (a.js)` },
  });
  // Strings in `additional` are shortened before they are turned into JSON, while their line
  // breaks still exist. In the finished JSON, the cut would also remove "at Page".
  const additional = { componentStack: `at Popup (${address}:3:1)\nat Page`, address };
  logger.logError({ additional }, new Error(message));
  expect(lines.join()).not.toContain("xyz");
  // A cut ends at the line break, so the stack frames after it have to remain.
  expect(lines[0]).toMatch(/No page at.*at open.*at run \(a\.js\)/s);
  expect(lines[1]).toContain("at Page");
});

it("caught errors are reported with their own settings, and repeated messages only once", () => {
  vi.useFakeTimers();
  logger.updateErrors({ region: "kz", throttleSend: 100, slots: ["1", "2"], limits: { client: 2 } });
  logger.updateAdditional({ build: 7 });
  // The first call starts a timer and the other two are dropped, because "No picture; 404" is
  // already waiting.
  for (let count = 0; count < 3; count++) logger.logError({ message: "No picture", block: "Popup" }, new Error("404"));
  // Sent at once, so it comes first in `lines`. With 0 alarms allowed, even the first report is
  // silent.
  logger.logError({}, "text", { throttleSend: 0, silent: { client: 0 } });
  vi.advanceTimersByTime(100);
  // Has to follow the timer: the two earlier reports use up the limit of 2. Before it, this error
  // would take the second place.
  logger.logError({ message: "over the limit" }, undefined, { throttleSend: 0 });
  // Comes before the expectations, because `afterEach` doesn't restore the timers if one of them
  // fails.
  vi.useRealTimers();
  expect(lines).toHaveLength(2);
  expect(lines[0]).toMatch(/-msg=text,.*-silent=yes/s);
  expect(lines[1]).toMatch(
    /path=690\.2354\/slots=1;2\/vars=.*-block=Popup,-msg=No picture; 404,.*-region=kz,.*"build":7.*-silent=no/s,
  );
});

it("scripts of the operator can create loggers with their own settings, and use the older methods", () => {
  const own = new (globalThis as unknown as { Lm: { ErrorLogger: typeof ErrorLogger } }).Lm.ErrorLogger();
  // Without `uncaughtException`, no listeners are added, so this logger only reports what it is
  // given. The key 4 is the number that appears in "url~4".
  own.initErrors({ reqid: "9", uncaughtException: false, filters: { url: { 4: "cdn" } } });
  own.logError({ level: own.ERROR_LEVEL.WARN }, Object.assign(new Error("a"), { block: "Popup", line: 3 }));
  expect(lines.at(-1)).toMatch(
    /reqid=9\/path=690\.2354\/vars=.*-line=3,-block=Popup,-msg=a,-project=unknown,-level=warn/s,
  );
  // Only the second, third and seventh arguments are used: the path, the variables and the parts
  // that precede the path.
  own.send("", "1.2", "a=b", "", "", "", ["x", "y"]);
  expect(lines.at(-1)).toMatch(/^\/reqid=9\/x\/y\/path=1\.2\/vars=a=b\/cts=\d+\/\*$/);
  expect(own._isExternalError("https://cdn/a.js")).toEqual({ common: "", custom: "url~4", hasExternal: true });
  expect([own.getSetting("blocker"), own.getErrorSetting("blocker")]).toEqual(["", undefined]);
});

it("the web page can change or drop an error before it is reported", () => {
  // The kind is chosen before `transform` runs, so a changed error still counts as uncaught.
  logger.updateErrors({ transform: ({ message }) => (message === "noise" ? undefined : { message: "changed" }) });
  fail("noise");
  expect(fail("x")).toContain("-msg=changed,");
  expect(lines).toHaveLength(1);
});

it("rejected promises are reported whether the reason is an error or not", () => {
  const messageOf = (reason: unknown) => {
    window.dispatchEvent(Object.assign(new Event("unhandledrejection"), { reason }));
    return lines.at(-1)!.match(/-(stack|msg)=[^,]*/g);
  };
  expect(messageOf({ message: "No picture", stack: "at open" })).toEqual([
    "-stack=at open",
    "-msg=Unhandled rejection: No picture",
  ]);
  expect(messageOf("text")).toEqual(["-msg=Unhandled rejection: text"]);
  // A message is only taken from an object that is an `Error` or also has a stack. Otherwise its
  // type is reported, without its properties.
  expect(messageOf({ message: "No stack" })).toEqual(["-msg=Unhandled rejection: [object Object]"]);
});

it("code in a message isn't changed", () => {
  // Has "?" and "#" but neither a slash before them nor a "=", so nothing is taken for a query.
  const message = "a?.b or c.#d is no function, e ? f : g neither";
  expect(fail(message)).toContain(`-msg=${message},`);
});

it("the number of reports per kind is limited, and none are sent if the server forbids it or the logger was destroyed", () => {
  // The limit is 100 with 10 alarms: the 10th report finds a count of 9 and isn't silent, the 11th
  // finds 10 and is, and the 101st is dropped.
  for (let count = 0; count < 101; count++) fail("x is undefined");
  expect(lines.map((line) => /-silent=(\w+)/.exec(line)![1])).toEqual([
    ...Array(10).fill("no"),
    ...Array(90).fill("yes"),
  ]);
  const reject = (reason: unknown) => window.dispatchEvent(Object.assign(new Event("unhandledrejection"), { reason }));
  logger.logError({}, "");
  expect(lines.at(-1)).toContain("-msg=Empty error,");
  // The setting is read for each report, so it also affects a logger that has already started.
  values.metricsEnabled = false;
  logger.logError({}, "");
  values.metricsEnabled = true;
  logger.destroy();
  reject(new Error("late"));
  expect(lines).toHaveLength(101);
});
