import type { ComponentType } from "react";
import { tabPlugin } from "../../windows/mainWindow.tsx";
import { OnboardingSwitch } from "./OnboardingSwitch.tsx";

interface OnboardingsOptions {
  /** For pages that explain what is new. */
  Lists?: ComponentType | undefined;
  /** Makes the page around forget what it has explained. */
  reset?: (() => void) | undefined;
}

export const onboardingsTab = ({ Lists, reset }: OnboardingsOptions = {}) =>
  tabPlugin({
    id: "core.onboardingsTab",
    tab: "core.onboardings",
    title: "Onboardings",
    description: "Вкладка состояния онбордингов.",
    order: 80,
    render: () => (
      <>
        <OnboardingSwitch onReset={reset} />
        {Lists ? <Lists /> : <p>No service onboardings configured</p>}
      </>
    ),
  });
