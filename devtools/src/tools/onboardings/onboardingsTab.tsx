/*
 * Builds the plugin for a tab that joins the switch for all onboardings with a view supplied by
 * the caller.
 */
import type { ComponentType } from "react";
import { tabPlugin } from "../../windows/mainWindowPlugin.tsx";
import { OnboardingSwitch } from "./OnboardingSwitch.tsx";

interface OnboardingsOptions {
  /** Shows the state of the page's onboardings. */
  Lists?: ComponentType | undefined;
  /** Resets the onboardings that were shown. */
  reset?: (() => void) | undefined;
}

export const onboardingsTab = ({ Lists, reset }: OnboardingsOptions = {}) =>
  tabPlugin({
    id: "core.onboardingsTab",
    tab: "core.onboardings",
    title: "Onboardings",
    description: "Вкладка состояния онбордингов.",
    order: 80,
    // Without options, the switch still works, but the reset button does nothing and a sentence
    // replaces the lists.
    render: () => (
      <>
        <OnboardingSwitch onReset={reset} />
        {Lists ? <Lists /> : <p>No service onboardings configured</p>}
      </>
    ),
  });
