/*
 * Offers the grid of feature flags as a tab, by way of a plugin.
 */
import { tabPlugin } from "../../windows/mainWindowPlugin.tsx";
import { FlagGrid } from "./FlagGrid.tsx";

export const flagsTab = tabPlugin({
  id: "core.featuresTab",
  tab: "core.features",
  title: "Features",
  description: "Вкладка фиче-флагов приложения.",
  order: 10,
  render: () => <FlagGrid />,
});
