import { type Feature, lazyComponent } from "@zorvy/editor-shared";
import { collaboratorCarets } from "./CollaboratorCarets.ts";

/** Where the others are in a text. */
export const textPresenceFeature: Feature = {
  slots: {
    overPages: [{ order: 90, component: lazyComponent(() => import("./CaretNames.tsx"), "CaretNames") }],
  },
  services: [collaboratorCarets],
};
