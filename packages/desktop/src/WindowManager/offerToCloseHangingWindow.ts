import { dialogs, type Window } from "@zorvy/desktop-shell";
import { createMessages } from "@zorvy/i18n";
import { sleep } from "@zorvy/utils";
import type { WindowKind } from "../config/desktopConfig.ts";

const { t } = createMessages({
  title: {
    ru: "Окно не отвечает",
    en: "The window isn’t responding",
    tr: "Pencere yanıt vermiyor",
    kk: "Терезе жауап бермейді",
  },
  loss: {
    ru: "Можно подождать или закрыть его. Резервная копия останется, но изменения, которых в ней нет, потеряются",
    en: "You can wait or close it. The recovery copy will be kept, but changes that it doesn’t include will be lost.",
    tr: "Bekleyebilir veya pencereyi kapatabilirsiniz. Kurtarma kopyası kalır, ancak içinde olmayan değişiklikler kaybolur",
    kk: "Күтуге немесе оны жабуға болады. Сақтық көшірме қалады, бірақ онда жоқ өзгерістер жоғалады",
  },
  harmless: {
    ru: "Можно подождать или закрыть его",
    en: "You can wait or close it.",
    tr: "Bekleyebilir veya pencereyi kapatabilirsiniz",
    kk: "Күтуге немесе оны жабуға болады",
  },
  wait: { ru: "Подождать", en: "Wait", tr: "Bekle", kk: "Күту" },
  close: { ru: "Закрыть окно", en: "Close window", tr: "Pencereyi kapat", kk: "Терезені жабу" },
});

/** Time without a response after which a renderer is considered hanging. */
const RESPONSE_TIMEOUT_MS = 15_000;
const PAUSE_MS = 5_000;

/**
 * Offers to close a window whenever its renderer hangs. The close button doesn't work then, because the browser waits
 * for the renderer's confirmation without notifying this process. The dialog closes when the renderer responds again.
 */
export async function offerToCloseHangingWindow(window: Window, kind: WindowKind): Promise<void> {
  const closed = new AbortController();
  window.on("closed", () => closed.abort());
  const { signal } = closed;
  for (let timeoutMs = RESPONSE_TIMEOUT_MS; ; ) {
    await sleep(PAUSE_MS, signal).catch(() => {});
    if (signal.aborted) return;
    const sign = new AbortController();
    const stop = () => sign.abort();
    // A renderer that is gone or still starting doesn't count as hanging.
    window.page.mainFrame.evaluate("0").then(stop, stop);
    await sleep(timeoutMs, sign.signal).catch(() => {});
    if (sign.signal.aborted) timeoutMs = RESPONSE_TIMEOUT_MS;
    else if (await mayClose(window, kind, sign.signal)) window.destroy();
    // After "Wait", the next dialog takes twice as long to appear.
    else timeoutMs *= 2;
  }
}

/** Returns whether the user closes the window. */
async function mayClose(window: Window, kind: WindowKind, signal: AbortSignal): Promise<boolean> {
  const [wait, close] = [0, 1];
  const options = {
    type: "warning",
    message: t("title"),
    detail: t(kind === "landing" ? "harmless" : "loss"),
    buttons: [t("wait"), t("close")],
    cancelIndex: wait,
    signal,
    // The renderer may still process the keys that are typed in the meantime.
    leavesFocus: true,
  } as const;
  return (await dialogs.messageBox(options, window)) === close;
}
