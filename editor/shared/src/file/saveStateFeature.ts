import type { Feature } from "../Feature.ts";
import { lazyComponent } from "../rendering/lazyComponent.ts";

/** The save state next to the title. */
export const saveStateFeature: Feature = {
  slots: {
    besideTitle: [
      {
        order: 10,
        needsNoDocument: true,
        component: lazyComponent(() => import("./SaveStateView.tsx"), "SaveStateView"),
      },
    ],
  },
};
