import { readdir, rm } from "node:fs/promises";
import { join } from "node:path";
import { app } from "@zorvy/desktop-shell";
import { logger } from "@zorvy/signals";
import { type DialogEntry, hasErrorCode } from "@zorvy/utils";
import { ZorvyDialog } from "../ZorvyDialog.ts";
import { supportReports } from "./SupportReports.ts";

const offer: DialogEntry = {
  severity: "WARNING",
  title: "Похоже, во время прошлого сеанса работа приложения была неожиданно прервана.",
  description:
    "Чтобы помочь нам исправить проблему, вы можете сохранить отчёт о сбое с диагностической информацией. Хотите сохранить отчёт?",
  buttons: [
    { role: "PLAIN", text: "Сохранить отчёт" },
    { role: "CANCEL", text: "Игнорировать" },
  ],
};

/** Offers a report when a process of the last run has crashed. Whatever the user answers, it is offered once. */
export async function checkCrashDumps(): Promise<void> {
  const folder = join(app.path("crashDumps"), "pending");
  const names = await readdir(folder).catch((error) => {
    if (hasErrorCode(error, "ENOENT")) return [];
    throw error;
  });
  const dumps = names.filter((name) => name.endsWith(".dmp")).map((name) => join(folder, name));
  if (!dumps.length) return logger.info("No crash dumps found.", "desktop");

  logger.warn(`Found ${dumps.length} crash dump(s). Prompting user to save report.`, "desktop");
  await app.whenReady();
  if ((await new ZorvyDialog().show(offer)) === "CANCEL") logger.info("User ignorred application crash.", "desktop");
  else await supportReports.save(undefined, dumps);
  logger.info("Resolve crash dumps", "desktop");
  // The browser keeps a note beside each dump.
  const files = dumps.flatMap((dump) => [dump, dump.replace(/dmp$/, "meta")]);
  await Promise.all(files.map((file) => rm(file, { force: true })));
}
