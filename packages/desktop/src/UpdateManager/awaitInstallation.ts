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

const LOOK_MS = 500;
/** Without a password to be typed, most installations are over sooner. */
const QUIET_MS = 2000;
/** How long the application may take to become one, once the installation has ended. */
const START_MS = 10_000;

/**
 * Waits while a coordinator installs an update, and tells the user so. In the end that starts the application, which
 * can then be told what the user wanted of this process. If it hasn't, this one can take its place.
 */
export async function awaitInstallation(isInstalling: () => Promise<boolean>): Promise<void> {
  const over = new AbortController();
  const stopTimer = startTimer(() => {
    const message = t("installing");
    const detail = t("installing_description", { application: app.title });
    dialogs.messageBox({ type: "info", message, detail, buttons: [t("ok")], signal: over.signal }).catch(() => {});
  }, QUIET_MS);
  // Other starts that wait have the lock for a moment, so that alone tells nothing before the end.
  while (await isInstalling()) await sleep(LOOK_MS);
  for (let waited = 0; waited < START_MS && !app.findOtherInstance(); waited += LOOK_MS) await sleep(LOOK_MS);
  stopTimer();
  over.abort();
}
