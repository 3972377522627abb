/*
 * Checks what the logger writes, how a subclass replaces it and which fields it reports. The
 * global console is stubbed with mocks, and the lines pass through `devTransport`, because tests
 * count as development runs. The mocks are shared, so their calls are cleared after each test, and
 * the services are destroyed to undo overrides and fields.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { service } from "../services/service.ts";
import { Logger, type LogRecord, logger } from "./Logger.ts";

const output = { info: vi.fn(), warn: vi.fn(), error: vi.fn(), trace: vi.fn() };
beforeEach(() => vi.stubGlobal("console", output));
afterEach(() => {
  vi.unstubAllGlobals();
  vi.clearAllMocks();
  service.destroy();
});

it("writes lines with their category, values and error", () => {
  const error = new Error("broken");
  const additional = { id: 1 };
  logger.info("opened");
  logger.warn("slow", "desktop", { error });
  // The values are written with `additional` before `error`, whatever their order in the options.
  logger.error("failed", "network", { error, additional });
  logger.devTrace("here", "model");
  expect([output.info, output.warn, output.error, output.trace].map((write) => write.mock.calls)).toEqual([
    [["opened"]],
    [["[desktop]: slow", error]],
    [["[network]: failed", additional, error]],
    [["[model]: here"]],
  ]);
});

it("can be replaced after the first line", () => {
  const records: LogRecord[] = [];
  class FileLogger extends Logger {
    protected override devTransport(record: LogRecord): void {
      // Makes one line fail. The logger catches the error and reports it with `console.error`, so
      // the caller continues and `records` keeps just the "late" line.
      if (record.type === "broken") throw new Error("disk full");
      records.push(record);
    }
  }
  logger.info("early");
  service.override(logger, FileLogger);
  logger.warn("late", "desktop");
  logger.warn("lost", "broken");
  expect([output.info.mock.calls, records]).toEqual([
    [["early"]],
    [{ level: "warn", message: "late", type: "desktop", options: undefined }],
  ]);
  expect(output.error).toHaveBeenCalledOnce();
});

it("returns the fields of its process, without those that are undefined or fail", () => {
  logger.extendFields({ process: "main", fileId: "old" });
  logger.extendDynamicFields({
    // Dynamic fields are spread after the static ones, so "new" wins over "old".
    fileId: () => "new",
    missing: () => undefined,
    failing: () => {
      throw new Error("not ready");
    },
  });
  expect(logger.getLoggerMandatoryFields()).toEqual({ process: "main", fileId: "new" });
});
