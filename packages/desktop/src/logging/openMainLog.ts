import { app, surviveTerminalClose } from "@zorvy/desktop-shell";
import { logger, service } from "@zorvy/signals";
import { LogFile } from "./LogFile.ts";
import { MainLogger } from "./MainLogger.ts";
import { mainLogPath } from "./mainLogPath.ts";

let isOpen = false;

/** Starts writing the log file. Must only be called by the instance that holds the application's lock. */
export function openMainLog(): void {
  if (isOpen) return;
  isOpen = true;
  surviveTerminalClose();
  service.override(logger, MainLogger);
  const file = new LogFile(mainLogPath());
  file.open();
  MainLogger.useFile(file);
  app.on("page-log", MainLogger.writeLine);
}
