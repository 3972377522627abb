/*
 * Treats a dump left on the disk as the sign of a crash that hasn't been dealt with. At the check,
 * the dumps found are offered to the user through `ask`, passed on as paths for the report and
 * then deleted; at a normal end of the run they are deleted without a question. The dump folder is
 * the only state between runs, so both paths must end by emptying it, or the next check would find
 * the same dumps again.
 */
import { readdir, rm } from "node:fs/promises";
import { join } from "node:path";
import { app } from "@zorvy/desktop-shell";
import { ignoreMissing } from "@zorvy/files";
import { createMessages } from "@zorvy/i18n";
import { logger } from "@zorvy/signals";
import type { DialogButtonRole, DialogEntry } from "@zorvy/utils";
import { supportReports } from "./SupportReports.ts";

const { t } = createMessages({
  title: {
    ru: "Похоже, во время прошлого сеанса работа приложения была неожиданно прервана.",
    en: "The application seems to have closed unexpectedly last time.",
    tr: "Görünüşe göre uygulama geçen sefer beklenmedik şekilde kapandı.",
    kk: "Өткен жолы қолданба жұмысы күтпеген жерден үзілген сияқты.",
  },
  description: {
    ru: "Чтобы помочь нам исправить проблему, вы можете сохранить отчёт о сбое с диагностической информацией. Хотите сохранить отчёт?",
    en: "To help us fix the problem, you can save a crash report with diagnostic information. Would you like to save it?",
    tr: "Sorunu gidermemize yardımcı olmak için tanılama bilgileri içeren bir çökme raporu kaydedebilirsiniz. Kaydetmek ister misiniz?",
    kk: "Ақауды түзетуге көмектесу үшін диагностикалық ақпараты бар ақау туралы есепті сақтай аласыз. Есепті сақтайсыз ба?",
  },
  save: { ru: "Сохранить отчёт", en: "Save report", tr: "Raporu kaydet", kk: "Есепті сақтау" },
  ignore: { ru: "Игнорировать", en: "Ignore", tr: "Yoksay", kk: "Елемеу" },
});

/**
 * "PLAIN" is the button that saves. `checkCrashDumps` takes "CANCEL" alone as a refusal, so
 * another role added here would save, too.
 */
const offer = (): DialogEntry => ({
  severity: "WARNING",
  title: t("title"),
  description: t("description"),
  buttons: [
    { role: "PLAIN", text: t("save") },
    { role: "CANCEL", text: t("ignore") },
  ],
});

/** Offers a report if the last run ended with a crash. It is only offered once, whatever the user chooses. */
export async function checkCrashDumps(ask: (entry: DialogEntry) => Promise<DialogButtonRole>): Promise<void> {
  const dumps = await findCrashDumps();
  if (!dumps.length) return logger.info("No crash dumps found.", "desktop");

  logger.warn(`Found ${dumps.length} crash dump(s). Prompting user to save report.`, "desktop");
  if ((await ask(offer())) === "CANCEL") logger.info("User ignorred application crash.", "desktop");
  else await supportReports.save(undefined, dumps);
  logger.info("Resolve crash dumps", "desktop");
  // The report gets paths, not contents, so this must come after the save. If `ask` or `save`
  // rejects, the dumps stay for the next check.
  await removeCrashDumps(dumps);
}

/**
 * Deletes the dumps of renderers that crashed in this run. Called when the run ends normally, as the next start would
 * otherwise report a crash.
 */
export async function deleteCrashDumps(): Promise<void> {
  await removeCrashDumps(await findCrashDumps());
}

async function findCrashDumps(): Promise<string[]> {
  const folder = join(app.path("crashDumps"), "pending");
  // If the handler yields no list, that counts as no dumps.
  const names = (await readdir(folder).catch(ignoreMissing)) ?? [];
  // Metadata files don't count: "a.dmp" and "a.meta" are one crash.
  return names.filter((name) => name.endsWith(".dmp")).map((name) => join(folder, name));
}

async function removeCrashDumps(dumps: readonly string[]): Promise<void> {
  // The browser stores metadata next to each dump.
  const files = dumps.flatMap((dump) => [dump, dump.replace(/dmp$/, "meta")]);
  // With `force`, a dump without metadata is no error.
  await Promise.all(files.map((file) => rm(file, { force: true })));
}
