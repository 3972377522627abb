import type { SelectedPromo } from "../records/Promo.ts";

/**
 * The promotions that a page shows: one of each format, the earlier ones first. The page's address may name some that come
 * before all others, as "?promo=spring,trial".
 */
export function choosePromos(promos: readonly SelectedPromo[], search: string): SelectedPromo[] {
  const parameters = new URLSearchParams(search);
  const forced = (parameters.get("flyerbox") || parameters.get("promo") || "").split(",");
  const isForced = ({ promo }: SelectedPromo) => forced.includes(promo.name);
  const chosen: SelectedPromo[] = [];
  for (const next of [...promos.filter(isForced), ...promos]) {
    if (!chosen.some(({ promo, format }) => format === next.format || promo.name === next.promo.name))
      chosen.push(next);
  }
  return chosen;
}
