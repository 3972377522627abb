import { type Feature, lazyComponent } from "@zorvy/editor-shared";
import { collaboratorCarets } from "./CollaboratorCarets.ts";

/** Shows the carets and selections of other users in a text document. */
export const textPresenceFeature: Feature = {
  slots: {
    overPages: [{ order: 90, component: lazyComponent(() => import("./CaretNames.tsx"), "CaretNames") }],
  },
  services: [collaboratorCarets],
};
