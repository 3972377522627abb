import type { PromoFormat } from "../records/Promo.ts";

const STEP_FORMATS = new Set<PromoFormat>(["multistepPopup", "multistepSidebarCarousel", "multistepFullscreen"]);

/** Tells the page what happened to one promotion, each time as a path of short texts. Steps count from 1. */
export class MetricsLogger {
  readonly #seenSteps = new Set<number>();

  constructor(
    private readonly metricFunction: (...path: string[]) => void,
    private readonly format: PromoFormat,
    private readonly promoName: string,
    private readonly options: { readonly hasSubscription?: boolean | undefined } = {},
  ) {}

  /** A promotion of several steps tells of each of them instead. */
  logPromoShow(): void {
    if (!STEP_FORMATS.has(this.format)) this.#send("Show");
  }

  /** Each step is told of once, however often the user returns to it. */
  logStepShow(step: number): void {
    if (this.#seenSteps.has(step)) return;
    this.#seenSteps.add(step);
    this.#send(...this.#at(step), "Show");
  }

  logPromoActionButtonClick(buttonName = "Action button", step = 1): void {
    this.#send(...this.#at(step), buttonName, "Click");
  }

  logPromoCloseButtonClick(step = 1): void {
    this.#send(...this.#at(step), "Close button", "Click");
  }

  logPromoOtherCloseEvent(step = 1): void {
    this.#send(...this.#at(step), "Outside click or ESC keypress");
  }

  #at(step: number): string[] {
    return STEP_FORMATS.has(this.format) ? [`step ${step}`] : [];
  }

  #send(...members: string[]): void {
    const { hasSubscription } = this.options;
    const mark = hasSubscription === undefined ? [] : [hasSubscription ? "Paid" : "Free"];
    this.metricFunction("Flyerbox", this.format, this.promoName, ...members, ...mark);
  }
}
