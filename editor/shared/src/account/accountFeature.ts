import { desktopSessionStore } from "@zorvy/desktop-ipc";
import { createMessages } from "@zorvy/i18n";
import type { Action } from "../actions/Action.ts";
import { desktopActions } from "../desktop/DesktopActions.ts";
import type { Feature } from "../Feature.ts";

const { t } = createMessages({
  sign_in: { ru: "Войти в аккаунт…", en: "Sign in…", tr: "Oturum aç…", kk: "Аккаунтқа кіру…" },
  reload: {
    ru: "Загрузить аккаунт ещё раз",
    en: "Reload account",
    tr: "Hesabı yeniden yükle",
    kk: "Аккаунтты қайта жүктеу",
  },
});

/** The start window takes over from there. */
const signIn: Action = {
  name: "signIn",
  label: t("sign_in"),
  icon: "user",
  needsNoDocument: true,
  run: () => desktopActions.signIn(),
};

/** Without it the page doesn't know whether there is somebody to sign in. */
const reloadAccount: Action = {
  name: "reloadAccount",
  label: t("reload"),
  icon: "refresh",
  needsNoDocument: true,
  run: () => desktopSessionStore.reload(),
};

/** The way to the user's account, while nobody is signed in. Builds without an account service never offer it. */
export const accountFeature: Feature = {
  actions: [signIn, reloadAccount],
  menus: {
    file: [
      { order: 80, isShown: () => desktopSessionStore.auth?.kind === "anonymous", entries: [signIn] },
      { order: 80, isShown: () => desktopSessionStore.phase === "error", entries: [reloadAccount] },
    ],
  },
};
