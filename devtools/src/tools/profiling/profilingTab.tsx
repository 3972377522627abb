/*
 * Defines the tab that shows `DesktopFileProfiling`; the component gets its data itself, so
 * nothing is passed in.
 */
import { tabPlugin } from "../../windows/mainWindowPlugin.tsx";
import { DesktopFileProfiling } from "./DesktopFileProfiling.tsx";

export const profilingTab = tabPlugin({
  id: "desktop.profiling",
  tab: "desktop.profiling",
  title: "Profiling",
  description: "Из чего сложилось время открытия файла.",
  order: 55,
  render: () => <DesktopFileProfiling />,
});
