import { action, observable, service } from "@zorvy/signals";
import type { PromoFormat, SelectedPromo } from "../records/Promo.ts";

/** What takes the focus, so that it has to wait until the user pauses, and until another one is closed. */
const DIALOGS = new Set<PromoFormat>(["popup", "fullscreen", "multistepPopup", "multistepFullscreen"]);

export const isDialog = ({ format }: SelectedPromo) => DIALOGS.has(format);

/** The promotions that the user sees or is about to see, in the order in which their turn came. */
class PromosOnScreen {
  @observable.ref accessor #promos: readonly SelectedPromo[] = [];

  get isEmpty(): boolean {
    return !this.#promos.length;
  }

  /** Whether a promotion shares the screen with the others. Of several dialogs only the first does. */
  hasRoomFor(promo: SelectedPromo): boolean {
    return !isDialog(promo) || this.#promos.find(isDialog) === promo;
  }

  /** Returns the function that takes it away again. */
  @action add(promo: SelectedPromo): () => void {
    this.#promos = [...this.#promos, promo];
    return action(() => {
      this.#promos = this.#promos.filter((other) => other !== promo);
    });
  }
}

export const promosOnScreen = service(PromosOnScreen);
