import { MAX_KEY_INTERVAL_MS } from "@zorvy/constants";
import type { Window } from "@zorvy/desktop-shell";
import { createMessages, formatDateTime } from "@zorvy/i18n";
import { logger } from "@zorvy/signals";
import { type DialogEntry, sleep, withResolvers } from "@zorvy/utils";
import { autoRecoverManager } from "../AutoRecoverManager/AutoRecoverManager.ts";
import type { RecoveryCopy } from "../AutoRecoverManager/RecoveryCopy.ts";
import { appSession } from "../appSession.ts";
import type { DocumentOpener } from "../WindowManager/DocumentOpener.ts";
import type { WindowManager } from "../WindowManager/WindowManager.ts";
import { ZorvyDialog } from "../ZorvyDialog.ts";

const { t } = createMessages({
  unsaved_title: {
    ru: "Остались несохранённые документы",
    en: "There are unsaved documents",
    tr: "Kaydedilmemiş belgeler var",
    kk: "Сақталмаған құжаттар қалды",
  },
  ended: {
    ru: "В прошлый раз приложение закрылось, не сохранив их. Вот копии последних изменений:",
    en: "The application closed last time without saving them. These are copies of the latest changes:",
    tr: "Uygulama geçen sefer bunları kaydetmeden kapandı. Son değişikliklerin kopyaları:",
    kk: "Өткен жолы қолданба оларды сақтамай жабылды. Соңғы өзгерістердің көшірмелері:",
  },
  lost_windows: {
    ru: "Окна закрылись из-за сбоя. Вот копии последних изменений:",
    en: "The windows closed because of an error. These are copies of the latest changes:",
    tr: "Pencereler bir hata nedeniyle kapandı. Son değişikliklerin kopyaları:",
    kk: "Терезелер ақаудан жабылды. Соңғы өзгерістердің көшірмелері:",
  },
  copy: {
    ru: "«{name}» от {copiedAt}",
    en: "“{name}” from {copiedAt}",
    tr: "“{name}”, {copiedAt}",
    kk: "«{name}», {copiedAt}",
  },
  open: { ru: "Открыть копии", en: "Open copies", tr: "Kopyaları aç", kk: "Көшірмелерді ашу" },
  later: { ru: "Позже", en: "Later", tr: "Daha sonra", kk: "Кейінірек" },
  lost_windows_title: {
    ru: "Окна закрылись из-за сбоя",
    en: "The windows closed because of an error",
    tr: "Pencereler bir hata nedeniyle kapandı",
    kk: "Терезелер ақаудан жабылды",
  },
  nothing_unsaved: {
    ru: "Откройте документы снова: они в списке недавних",
    en: "Open the documents again: they are in the list of recent files.",
    tr: "Belgeleri yeniden açın: son dosyalar listesindeler",
    kk: "Құжаттарды қайта ашыңыз: олар соңғы файлдар тізімінде",
  },
});

/** Longer lists would make the dialog too high. */
const NAMED_COPIES = 8;

/**
 * Why there are recovery copies: an earlier run ended without saving, or the browser has just crashed with all windows.
 */
export type RecoveryReason = "ended" | "lost_windows";

/**
 * Opens the start window below the user's document if there are recovery copies of documents without a file, as only
 * the start window lists them.
 */
export async function showRecoverableDrafts(windows: WindowManager): Promise<void> {
  if (windows.landing || !(await autoRecoverManager.listDrafts()).length) return;
  const editor = windows.editors.at(-1)?.window;
  windows.openLanding();
  const { landing } = windows;
  // A new window always gets the focus, so this returns it.
  if (editor && landing && (await isSeen(landing)) && !editor.isDestroyed()) editor.focus();
}

/** Tells the user which unsaved documents can be restored, and opens their recovery copies if the user chooses that. */
export async function offerRecoveryCopies(
  reason: RecoveryReason,
  windows: WindowManager,
  opener: DocumentOpener,
): Promise<void> {
  const copies = await autoRecoverManager.listNew();
  if (appSession.isQuitting || (!copies.length && reason === "ended")) return;
  // The user may already be typing in a document. The start window would cover it and take the focus.
  const editor = windows.editors.at(-1)?.window;
  if (!editor) windows.openLanding();
  const window = editor ?? windows.landing!;
  // If the user is typing, the first keys arrive in this time, and the dialog then waits for a pause.
  if (editor && (await isSeen(editor))) await sleep(MAX_KEY_INTERVAL_MS);
  const answer = await new ZorvyDialog(window).show({
    ...describe(reason, copies),
    leavesFocus: "ifWriting",
  });
  // If the dialog closed with its window or the application, or was never visible, there is no choice to apply.
  if (!(await isSeen(window)) || appSession.isQuitting) return;
  for (const { key } of copies) {
    await autoRecoverManager.store.noteOffer(key);
    if (answer !== "PLAIN") continue;
    const opened = await opener.restoreCopy(key);
    if (opened.ok) continue;
    logger.error("Cannot open recovery copy", "desktop", { error: opened.error });
    await new ZorvyDialog(windows.landing).show(opened.error.getErrorEntry());
  }
}

/** Whether a window is visible. Waits for one that is still opening. */
function isSeen({ page }: Window): Promise<boolean> {
  const { promise, resolve } = withResolvers<boolean>();
  const stopListening = [page.on("document-ready", () => resolve(true)), page.on("destroyed", () => resolve(false))];
  page.mainFrame.evaluate("0").then(
    () => resolve(true),
    () => page.isDestroyed() && resolve(false),
  );
  return promise.finally(() => stopListening.forEach((stop) => stop()));
}

function describe(reason: RecoveryReason, copies: RecoveryCopy[]): DialogEntry {
  const severity = "WARNING";
  if (!copies.length) return { severity, title: t("lost_windows_title"), description: t("nothing_unsaved") };
  const names = copies
    .slice(0, NAMED_COPIES)
    .map(({ metadata: { displayName: name, createdAt } }) => t("copy", { name, copiedAt: formatDateTime(createdAt) }));
  return {
    severity,
    title: t("unsaved_title"),
    description: [t(reason), "", ...names, ...(copies.length > NAMED_COPIES ? ["…"] : [])].join("\n"),
    buttons: [
      { role: "PLAIN", text: t("open") },
      { role: "CANCEL", text: t("later") },
    ],
  };
}
