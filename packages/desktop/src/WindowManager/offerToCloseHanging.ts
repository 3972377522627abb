import type { Window } from "@zorvy/desktop-shell";
import { createMessages } from "@zorvy/i18n";
import { type DialogEntry, sleep } from "@zorvy/utils";
import type { WindowKind } from "../config/desktopConfig.ts";
import { ZorvyDialog } from "../ZorvyDialog.ts";

const { t } = createMessages({
  title: {
    ru: "Окно не отвечает",
    en: "The window isn’t responding",
    tr: "Pencere yanıt vermiyor",
    kk: "Терезе жауап бермейді",
  },
  loss: {
    ru: "Можно подождать или закрыть его. Резервная копия останется, но изменения, которых в ней нет, потеряются",
    en: "You can wait or close it. The recovery copy will stay, but changes that it doesn’t have will be lost",
    tr: "Bekleyebilir veya pencereyi kapatabilirsiniz. Kurtarma kopyası kalır, ancak içinde olmayan değişiklikler kaybolur",
    kk: "Күтуге немесе оны жабуға болады. Сақтық көшірме қалады, бірақ онда жоқ өзгерістер жоғалады",
  },
  harmless: {
    ru: "Можно подождать или закрыть его",
    en: "You can wait or close it",
    tr: "Bekleyebilir veya pencereyi kapatabilirsiniz",
    kk: "Күтуге немесе оны жабуға болады",
  },
  wait: { ru: "Подождать", en: "Wait", tr: "Bekle", kk: "Күту" },
  close: { ru: "Закрыть окно", en: "Close the window", tr: "Pencereyi kapat", kk: "Терезені жабу" },
});

/** No page is busy for so long in one piece, unless something is wrong with it. */
const PATIENCE_MS = 15_000;
const PAUSE_MS = 5_000;

/**
 * Offers to close a window whenever its page hangs. Its own button can't do that, since the browser waits for the page to agree,
 * and nobody hears that it was pressed. When the page comes round, the offer goes.
 */
export async function offerToCloseHanging(window: Window, kind: WindowKind): Promise<void> {
  const closed = new AbortController();
  window.on("closed", () => closed.abort());
  const { signal } = closed;
  for (let patience = PATIENCE_MS; ; ) {
    await sleep(PAUSE_MS, signal).catch(() => {});
    if (signal.aborted) return;
    const sign = new AbortController();
    const stop = () => sign.abort();
    // A page that has gone, or has yet to come, doesn't hang.
    window.page.mainFrame.evaluate("0").then(stop, stop);
    await sleep(patience, sign.signal).catch(() => {});
    if (sign.signal.aborted) patience = PATIENCE_MS;
    else if ((await new ZorvyDialog(window).show(question(kind), sign.signal)) === "DESTRUCTIVE") window.destroy();
    // Whoever wants to wait isn't asked again so soon.
    else patience *= 2;
  }
}

function question(kind: WindowKind): DialogEntry {
  return {
    severity: "WARNING",
    title: t("title"),
    description: t(kind === "landing" ? "harmless" : "loss"),
    buttons: [
      { role: "CANCEL", text: t("wait") },
      { role: "DESTRUCTIVE", text: t("close") },
    ],
  };
}
