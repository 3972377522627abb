import type { PromoAction, PromoFormat, SelectedPromo } from "../records/Promo.ts";
import { askService } from "../services/askService.ts";
import type { PromoEnvironment } from "./contexts.ts";

const PERSONAL_DATA_PATH = "/v1/marketing-Tandem/personal-data";

/** The button that sends the form, in the formats that may have one. */
const SENDING_BUTTONS = {
  popup: "rightButton",
  cornerPopup: "leftButton",
  sideSheet: "firstButton",
  fullscreen: "leftButton",
} as const satisfies { [Format in PromoFormat]?: string };
export type FormFormat = keyof typeof SENDING_BUTTONS;

type Receivers = Partial<Pick<PromoEnvironment, "urls" | "uid" | "serviceActions">>;

/** Returns what delivers a filled-in form, or nothing where nobody takes it. */
export function leadReceiver(
  action: PromoAction | undefined,
  { urls, uid, serviceActions = {} }: Receivers,
): ((lead: object) => Promise<unknown>) | undefined {
  const service = action?.serviceAction;
  if (service?.name === "sendPersonalData") {
    if (!urls?.gateway || !uid) return undefined;
    const address = urls.gateway + PERSONAL_DATA_PATH;
    return (lead) => askService(address, { method: "POST", body: { uid, ...lead } });
  }
  if (!service || !Object.hasOwn(serviceActions, service.name)) return undefined;
  return async (lead) => serviceActions[service.name]!({ ...Object(service.args), ...lead });
}

export const formActionOf = (promo: SelectedPromo["promo"], format: FormFormat) => promo[SENDING_BUTTONS[format]];

/** Returns whether a promotion asks its user to fill in what nobody would get. */
export function asksInVain({ promo, format }: SelectedPromo, receivers: Receivers): boolean {
  if (!promo.formUsersData?.fields?.length || !(format in SENDING_BUTTONS)) return false;
  return !leadReceiver(formActionOf(promo, format as FormFormat), receivers);
}
