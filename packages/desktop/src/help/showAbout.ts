/*
 * Describes the running build in a dialog and opens the website if the user chooses that button.
 * The text has two blocks, technical details and contacts, made of lines that may be missing: a
 * value the configuration lacks leaves a falsy entry, which is filtered out before the lines are
 * joined.
 */
import { app, system, type Window } from "@zorvy/desktop-shell";
import { createMessages } from "@zorvy/i18n";
import { desktopConfig } from "../config/desktopConfig.ts";
import { ZorvyDialog } from "../ZorvyDialog.ts";

const { t } = createMessages({
  about_title: {
    ru: "О программе {productName}",
    en: "About {productName}",
    tr: "{productName} hakkında",
    kk: "{productName} туралы",
  },
  version_line: { ru: "Версия: {version}", en: "Version: {version}", tr: "Sürüm: {version}", kk: "Нұсқа: {version}" },
  platform_line: {
    ru: "Платформа: {platform} {arch}",
    en: "Platform: {platform} {arch}",
    tr: "Platform: {platform} {arch}",
    kk: "Платформа: {platform} {arch}",
  },
  commit_line: { ru: "Коммит: {commit}", en: "Commit: {commit}", tr: "Commit: {commit}", kk: "Коммит: {commit}" },
  support_line: { ru: "Поддержка: {email}", en: "Support: {email}", tr: "Destek: {email}", kk: "Қолдау: {email}" },
  website_line: { ru: "Сайт: {url}", en: "Website: {url}", tr: "Web sitesi: {url}", kk: "Сайт: {url}" },
  open_website: { ru: "Открыть сайт", en: "Open website", tr: "Web sitesini aç", kk: "Сайтты ашу" },
  ok: { ru: "OK", en: "OK", tr: "Tamam", kk: "OK" },
});

/**
 * A commit of 40 characters is cut to its first 14; a shorter one is shown whole.
 */
const COMMIT_LENGTH = 14;

/** Shows the version, the system and the contact addresses. */
export async function showAbout(window: Window): Promise<void> {
  // The default lets a build without `addresses` pass; both contacts are then undefined.
  const { identity, version, commit, addresses: { supportEmail, website } = {} } = desktopConfig();
  const build = [
    t("version_line", { version }),
    t("platform_line", { platform: process.platform, arch: process.arch }),
    `Chromium: ${app.versions.browserEngine}`,
    `Node.js: ${app.versions.scriptRuntime}`,
    commit && t("commit_line", { commit: commit.slice(0, COMMIT_LENGTH) }),
  ];
  // Without contacts this block becomes an empty string, and `trim` removes the blank line that
  // would follow the first block.
  const makers = [
    supportEmail && t("support_line", { email: supportEmail }),
    website && t("website_line", { url: website }),
  ];
  const answer = await new ZorvyDialog(window).show({
    severity: "INFO",
    title: t("about_title", { productName: identity.productName }),
    description: [build, makers]
      .map((lines) => lines.filter(Boolean).join("\n"))
      .join("\n\n")
      .trim(),
    buttons: [
      ...(website ? [{ role: "PLAIN", text: t("open_website") } as const] : []),
      { role: "CANCEL", text: t("ok") },
    ],
  });
  // The button exists only if there is a website, but the check is also needed to narrow the type
  // for `openExternal`.
  if (website && answer === "PLAIN") await system.openExternal(website);
}
