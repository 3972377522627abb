import type { PromoFormat } from "../records/Promo.ts";

const STEP_FORMATS = new Set<PromoFormat>(["multistepPopup", "multistepSidebarCarousel", "multistepFullscreen"]);

type Modifiers = readonly string[];

/**
 * Tells the page what happened to one promotion, each time as a path of short texts. Steps count from 1, and stand in
 * the path before what happened, as other modifiers do.
 */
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
    if (STEP_FORMATS.has(this.format) && this.#seenSteps.has(step)) return;
    this.#seenSteps.add(step);
    this.#send(...this.#at(step), "Show");
  }

  logPromoActionButtonClick(buttonName = "Action button", modifiers?: Modifiers, step?: number): void {
    this.#send(...this.#at(step, modifiers), buttonName, "Click");
  }

  logPromoCancelButtonClick(modifiers?: Modifiers, step?: number): void {
    this.#send(...this.#at(step, modifiers), "Cancel button", "Click");
  }

  logPromoSecondarylButtonClick(step?: number): void {
    this.#send(...this.#at(step), "Secondary button", "Click");
  }

  logPromoCloseButtonClick(modifiers?: Modifiers, step?: number): void {
    this.#send(...this.#at(step, modifiers), "Close button", "Click");
  }

  logPromoOtherCloseEvent(modifiers?: Modifiers, step?: number): void {
    this.#send(...this.#at(step, modifiers), "Outside click or ESC keypress");
  }

  /** It was closed in a way that has no name of its own. */
  logPromoCloseEvent(modifiers?: Modifiers, step?: number): void {
    this.#send(...this.#at(step, modifiers), "Close");
  }

  /** Something else than a button was clicked. */
  logPromoClickEvent(modifiers?: Modifiers, step?: number): void {
    this.#send(...this.#at(step, modifiers), "Click");
  }

  /** A step that is among the modifiers already counts. */
  #at(step = 1, modifiers: Modifiers = []): Modifiers {
    const isSaid = !STEP_FORMATS.has(this.format) || modifiers.some((modifier) => modifier.startsWith("step "));
    return isSaid ? modifiers : [`step ${step}`, ...modifiers];
  }

  #send(...members: string[]): void {
    const { hasSubscription } = this.options;
    const mark = hasSubscription === undefined ? [] : [hasSubscription ? "Paid" : "Free"];
    this.metricFunction("Flyerbox", this.format, this.promoName, ...members, ...mark);
  }
}
