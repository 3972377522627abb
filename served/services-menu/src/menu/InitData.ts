import { isPlainObject } from "@zorvy/utils";
import { parsePictureUrl } from "../addresses/parseWebUrl.ts";

/** The server's data about a user and their organisation, not validated. */
export type InitData = Readonly<Record<string, unknown>>;

const TEXTS = ["logo_url", "user_name"];
const FLAGS = [
  "is_b2b_admin",
  "is_b2b_user",
  "is_on_prem",
  "is_corp",
  "hide_tuning",
  "show_plankly",
  "show_fan",
  "manage_tariff",
];

/**
 * Returns whether all properties have the right types, and reports the first that doesn't. A value that isn't an object
 * is valid.
 */
export function validateInitData(data: unknown, report?: (fault: string) => void): boolean {
  const values: InitData = Object(data);
  const isWrong = (type: string) => (key: string) => values[key] !== undefined && typeof values[key] !== type;
  const text = TEXTS.find(isWrong("string"));
  const wrong = text ?? FLAGS.find(isWrong("boolean"));
  if (wrong) report?.(`[validateInitData] '${wrong}' in the initData is not a ${text ? "string" : "boolean"}`);
  return !wrong;
}

/** The validated data that the menu needs. */
export type MenuUser = ReturnType<typeof readInitData>;

/** The web page's own data about its user. */
export interface PageUser {
  readonly isB2b?: boolean | undefined;
  /** Whether the user has signed in as staff of the operator, in one of two ways. */
  readonly isLumokoTeamSSO?: boolean | undefined;
  readonly is669Sid?: boolean | undefined;
  /** Whether the user prefers the services for staff. */
  readonly preferCorp?: boolean | undefined;
}

/** Reads the user's own data. Missing and malformed values are taken from `assumed`, and then from the web page. */
export function readInitData(own: InitData = {}, assumed: InitData = {}, page: PageUser = {}) {
  const read = (key: string) => own[key] ?? assumed[key];
  const text = (key: string) => [own[key], assumed[key]].find((value) => typeof value === "string");
  const features = [own.features, assumed.features].find(hasMembers) ?? {};
  const isStaff = page.isLumokoTeamSSO === true || (page.is669Sid === true && page.preferCorp === true);
  const isCorp = [own.is_corp, assumed.is_corp].find((value) => typeof value === "boolean") ?? isStaff;
  const isB2bUser = (read("is_b2b_user") ?? page.isB2b) === true;
  const offers = [own, assumed].find((data) => data.show_monetization !== undefined || data.is_smb !== undefined);
  return {
    name: text("user_name"),
    logo: parsePictureUrl(text("logo_url")),
    isOnPrem: read("is_on_prem") === true,
    isCloud: read("is_cloud") === true,
    isCorp,
    isB2bUser,
    isB2bAdmin: read("is_b2b_admin") === true,
    isQdm: Boolean(read("is_qdm")),
    isSmb: Boolean(read("is_smb")),
    hidesTuning: read("hide_tuning") === true,
    hasWhiteboard: read("show_plankly") !== false,
    hasMailings: read("show_fan") === true,
    hasBusinessAssistant: Boolean(read("elvani_business_enabled") && read("elvani_business_allowed")),
    seesContacts: Boolean(features.global_bar_contacts_visability && read("union_feature")),
    managesPlan: Boolean(features.global_bar_manage_tariff) && read("manage_tariff") === true,
    /**
     * Whether better plans are offered. Without a value from the server, they are offered to users who choose their own
     * plan.
     */
    seesPlans: offers ? Boolean(offers.show_monetization || offers.is_smb) : !isB2bUser && !isCorp,
    animatesPlans: Boolean(read("animate_monetization")),
    /** The features that are enabled for the user, by key. */
    features,
  };
}

function hasMembers(value: unknown): value is Record<string, unknown> {
  return isPlainObject(value) && Object.keys(value).length > 0;
}
