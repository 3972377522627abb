import type { PromoFormat } from "../records/Promo.ts";

const STEP_FORMATS = new Set<PromoFormat>(["multistepPopup", "multistepSidebarCarousel", "multistepFullscreen"]);

type Modifiers = readonly string[];

/**
 * Reports what happened to a promotion as a path of strings. In promotions with several steps, the path includes the
 * number of the step, starting with 1.
 */
export class MetricsLogger {
  readonly #seenSteps = new Set<number>();

  constructor(
    private readonly metricFunction: (...path: string[]) => void,
    private readonly format: PromoFormat,
    private readonly promoName: string,
    private readonly options: { readonly hasSubscription?: boolean | undefined } = {},
  ) {}

  /** Promotions with several steps report each step instead. */
  logPromoShow(): void {
    if (!STEP_FORMATS.has(this.format)) this.#send("Show");
  }

  /** Reports a step once, even if the user returns to it. */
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

  /** Reports that the promotion was closed in another way. */
  logPromoCloseEvent(modifiers?: Modifiers, step?: number): void {
    this.#send(...this.#at(step, modifiers), "Close");
  }

  /** Reports a click outside of the buttons. */
  logPromoClickEvent(modifiers?: Modifiers, step?: number): void {
    this.#send(...this.#at(step, modifiers), "Click");
  }

  /** Adds the step, unless `modifiers` already include one. */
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
