import { app, dialogs } from "@zorvy/desktop-shell";
import { createMessages } from "@zorvy/i18n";
import { sleep, startTimer } from "@zorvy/utils";

const { t } = createMessages({
  installing: {
    ru: "Устанавливается обновление",
    en: "An update is being installed",
    tr: "Güncelleme yükleniyor",
    kk: "Жаңарту орнатылып жатыр",
  },
  installing_description: {
    ru: "{application} откроется сразу после этого. Если система просит пароль, введите его или откажитесь.",
    en: "{application} will open right after that. If the system asks for a password, enter it or cancel.",
    tr: "{application} hemen ardından açılacak. Sistem parola isterse girin veya iptal edin.",
    kk: "{application} бірден содан кейін ашылады. Жүйе құпиясөз сұраса, енгізіңіз немесе бас тартыңыз.",
  },
  ok: { ru: "OK", en: "OK", tr: "Tamam", kk: "OK" },
});

const POLLING_MS = 500;
/** Time before a message is shown. Installations without a password prompt usually take less. */
const NOTICE_DELAY_MS = 2000;
/** How long to wait for the application to start after the installation. */
const START_MS = 10_000;

/**
 * Waits while a coordinator installs an update, and shows a message. The coordinator then starts the application, which
 * can open the files requested from this process. If it doesn't start, this process can take its place.
 */
export async function awaitInstallation(isInstalling: () => Promise<boolean>): Promise<void> {
  const over = new AbortController();
  const stopTimer = startTimer(() => {
    const message = t("installing");
    const detail = t("installing_description", { application: app.title });
    dialogs.messageBox({ type: "info", message, detail, buttons: [t("ok")], signal: over.signal }).catch(() => {});
  }, NOTICE_DELAY_MS);
  // Other waiting starts also hold the lock briefly, so it is only checked after the installation.
  while (await isInstalling()) await sleep(POLLING_MS);
  for (let waited = 0; waited < START_MS && !app.findOtherInstance(); waited += POLLING_MS) await sleep(POLLING_MS);
  stopTimer();
  over.abort();
}
