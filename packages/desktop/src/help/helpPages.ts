import { DocumentKind } from "@zorvy/constants";
import type { HelpPages } from "@zorvy/desktop-ipc";
import { system } from "@zorvy/desktop-shell";
import { getLocale } from "@zorvy/i18n";
import { VError } from "@zorvy/utils";
import { desktopConfig, type WindowKind } from "../config/desktopConfig.ts";

/** The names of the window kinds on the support site and in the developer tools. */
export const windowNames = {
  landing: "hub",
  [DocumentKind.DOC]: "document",
  [DocumentKind.XLS]: "spreadsheet",
} as const;

/** Returns the support pages for a kind of window, as far as the build has their addresses. */
export function helpPagesFor(kind: WindowKind): HelpPages {
  const { help, troubleshooting } = desktopConfig().addresses ?? {};
  const language = ["ru", "kk"].includes(getLocale()) ? "ru" : "en";
  return { help: help?.[windowNames[kind]], "report-problem": troubleshooting?.replace("{language}", language) };
}

/** Opens a support page in the user's browser. */
export async function openHelpPage(page: keyof HelpPages, kind: WindowKind): Promise<void> {
  const address = helpPagesFor(kind)[page];
  if (!address) throw new VError("This build has no address for {page}", { additional: { page } });
  await system.openExternal(address);
}
