import { app, outliveTerminal } from "@zorvy/desktop-shell";
import { logger, service } from "@zorvy/signals";
import { LogFile } from "./LogFile.ts";
import { MainLogger } from "./MainLogger.ts";
import { mainLogPath } from "./mainLogPath.ts";

let isOpen = false;

/** Begins to write the log file. Only the one instance of the application may, from the moment that it is that. */
export function openMainLog(): void {
  if (isOpen) return;
  isOpen = true;
  outliveTerminal();
  service.override(logger, MainLogger);
  const file = new LogFile(mainLogPath());
  file.open();
  MainLogger.useFile(file);
  app.on("page-log", MainLogger.writeLine);
}
