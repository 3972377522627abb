/*
 * Registers the presence services and a list of collaborators in the header, which is loaded
 * lazily and takes up no room while there is nobody else.
 */
import { type Feature, lazyComponent } from "@zorvy/editor-shared";
import { collaborators } from "./Collaborators.ts";
import { selectionSharing } from "./SelectionSharing.ts";

/** Shows the other users and their selections. */
export const presenceFeature: Feature = {
  slots: {
    headerRight: [
      {
        order: 90,
        isShown: () => collaborators.others.length > 0,
        component: lazyComponent(() => import("./CollaboratorList.tsx"), "CollaboratorList"),
      },
    ],
  },
  services: [collaborators, selectionSharing],
};
