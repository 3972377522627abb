import type { Promo, PromoAction, PromoFormat, SelectedPromo } from "../records/Promo.ts";
import { requestService } from "../services/requestService.ts";
import type { Platform, PromoEnvironment } from "./contexts.ts";

const PERSONAL_DATA_PATH = "/v1/marketing-Tandem/personal-data";

/** The formats that can contain a form, with their platform and the button that sends it. */
const FORMS = {
  popup: { platform: "desktop", button: "rightButton" },
  cornerPopup: { platform: "desktop", button: "leftButton" },
  sideSheet: { platform: "desktop", button: "firstButton" },
  fullscreen: { platform: "touch", button: "leftButton" },
} as const satisfies { [Format in PromoFormat]?: { platform: Platform; button: keyof Promo } };
export type FormFormat = keyof typeof FORMS;

type Receivers = Partial<Pick<PromoEnvironment, "urls" | "uid" | "serviceActions">>;

/** Returns a function that sends a completed form, or `undefined` if no service receives it. */
export function findLeadReceiver(
  action: PromoAction | undefined,
  { urls, uid, serviceActions = {} }: Receivers,
): ((lead: object) => Promise<unknown>) | undefined {
  const service = action?.serviceAction;
  if (service?.name === "sendPersonalData") {
    if (!urls?.gateway || !uid) return undefined;
    const address = urls.gateway + PERSONAL_DATA_PATH;
    return (lead) => requestService(address, { method: "POST", body: { uid, ...lead } });
  }
  if (!service || !Object.hasOwn(serviceActions, service.name)) return undefined;
  return async (lead) => serviceActions[service.name]!({ ...Object(service.args), ...lead });
}

export const findFormAction = (promo: Promo, format: FormFormat) => promo[FORMS[format].button];

/** Returns whether a promotion has a form that no service receives. */
export function formHasNoReceiver(
  { promo, format }: SelectedPromo,
  { platform, ...receivers }: Receivers & { readonly platform: Platform },
): boolean {
  const form = FORMS[format as FormFormat];
  if (!promo.formUsersData?.fields?.length || form?.platform !== platform) return false;
  return !findLeadReceiver(promo[form.button], receivers);
}
