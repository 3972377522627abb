/*
 * Builds metric paths for a promotion and hands them to a function that the caller supplies.
 * Formats with steps send nothing from the plain show event.
 */
import type { PromoFormat } from "../records/Promo.ts";

const STEP_FORMATS = new Set<PromoFormat>(["multistepPopup", "multistepSidebarCarousel", "multistepFullscreen"]);

/** Tells the page what happened to one promotion, each time as a path of short texts. */
export class MetricsLogger {
  static readonly STEP_ENABLED_FORMATS = STEP_FORMATS;

  constructor(
    private readonly metricFunction: (...path: string[]) => void,
    private readonly format: PromoFormat,
    private readonly promoName: string,
    private readonly options: { readonly hasSubscription?: boolean | undefined } = {},
  ) {}

  logPromoShow(): void {
    if (!STEP_FORMATS.has(this.format)) this.#send("Show");
  }

  #send(...members: string[]): void {
    const { hasSubscription } = this.options;
    // An unknown subscription adds no mark. With `true`, a shown popup gives "Flyerbox", "popup",
    // its name, "Show", "Paid".
    const mark = hasSubscription === undefined ? [] : [hasSubscription ? "Paid" : "Free"];
    this.metricFunction("Flyerbox", this.format, this.promoName, ...members, ...mark);
  }
}
