import { readdir, rm } from "node:fs/promises";
import { join } from "node:path";
import { app } from "@zorvy/desktop-shell";
import { createMessages } from "@zorvy/i18n";
import { logger } from "@zorvy/signals";
import { type DialogButtonRole, type DialogEntry, hasErrorCode } from "@zorvy/utils";
import { supportReports } from "./SupportReports.ts";

const { t } = createMessages({
  title: {
    ru: "Похоже, во время прошлого сеанса работа приложения была неожиданно прервана.",
    en: "It seems that the application ended unexpectedly last time.",
    tr: "Görünüşe göre uygulama geçen sefer beklenmedik şekilde kapandı.",
    kk: "Өткен жолы қолданба жұмысы күтпеген жерден үзілген сияқты.",
  },
  description: {
    ru: "Чтобы помочь нам исправить проблему, вы можете сохранить отчёт о сбое с диагностической информацией. Хотите сохранить отчёт?",
    en: "To help us fix the problem, you can save a crash report with diagnostic information. Would you like to save it?",
    tr: "Sorunu gidermemize yardımcı olmak için tanılama bilgileri içeren bir çökme raporu kaydedebilirsiniz. Kaydetmek ister misiniz?",
    kk: "Ақауды түзетуге көмектесу үшін диагностикалық ақпараты бар ақау туралы есепті сақтай аласыз. Есепті сақтайсыз ба?",
  },
  save: { ru: "Сохранить отчёт", en: "Save the report", tr: "Raporu kaydet", kk: "Есепті сақтау" },
  ignore: { ru: "Игнорировать", en: "Ignore", tr: "Yoksay", kk: "Елемеу" },
});

const offer = (): DialogEntry => ({
  severity: "WARNING",
  title: t("title"),
  description: t("description"),
  buttons: [
    { role: "PLAIN", text: t("save") },
    { role: "CANCEL", text: t("ignore") },
  ],
});

/** Offers a report when a process of the last run has crashed. Whatever the user answers, it is offered once. */
export async function checkCrashDumps(ask: (entry: DialogEntry) => Promise<DialogButtonRole>): Promise<void> {
  const folder = join(app.path("crashDumps"), "pending");
  const names = await readdir(folder).catch((error) => {
    if (hasErrorCode(error, "ENOENT")) return [];
    throw error;
  });
  const dumps = names.filter((name) => name.endsWith(".dmp")).map((name) => join(folder, name));
  if (!dumps.length) return logger.info("No crash dumps found.", "desktop");

  logger.warn(`Found ${dumps.length} crash dump(s). Prompting user to save report.`, "desktop");
  if ((await ask(offer())) === "CANCEL") logger.info("User ignorred application crash.", "desktop");
  else await supportReports.save(undefined, dumps);
  logger.info("Resolve crash dumps", "desktop");
  // The browser keeps a note beside each dump.
  const files = dumps.flatMap((dump) => [dump, dump.replace(/dmp$/, "meta")]);
  await Promise.all(files.map((file) => rm(file, { force: true })));
}
