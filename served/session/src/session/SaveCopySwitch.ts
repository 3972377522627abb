import { action, observable } from "@zorvy/signals";

/**
 * The progress of switching from a draft to the copy that it is saved as. It outlives the web page's services, which
 * are recreated for the copy. Typing is blocked during the switch, and also after it has failed, because then only the
 * saved copy is valid.
 */
export class SaveCopySwitch {
  @observable.ref accessor phase: "idle" | "saving" | "switching" | "failed" = "idle";

  get isInputBlocked(): boolean {
    return this.phase !== "idle";
  }

  begin(): boolean {
    return this.#move("idle", "saving");
  }

  /** Saving has failed, so the draft stays editable. */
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

export const saveCopySwitch = new SaveCopySwitch();
