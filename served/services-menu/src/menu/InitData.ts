import { isPlainObject } from "@zorvy/utils";
import { pictureAddress } from "../addresses/webAddress.ts";

/** What a server knows of a user and their organisation, as it comes. */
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

/** Returns whether a record is as expected, and reports its first fault. What is no record has none. */
export function validateInitData(data: unknown, report?: (fault: string) => void): boolean {
  const values: InitData = Object(data);
  const isWrong = (type: string) => (key: string) => values[key] !== undefined && typeof values[key] !== type;
  const text = TEXTS.find(isWrong("string"));
  const wrong = text ?? FLAGS.find(isWrong("boolean"));
  if (wrong) report?.(`[validateInitData] '${wrong}' in the initData is not a ${text ? "string" : "boolean"}`);
  return !wrong;
}

/** What the menu needs of it. */
export type MenuUser = ReturnType<typeof readInitData>;

/** What the page itself knows of its user. */
export interface PageUser {
  readonly isB2b?: boolean | undefined;
  /** Signed in as the operator's staff do, in one way or another. */
  readonly isLumokoTeamSSO?: boolean | undefined;
  readonly is669Sid?: boolean | undefined;
  /** Wants to see what is for staff. */
  readonly preferCorp?: boolean | undefined;
}

/**
 * Reads a user's own record. What it doesn't say is taken from the assumed one, and then from the page. Faults count as
 * not said.
 */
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
    logo: pictureAddress(text("logo_url")),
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
    /** Better plans are offered to whom the server says so, and else to those who choose for themselves. */
    seesPlans: offers ? Boolean(offers.show_monetization || offers.is_smb) : !isB2bUser && !isCorp,
    animatesPlans: Boolean(read("animate_monetization")),
    /** What is switched on for the user, by its key. */
    features,
  };
}

function hasMembers(value: unknown): value is Record<string, unknown> {
  return isPlainObject(value) && Object.keys(value).length > 0;
}
