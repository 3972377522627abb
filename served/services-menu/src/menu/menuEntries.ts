import { getLocale } from "@zorvy/i18n";
import type { ServicesSettings } from "@zorvy/session-editor";
import { parseWebUrl } from "../addresses/parseWebUrl.ts";
import { type LabelKey, translateLabel } from "./globalBarLabels.ts";
import type { MenuUser } from "./InitData.ts";
import { globalBarIcons } from "./icons/globalBarIcons.ts";
import type { SmartService } from "./parseSmartServicesResponse.ts";
import { chooseServiceList, type ServiceId } from "./serviceLists.ts";

/** The id of this application among the services. */
export const CURRENT_SERVICE: ServiceId = "Scrivo";

/** A service in the menu. */
export interface ServiceEntry {
  readonly id: string;
  readonly title: string;
  /** The icon from the server. */
  readonly icon?: string;
  /** `undefined` if there is no address for the service. */
  readonly href: string | undefined;
  readonly target: "_self" | "_blank";
  /** The colours if it is the current service. */
  readonly colors?: { readonly background: string; readonly color: string } | undefined;
}

/** A service that the web page passes to the menu. Services that the menu doesn't know need icons. */
export interface CustomService extends Pick<ServiceEntry, "id" | "title" | "href" | "target"> {
  readonly icon?: string;
  readonly dropdownIcon?: string;
  readonly selectedBg?: string;
  readonly selectedColor?: string;
}

/** The services in order, and the number that is visible at once. */
export interface MenuServices {
  readonly entries: readonly ServiceEntry[];
  readonly maximum: number;
  readonly source: "props" | "initData" | "builtIn";
}

type MenuSettings = NonNullable<ServicesSettings["menu"]>;

/** Services that open in a new tab, so that the document stays open. */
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

/** The keys of titles that differ from the service's id. */
const TITLES: { readonly [Id in ServiceId]?: LabelKey } = {
  administration: "adminka",
  staffWiki: "wiki",
  mailContacts: "serviceMailContacts",
};

/** Returns the services that the web page passes to the menu. */
export function attachServiceIcons(services: readonly CustomService[], maximum: number): MenuServices {
  const entries = services.flatMap((service): ServiceEntry[] => {
    const { id, title, href, target } = service;
    const known = globalBarIcons.get(id);
    if (!known && (service.icon === undefined || service.dropdownIcon === undefined)) return [];
    return [
      {
        id,
        title,
        href: parseWebUrl(href),
        target,
        icon: service.dropdownIcon,
        colors: colorsOf({ ...known, ...service }),
      },
    ];
  });
  return { entries, maximum, source: "props" };
}

/** Returns the services of a user's own list. */
export function mapInitDataServices(services: readonly SmartService[], { features }: MenuUser): MenuServices {
  const entries = services.map(
    (service): ServiceEntry => ({
      id: service.id,
      title: resolveServiceTitle(service.title, getLocale()),
      icon: service.dropdownIcon,
      href: parseWebUrl(service.href),
      target: "_blank",
      colors: colorsOf(service),
    }),
  );
  return { entries, maximum: features.global_bar_unlimited_list ? 20 : 7, source: "initData" };
}

/**
 * Returns the built-in services for this kind of user, as far as they are allowed. Always includes the current service.
 */
export function getBuiltInEntries(
  known: MenuUser,
  settings: MenuSettings,
  allowed?: readonly string[],
  current = CURRENT_SERVICE,
): MenuServices {
  const user = { ...known, seesContacts: known.seesContacts || current === "contacts" };
  const { domain, homeDomains = [] } = settings;
  const region = domain === undefined ? -1 : homeDomains.indexOf(domain);
  const {
    ids,
    changes = {},
    maximum,
  } = chooseServiceList(user, { isFirst: region === 0, isSecond: region === 1 }, current);
  const shown = ids.filter((id) => id !== false && (!allowed || allowed.includes(id))) as ServiceId[];
  if (!shown.includes(current) && current !== "extensions") shown.push(current);
  const entries = shown.map((id): ServiceEntry => {
    const link = serviceAddress(id, user, settings);
    const isSeparate = IN_NEW_WINDOW.has(id) || (id === "assistant" && user.features.global_bar_new_elvani_url);
    return {
      id,
      // The longer title is only needed to distinguish the entry from other contacts.
      title: translateLabel(
        id === "mailContacts" && !user.seesContacts ? "contacts" : (TITLES[id] ?? (id as LabelKey)),
      ),
      href: link && (changes[id]?.(link) ?? link),
      target: isSeparate ? "_blank" : "_self",
      colors: colorsOf(globalBarIcons.get(id)),
    };
  });
  return { entries, maximum: user.features.global_bar_unlimited_list ? 20 : maximum, source: "builtIn" };
}

/** Returns the address of an entry for a user, from the operator's settings. */
export function serviceAddress(
  name: string,
  { isCorp, features }: MenuUser,
  settings: MenuSettings,
): string | undefined {
  const { links = {}, domain, staffDomain } = settings;
  const patterns: Readonly<Record<string, string | undefined>> = {
    staffWiki: links.wiki,
    legacyTracker: links.tracker,
    mailContacts: links.mail?.replace(/\/?$/, "/#contacts"),
    ...links,
    // The new assistant has the same address in all regions.
    ...(features.global_bar_new_elvani_url && links.newAssistant ? { assistant: links.newAssistant } : undefined),
  };
  const region = isCorp ? staffDomain : domain;
  const address = region ? patterns[name]?.replaceAll("{domain}", region) : patterns[name];
  return address?.includes("{domain}") ? undefined : parseWebUrl(address);
}

/** Returns the title in the user's language, or in the first other one that exists. */
function resolveServiceTitle(titles: SmartService["title"], language: string): string {
  return titles[language] || titles.ru || titles.en || Object.values(titles).find(Boolean)!;
}

/** Returns only valid colours, because they are inserted into a style. */
function colorsOf({ selectedBg, selectedColor }: { selectedBg?: unknown; selectedColor?: unknown } = {}) {
  return isHexColor(selectedBg) && isHexColor(selectedColor)
    ? { background: selectedBg, color: selectedColor }
    : undefined;
}

function isHexColor(value: unknown): value is string {
  return typeof value === "string" && /^#(?:[\da-f]{3}|[\da-f]{6})$/i.test(value);
}
