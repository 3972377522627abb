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

/** The sign-in continues in the start window. */
const signIn: Action = {
  name: "signIn",
  label: t("sign_in"),
  icon: "user",
  needsNoDocument: true,
  run: () => desktopActions.signIn(),
};

/** Shown if the account state couldn't be loaded, so that it is unknown whether the user is signed in. */
const reloadAccount: Action = {
  name: "reloadAccount",
  label: t("reload"),
  icon: "refresh",
  needsNoDocument: true,
  run: () => desktopSessionStore.reload(),
};

/**
 * The command that signs the user in, while nobody is signed in. Not available in builds without an account service.
 */
export const accountFeature: Feature = {
  actions: [signIn, reloadAccount],
  menus: {
    file: [
      { order: 80, isShown: () => desktopSessionStore.auth?.kind === "anonymous", entries: [signIn] },
      { order: 80, isShown: () => desktopSessionStore.phase === "error", entries: [reloadAccount] },
    ],
  },
};
