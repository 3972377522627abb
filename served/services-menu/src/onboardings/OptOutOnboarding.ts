import { editorSettings, openEventService } from "@zorvy/editor-shared";
import { hostFrame } from "@zorvy/session-editor";
import { service } from "@zorvy/signals";

/** The onboarding that offers the previous editor. Counts how users respond. */
class OptOutOnboarding {
  #wasShown = false;

  /** Counted once, even if it was hidden by a dialog in between. */
  handleShown(): void {
    if (!this.#wasShown) openEventService.count("Onboarding", "Opt_out", "Show", "App_action");
    this.#wasShown = true;
  }

  handleClosed(wasUnderstood: boolean): void {
    this.count(wasUnderstood ? "Proceed" : "Close");
    void hostFrame().api?.handleOnboardingClose();
    editorSettings.change({ showOptOutOnboarding: false });
  }

  count(name: "Close" | "Proceed" | "Check_info" | "Change_editor"): void {
    openEventService.count("Onboarding", "Opt_out", name, "User_action");
  }
}

export const optOutOnboarding = service(OptOutOnboarding);
