import { type Feature, lazyComponent } from "@zorvy/editor-shared";

/** Opens the menu of the operator's other services from the logo. */
export const menuFeature: Feature = {
  slots: {
    logo: [
      {
        order: 10,
        component: lazyComponent(() => import("./SmartServicesDropdown.tsx"), "SmartServicesDropdown"),
      },
    ],
  },
};
