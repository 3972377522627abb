import { action, observable, service } from "@zorvy/signals";
import type { PromoFormat, SelectedPromo } from "../records/Promo.ts";

/** Formats that take the focus. They wait until the user stops typing, and only one of them is shown at a time. */
const DIALOGS = new Set<PromoFormat>(["popup", "fullscreen", "multistepPopup", "multistepFullscreen"]);

export const isDialogFormat = ({ format }: SelectedPromo) => DIALOGS.has(format);

/** The promotions that are visible or about to be shown, in order. */
class PromosOnScreen {
  @observable.ref accessor #promos: readonly SelectedPromo[] = [];

  get isEmpty(): boolean {
    return !this.#promos.length;
  }

  /** Whether a promotion can be shown together with the others. Only the first of several dialogs can. */
  canShow(promo: SelectedPromo): boolean {
    return !isDialogFormat(promo) || this.#promos.find(isDialogFormat) === promo;
  }

  /** Returns a function that removes the promotion. */
  @action add(promo: SelectedPromo): () => void {
    this.#promos = [...this.#promos, promo];
    return action(() => {
      this.#promos = this.#promos.filter((other) => other !== promo);
    });
  }
}

export const promosOnScreen = service(PromosOnScreen);
