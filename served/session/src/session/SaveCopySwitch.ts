import { action, observable } from "@zorvy/signals";

/**
 * How far a draft is on its way to the copy that it is saved as. It outlives the page's services, which are made anew
 * for the copy. The user can't type meanwhile, and not after a failed switch either, when only the saved copy counts.
 */
export class SaveCopySwitch {
  @observable.ref accessor phase: "idle" | "saving" | "switching" | "failed" = "idle";

  get isInputBlocked(): boolean {
    return this.phase !== "idle";
  }

  begin(): boolean {
    return this.#move("idle", "saving");
  }

  /** The draft is still the only place of what the user wrote. */
  cancelSaving(): boolean {
    return this.#move("saving", "idle");
  }

  confirmSavedCopy(): boolean {
    return this.#move("saving", "switching");
  }

  complete(): boolean {
    return this.#move("switching", "idle");
  }

  failSwitching(): boolean {
    return this.#move("switching", "failed");
  }

  @action #move(from: typeof this.phase, to: typeof this.phase): boolean {
    if (this.phase !== from) return false;
    this.phase = to;
    return true;
  }
}

/** The `SaveCopySwitch` of this page. */
export const saveCopySwitch = new SaveCopySwitch();
