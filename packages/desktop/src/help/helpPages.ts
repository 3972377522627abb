import { DocumentKind } from "@zorvy/constants";
import type { HelpPages } from "@zorvy/desktop-ipc";
import { system } from "@zorvy/desktop-shell";
import { getLocale } from "@zorvy/i18n";
import { VError } from "@zorvy/utils";
import { desktopConfig, type WindowKind } from "../config/desktopConfig.ts";

/** The kinds of windows as the support site and the developer tools call them. */
export const windowNames = {
  landing: "hub",
  [DocumentKind.DOC]: "document",
  [DocumentKind.XLS]: "spreadsheet",
} as const;

/** The pages of the support site that a window leads to, as far as the build knows them. */
export function helpPagesFor(kind: WindowKind): HelpPages {
  const { help, troubleshooting } = desktopConfig().addresses ?? {};
  const language = ["ru", "kk"].includes(getLocale()) ? "ru" : "en";
  return { help: help?.[windowNames[kind]], "report-problem": troubleshooting?.replace("{language}", language) };
}

/** Shows one of them in the user's browser. */
export async function openHelpPage(page: keyof HelpPages, kind: WindowKind): Promise<void> {
  const address = helpPagesFor(kind)[page];
  if (!address) throw new VError("This build has no address for {page}", { additional: { page } });
  await system.openExternal(address);
}
