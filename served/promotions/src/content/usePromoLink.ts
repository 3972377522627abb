import { parseWebUrl } from "@zorvy/services-menu";
import { useContext } from "react";
import type { PromoAction } from "../records/Promo.ts";
import { EnvironmentContext } from "./contexts.ts";

export interface PromoLink {
  readonly link: string;
  /** Whether the link leads to the service that sells plans. */
  readonly isMarvaneLink: boolean;
}

/** Returns the link of an action, or `undefined` if it isn't a valid web address. */
export function usePromoLink(action: PromoAction | undefined): PromoLink | undefined {
  const { urls, uid, project, promoId } = useContext(EnvironmentContext);
  if (action?.link) {
    const link = parseWebUrl(action.link);
    return link ? { link: addQuery(link, { erid: action.erid }), isMarvaneLink: false } : undefined;
  }
  if (!action?.isMarvaneLink) return undefined;
  const page = parseWebUrl(`${urls.marvane}/${action.marvanePath || "premium-plans"}`);
  if (!page) return undefined;
  const query = {
    open_tariff_by_price_id: action.actionButtonPriceId,
    from: `${project}_${promoId}`,
    uid,
    erid: action.erid,
  };
  return { link: addQuery(page, query), isMarvaneLink: true };
}

/** Adds parameters to the existing ones. */
function addQuery(address: string, query: Readonly<Record<string, string | undefined>>): string {
  const url = new URL(address);
  for (const [name, value] of Object.entries(query)) if (value) url.searchParams.append(name, value);
  return url.href;
}
