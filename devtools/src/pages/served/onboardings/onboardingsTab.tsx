/*
 * Puts the onboarding lists in a tab, building them when the tab's `render` is called.
 */
import { tabPlugin } from "../../../windows/mainWindow.tsx";
import { OnboardingLists } from "./OnboardingLists.tsx";

export const onboardingsTab = tabPlugin({
  id: "core.onboardingsTab",
  tab: "core.onboardings",
  title: "Onboardings",
  description: "Вкладка состояния онбордингов.",
  order: 80,
  render: () => <OnboardingLists />,
});
