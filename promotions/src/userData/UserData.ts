import type { SelectedPromo } from "../records/Promo.ts";

/** Remembers what a user has seen of promotions. Nobody has to wait for it, and it never fails. */
export interface UserData {
  /** The promotion was shown, or closed if that is what it counts. */
  saveShow(promo: SelectedPromo): Promise<void>;
  /** One of its buttons did what it is for. */
  saveAction(promo: SelectedPromo): Promise<void>;
}
