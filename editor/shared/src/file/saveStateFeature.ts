import type { Feature } from "../Feature.ts";
import { lazyComponent } from "../rendering/lazyComponent.ts";

/** Says whether the file has what the user sees. */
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
