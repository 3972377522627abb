import type { ComponentType } from "react";
import { tabPlugin } from "../../windows/mainWindow.tsx";

/** The component is for pages that explain what is new. */
export const onboardingsTab = (Lists: ComponentType = () => <p>No service onboardings configured</p>) =>
  tabPlugin({
    id: "core.onboardingsTab",
    tab: "core.onboardings",
    title: "Onboardings",
    description: "Вкладка состояния онбордингов.",
    order: 80,
    render: () => <Lists />,
  });
