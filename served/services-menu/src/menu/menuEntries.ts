import { getLocale } from "@zorvy/i18n";
import type { ServicesSettings } from "@zorvy/session-editor";
import { webAddress } from "../addresses/webAddress.ts";
import type { MenuUser } from "./InitData.ts";
import { t } from "./messages.ts";
import type { SmartService } from "./parseSmartServicesResponse.ts";
import { type ServiceId, serviceListFor } from "./serviceLists.ts";

/** This application among the services. */
export const CURRENT = "Scrivo";

/** One service in the menu. */
export interface ServiceEntry {
  readonly id: string;
  readonly title: string;
  /** What a server gives for its sign. */
  readonly icon?: string;
  /** Nothing when nobody has said where the service is. */
  readonly href: string | undefined;
  readonly target: "_self" | "_blank";
  /** How it is set off where the user is there. */
  readonly colors?: { readonly background: string; readonly color: string };
}

/** The services in their order, and how many of them are shown at once. */
export interface MenuContent {
  readonly entries: readonly ServiceEntry[];
  readonly maximum: number;
}

type MenuSettings = NonNullable<ServicesSettings["menu"]>;

/** These keep the document open. */
const IN_NEW_WINDOW = new Set<ServiceId>([
  "businessAssistant",
  "staffDirectory",
  "staffBlog",
  "mailingLists",
  "staffPortal",
  "legacyTracker",
  "staffHelp",
  "roomBooking",
  "cloudConsole",
  "support",
]);

/** Shows the services of a user's own list. */
export function ownEntries(services: readonly SmartService[], { features }: MenuUser): MenuContent {
  const entries = services.map(
    ({ id, href, title, dropdownIcon, selectedBg, selectedColor }): ServiceEntry => ({
      id,
      title: titleOf(title),
      icon: dropdownIcon,
      href: webAddress(href),
      target: "_blank",
      // They become part of a style, so nothing else may be in them.
      colors:
        isHexColor(selectedBg) && isHexColor(selectedColor)
          ? { background: selectedBg, color: selectedColor }
          : undefined,
    }),
  );
  return { entries, maximum: features.global_bar_unlimited_list ? 20 : 7 };
}

/** Shows what is known to be there for users of this kind. This application always is. */
export function builtInEntries(user: MenuUser, settings: MenuSettings): MenuContent {
  const { domain, homeDomains = [] } = settings;
  const region = domain === undefined ? -1 : homeDomains.indexOf(domain);
  const { ids, changes = {}, maximum } = serviceListFor(user, { isFirst: region === 0, isSecond: region === 1 });
  const shown = ids.filter((id) => id !== false);
  if (!shown.includes(CURRENT)) shown.push(CURRENT);
  const entries = shown.map((id): ServiceEntry => {
    const href = addressOf(id, user, settings);
    const address = href ? new URL(href) : undefined;
    if (address) changes[id]?.(address);
    const isSeparate = IN_NEW_WINDOW.has(id) || (id === "assistant" && user.features.global_bar_new_elvani_url);
    return {
      id,
      // Only beside other contacts is there a need to say whose these are.
      title: t(id === "mailContacts" && !user.seesContacts ? "contacts" : id),
      href: address?.href,
      target: isSeparate ? "_blank" : "_self",
    };
  });
  return { entries, maximum: user.features.global_bar_unlimited_list ? 20 : maximum };
}

/** Where something in the menu is for a user, as the operator says. */
export function addressOf(name: string, { isCorp }: MenuUser, settings: MenuSettings): string | undefined {
  const { links = {}, domain, staffDomain } = settings;
  const patterns: Readonly<Record<string, string | undefined>> = {
    staffWiki: links.wiki,
    legacyTracker: links.tracker,
    mailContacts: links.mail?.replace(/\/?$/, "/#contacts"),
    ...links,
  };
  const region = isCorp ? staffDomain : domain;
  const address = region ? patterns[name]?.replaceAll("{domain}", region) : patterns[name];
  return address?.includes("{domain}") ? undefined : webAddress(address);
}

/** A text in the user's language, or else in one that most users read. */
function titleOf(titles: SmartService["title"]): string {
  return titles[getLocale()] || titles.ru || titles.en || Object.values(titles).find(Boolean)!;
}

function isHexColor(value: unknown): value is string {
  return typeof value === "string" && /^#(?:[\da-f]{3}|[\da-f]{6})$/i.test(value);
}
