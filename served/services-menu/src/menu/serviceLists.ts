/*
 * Decides which built-in services the menu offers, in which order, how many are visible at once
 * and how their links are altered. `chooseServiceList` selects one builder by the user's kind of
 * organisation and adds the change for calls. Services that don't apply stay in the list as
 * `false`, which the caller has to drop. Link changes are returned as functions, because the
 * addresses are only known to the caller.
 */
import type { MenuUser } from "./InitData.ts";
import { prefixLinkPath, setLinkQuery } from "./links.ts";

/** The built-in services. A server may add others. */
export type ServiceId =
  | "assistant"
  | "businessAssistant"
  | "mail"
  | "drive"
  | "calendar"
  | "calls"
  | "notes"
  | "whiteboard"
  | "messenger"
  | "forms"
  | "tracker"
  | "wiki"
  | "administration"
  | "Scrivo"
  | "mailings"
  | "automation"
  | "contacts"
  | "staffWiki"
  | "mailContacts"
  | "staffDirectory"
  | "staffBlog"
  | "mailingLists"
  | "staffPortal"
  | "legacyTracker"
  | "staffHelp"
  | "roomBooking"
  | "cloudConsole"
  | "extensions"
  | "support";

/** Changes the link of a service for some users. */
type LinkChange = (link: string) => string;

export interface ServiceList {
  /** In order. `false` for services that don't apply to the user. */
  readonly ids: readonly (ServiceId | false)[];
  /**
   * A service without an entry keeps its configured link.
   */
  readonly changes?: { readonly [Id in ServiceId]?: LinkChange };
  /** The number of services that are visible at once. */
  readonly maximum: number;
}

/** Two regions have additional services. The flags say whether the user is in the first or the second of them. */
export interface RegionFlags {
  /**
   * Both flags are false outside the two regions. The menu derives them from a single index, so
   * they are never both true.
   */
  readonly isFirst: boolean;
  readonly isSecond: boolean;
}

const skipPromo: LinkChange = (link) => setLinkQuery(link, { skipPromo: "1" });
const withoutPromo = { tracker: skipPromo, wiki: skipPromo };

/** Parameters that let a call return to the service in which it was started. */
const callsFrom: { readonly [Id in ServiceId]?: Readonly<Record<string, string>> } = {
  mail: { source: "tab-mail" },
  drive: { from: "disk" },
};

/** Returns the services for a user's kind of organisation. `current` is the service in which the menu is shown. */
export function chooseServiceList(user: MenuUser, home: RegionFlags, current: ServiceId): ServiceList {
  const list = listForOrganisation(user, home, current);
  const calls: LinkChange = (link) => setLinkQuery(link, callsFrom[current] ?? {});
  // The list's own changes come last, so that they can replace the general one for calls. The
  // corporate list does this: its calls link gets `gbenv=corp` and no parameters of the current
  // service. For a consumer in mail, the link gets `source=tab-mail`.
  return { ...list, changes: { calls, ...list.changes } };
}

function listForOrganisation(user: MenuUser, home: RegionFlags, current: ServiceId): ServiceList {
  // The order of these checks matters, because the first match wins: an administrator of an
  // on-premises installation gets the on-premises list, even if `isB2bUser` is also set.
  if (user.isOnPrem) return buildOnPremServices(user, current);
  if (user.isCloud) return buildCloudServices();
  if (user.isCorp) return buildCorporateServices(user);
  return user.isB2bUser || user.isB2bAdmin ? buildBusinessServices(user, home) : buildConsumerServices(user, home);
}

function buildConsumerServices(user: MenuUser, { isFirst, isSecond }: RegionFlags): ServiceList {
  const { features } = user;
  // Controls both the leading assistant and the maximum. The seventh place makes up for the
  // assistant, so the same six services after it are visible as elsewhere.
  const isHome = isFirst || isSecond;
  return {
    ids: [
      isHome && "assistant",
      "mail",
      "drive",
      "Scrivo",
      "calendar",
      "calls",
      user.hasWhiteboard && "whiteboard",
      "notes",
      "forms",
      features.global_bar_show_contacts ? "contacts" : "mailContacts",
      user.hasMailings && "mailings",
    ],
    maximum: isHome ? 7 : 6,
  };
}

function buildBusinessServices(user: MenuUser, { isFirst, isSecond }: RegionFlags): ServiceList {
  const { features } = user;
  const isRaised = Boolean(features.global_bar_raise_wtf);
  const hasBusinessServices = Boolean(features.global_bar_elvani_business);
  // The assistant is listed at most once. Without the business feature, it comes first in both
  // regions, or further down if the list is raised. With the feature, it comes first in the second
  // region only, and the first region can get `businessAssistant` instead.
  const startsWithAssistant = hasBusinessServices ? isSecond : (isFirst || isSecond) && !isRaised;
  const hasBusinessAssistant = hasBusinessServices && isFirst && user.hasBusinessAssistant;
  // The administration has three possible places, whose conditions exclude each other: between
  // tracker and wiki if the list is raised, otherwise after the messenger if an assistant leads
  // the list, or else after the whiteboard.
  const isAdminEarly = startsWithAssistant || hasBusinessAssistant;
  const administration = user.isB2bAdmin && "administration";
  return {
    ids: [
      startsWithAssistant && "assistant",
      hasBusinessAssistant && "businessAssistant",
      "mail",
      "drive",
      "Scrivo",
      "calendar",
      "calls",
      !features.global_bar_hide_messenger && "messenger",
      !isRaised && isAdminEarly && administration,
      ...(isRaised ? (["tracker", administration, "wiki", "forms"] as const) : []),
      isRaised && !hasBusinessServices && (isFirst || isSecond) && "assistant",
      seesContacts(user) && "contacts",
      Boolean(features.global_bar_b2b_automation_service) && "automation",
      user.hasWhiteboard && "whiteboard",
      !isRaised && !isAdminEarly && administration,
      ...(isRaised ? [] : (["tracker", "wiki", "forms"] as const)),
      "notes",
      !features.global_bar_show_contacts && "mailContacts",
      user.hasMailings && "mailings",
    ],
    changes: { ...withoutPromo, forms: (link) => prefixLinkPath(link, "/cloud") },
    maximum: 7,
  };
}

/**
 * The current service needn't be listed, because the caller appends it. In Scrivo, the menu thus
 * ends with a fifth entry.
 */
function buildCloudServices(): ServiceList {
  return { ids: ["tracker", "wiki", "forms", "cloudConsole"], changes: withoutPromo, maximum: 7 };
}

/**
 * A user who isn't an administrator still gets the administration or support while being in it.
 * This keeps the entry in its usual place, whereas the caller would append it at the end.
 */
function buildOnPremServices({ hasWhiteboard, isB2bAdmin }: MenuUser, current: ServiceId): ServiceList {
  return {
    ids: [
      "drive",
      hasWhiteboard && "whiteboard",
      "tracker",
      "wiki",
      "forms",
      (isB2bAdmin || current === "administration") && "administration",
      (isB2bAdmin || current === "support") && "support",
      "contacts",
    ],
    changes: withoutPromo,
    maximum: 7,
  };
}

function buildCorporateServices(user: MenuUser): ServiceList {
  const { features } = user;
  return {
    ids: [
      "mail",
      "calendar",
      "calls",
      !features.global_bar_hide_messenger && "messenger",
      "Scrivo",
      features.global_bar_tracker ? "tracker" : "legacyTracker",
      "drive",
      "staffPortal",
      "assistant",
      "staffDirectory",
      "staffWiki",
      Boolean(features.global_bar_lmteam_plankly) && "whiteboard",
      "forms",
      seesContacts(user) && "contacts",
      "staffHelp",
      "staffBlog",
      "notes",
      !features.global_bar_show_contacts && "mailContacts",
      "mailingLists",
      "roomBooking",
    ],
    changes: { calls: (link) => setLinkQuery(link, { gbenv: "corp" }) },
    maximum: 7,
  };
}

/**
 * In the business and corporate lists, a user with `seesContacts` but without the feature gets
 * both `contacts` and `mailContacts`, so the caller needs distinct titles. With the feature,
 * `mailContacts` is left out.
 */
function seesContacts({ seesContacts, features }: MenuUser): boolean {
  return seesContacts || Boolean(features.global_bar_show_contacts);
}
