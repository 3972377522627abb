/*
 * Decides whether a save may go straight into the document's file, and supplies the question for
 * when it may not. `findQuestion` in `saveDocument.ts` runs the check before a save to the
 * existing path: "none" saves without asking, "lost" leads to a path dialog, and "changed" leads
 * to the warning built here. The check goes from cheap to costly, so contents are only read if the
 * file's version doesn't settle the matter.
 */
import type { FileContents } from "@zorvy/desktop-ipc";
import { userFiles } from "@zorvy/desktop-shell";
import { type FileResult, isSameVersion } from "@zorvy/files";
import { createMessages } from "@zorvy/i18n";
import { logger } from "@zorvy/signals";
import { type DialogEntry, ok } from "@zorvy/utils";

const { t } = createMessages({
  title: {
    ru: "Файл изменён кем-то ещё",
    en: "Someone else has changed the file",
    tr: "Dosya başka biri tarafından değiştirildi",
    kk: "Файлды басқа біреу өзгертті",
  },
  description: {
    ru: "Сохраните свои правки в новый файл — в текущем останутся изменения другого пользователя. Если перезаписать, ваша версия заменит файл на диске, а чужие правки не сохранятся",
    en: "To keep the other user’s changes in this file, save yours to a new file. If you overwrite this file, your version will replace it on the disk, and the other user’s changes will be lost.",
    tr: "Düzenlemelerinizi yeni bir dosyaya kaydederseniz bu dosyada diğer kullanıcının değişiklikleri kalır. Üzerine yazarsanız diskteki dosyanın yerini sizin sürümünüz alır ve o değişiklikler kaybolur",
    kk: "Түзетулеріңізді жаңа файлға сақтаңыз — ағымдағы файлда басқа пайдаланушының өзгерістері қалады. Үстінен жазсаңыз, дискідегі файлды сіздің нұсқаңыз алмастырады, ал басқаның түзетулері сақталмайды",
  },
  save_as: { ru: "Сохранить как", en: "Save as", tr: "Farklı kaydet", kk: "Басқаша сақтау" },
  overwrite: { ru: "Перезаписать", en: "Overwrite", tr: "Üzerine yaz", kk: "Үстінен жазу" },
  cancel: { ru: "Отмена", en: "Cancel", tr: "İptal", kk: "Бас тарту" },
});

/** Shown before a save overwrites changes of another program. */
export function externalChangeDialog(): DialogEntry {
  // `findQuestion` acts on these roles: "DESTRUCTIVE" keeps the path, "SAVE_AS" asks for another
  // one, and any other answer cancels the save.
  return {
    severity: "WARNING",
    title: t("title"),
    description: t("description"),
    buttons: [
      { role: "SAVE_AS", text: t("save_as") },
      { role: "DESTRUCTIVE", text: t("overwrite") },
      { role: "CANCEL", text: t("cancel") },
    ],
  };
}

/**
 * Returns whether a file is missing or has other contents than `known`. Files that were only touched, copied or
 * synchronised count as unchanged, so that users are only asked about real changes.
 */
export async function findExternalChange(
  path: string,
  known: FileContents | undefined,
): Promise<FileResult<"none" | "changed" | "lost">> {
  const status = await userFiles.ask("findStatus", path);
  if (!status.ok) return status.error.code === "FILE_NOT_FOUND" ? ok("lost") : status;
  // Without known contents there is nothing to compare, so the user is asked rather than the file
  // silently overwritten.
  if (!known) return ok("changed");
  if (known.version && isSameVersion(known.version, status.payload.version)) return ok("none");
  const digest = await userFiles.ask("readDigest", path);
  // A timeout ends the save with an error. Other read failures fall through to "changed", so the
  // user still decides.
  if (!digest.ok && digest.error.code === "OPERATION_TIMEOUT") return digest;
  // The version differs or is unknown here, but an equal digest shows that a save would destroy
  // nobody's edits.
  if (digest.ok && digest.payload === known.digest) {
    const additional = { reason: "same-contents" };
    logger.info("Concurrent modification flag cleared by cheap-check", "desktop", { additional });
    return ok("none");
  }
  return ok("changed");
}
