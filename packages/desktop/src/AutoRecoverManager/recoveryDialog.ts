/*
 * Builds the entries of three dialogs about recovery copies: one that offers a copy, and two
 * warnings that changes are gone or can't be read. The functions only return data, so showing the
 * dialog and acting on the chosen button is left to whoever calls them. They share one table of
 * messages, and file names go into the texts without their extension.
 */
import type { FileErrorCode } from "@zorvy/files";
import { createMessages, formatDateTime } from "@zorvy/i18n";
import { type DialogEntry, splitExtension } from "@zorvy/utils";

/**
 * `recoveryDialog` assembles some of these keys from the values in `LOSSES`: "missing" leads to
 * `missing_file_title` and `missing_file_recovery`. A new kind of loss needs both keys, and a
 * search for a full key doesn't find its use.
 */
const { t } = createMessages({
  corrupted_file_title: { ru: "Файл повреждён", en: "The file is damaged", tr: "Dosya bozuk", kk: "Файл бүлінген" },
  corrupted_file_recovery: {
    ru: "Файл «{name}» открыть не получится, но осталась его резервная копия от {copiedAt}",
    en: "“{name}” can’t be opened, but there is a recovery copy of it from {copiedAt}.",
    tr: "“{name}” açılamıyor, ancak {copiedAt} tarihli bir kurtarma kopyası var",
    kk: "«{name}» файлын ашу мүмкін емес, бірақ оның {copiedAt} жасалған сақтық көшірмесі бар",
  },
  missing_file_title: { ru: "Файл не найден", en: "File not found", tr: "Dosya bulunamadı", kk: "Файл табылмады" },
  missing_file_recovery: {
    ru: "Файл «{name}» удалили или переместили, но осталась его резервная копия от {copiedAt}",
    en: "“{name}” was deleted or moved, but there is a recovery copy of it from {copiedAt}.",
    tr: "“{name}” silinmiş veya taşınmış, ancak {copiedAt} tarihli bir kurtarma kopyası var",
    kk: "«{name}» файлы жойылған немесе жылжытылған, бірақ оның {copiedAt} жасалған сақтық көшірмесі бар",
  },
  open_recovery_copy: { ru: "Открыть копию", en: "Open copy", tr: "Kopyayı aç", kk: "Көшірмені ашу" },
  close_dialog: { ru: "Закрыть", en: "Close", tr: "Kapat", kk: "Жабу" },
  lost_changes_title: {
    ru: "Окно перезапустилось из-за сбоя",
    en: "The window was restarted because of an error",
    tr: "Pencere bir hata nedeniyle yeniden başlatıldı",
    kk: "Терезе ақаудан қайта іске қосылды",
  },
  lost_changes: {
    ru: "Последние изменения в документе «{name}» не сохранились",
    en: "The latest changes to “{name}” were lost.",
    tr: "“{name}” belgesindeki son değişiklikler kaybedildi",
    kk: "«{name}» құжатындағы соңғы өзгерістер сақталмады",
  },
  recovery_title: {
    ru: "Резервная копия недоступна",
    en: "The recovery copy is unavailable",
    tr: "Kurtarma kopyası kullanılamıyor",
    kk: "Сақтық көшірме қолжетімсіз",
  },
  recovery_unavailable: {
    ru: "Не удалось прочитать копию с несохранёнными изменениями. Файл открыт таким, каким его сохранили",
    en: "The copy with unsaved changes couldn’t be read. The file was opened as it was last saved.",
    tr: "Kaydedilmemiş değişiklikleri içeren kopya okunamadı. Dosya kaydedildiği hâliyle açıldı",
    kk: "Сақталмаған өзгерістері бар көшірмені оқу мүмкін болмады. Файл сақталған күйінде ашылды",
  },
});

/**
 * The failures after which the recovery copy is all that is left of a file. An empty file is reported as an unsupported
 * format.
 */
const LOSSES: Readonly<Partial<Record<FileErrorCode, "corrupted" | "missing">>> = {
  FILE_CORRUPTED: "corrupted",
  UNSUPPORTED_FORMAT: "corrupted",
  FILE_NOT_FOUND: "missing",
};

/**
 * Offers the recovery copy of a file that failed to open with `code`. Returns `undefined` if the file may open another
 * time.
 */
export function recoveryDialog(code: FileErrorCode, filename: string, createdAt: number): DialogEntry | undefined {
  // `FILE_NOT_FOUND` gives "missing", while both `FILE_CORRUPTED` and `UNSUPPORTED_FORMAT` give
  // "corrupted" and so the same texts. A code that isn't in the table ends here without an offer.
  const loss = LOSSES[code];
  if (!loss) return;
  const copiedAt = formatDateTime(createdAt);
  // The two buttons are told apart by role: `PLAIN` stands for opening the copy, and `CANCEL` for
  // leaving it alone.
  return {
    severity: "ERROR",
    title: t(`${loss}_file_title`),
    description: t(`${loss}_file_recovery`, { name: splitExtension(filename).stem, copiedAt }),
    buttons: [
      { role: "PLAIN", text: t("open_recovery_copy") },
      { role: "CANCEL", text: t("close_dialog") },
    ],
  };
}

/** Warns that a file opens without its recovery copy. */
export function recoveryUnavailableDialog(): DialogEntry {
  // Nothing is left to choose here, because the file itself has opened as last saved. That is why
  // this is a warning without buttons, unlike the error above.
  return {
    severity: "WARNING",
    title: t("recovery_title"),
    description: t("recovery_unavailable"),
    leavesFocus: true,
  };
}

/** Warns that a renderer was lost before a recovery copy of its changes was made. */
export function lostChangesDialog(filename: string): DialogEntry {
  // For “Отчёт.docx” the message names “Отчёт”.
  const { stem: name } = splitExtension(filename);
  return {
    severity: "WARNING",
    title: t("lost_changes_title"),
    description: t("lost_changes", { name }),
    leavesFocus: true,
  };
}
