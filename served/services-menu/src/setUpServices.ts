import { type Feature, frameStore } from "@zorvy/editor-shared";
import { appSettings, type ServicesSettings } from "@zorvy/session-editor";
import { service } from "@zorvy/signals";
import { bannerFeature } from "./banner/bannerFeature.ts";
import { Feedback } from "./feedback/Feedback.tsx";
import { menuFeature } from "./menu/menuFeature.ts";
import { onboardingsFeature } from "./onboardings/onboardingsFeature.ts";

/** The feature for each setting. */
const pieces: readonly (readonly [keyof ServicesSettings, () => Feature])[] = [
  ["menu", () => menuFeature],
  ["desktopAppUrl", () => bannerFeature],
  ["onboardings", onboardingsFeature],
  ["feedback", () => ({ slots: { overPage: [{ order: 20, component: Feedback }] } })],
];

/** The features that are also available in the viewer. */
const IN_VIEWER = new Set<keyof ServicesSettings>(["desktopAppUrl", "onboardings"]);

/** Adds the further services of the operator to a web page. Call it before the editor starts. */
export function setUpServices(): void {
  const { services = {}, profile } = appSettings();
  const isOffered = (name: keyof ServicesSettings) =>
    services[name] !== undefined && (profile === "web" || IN_VIEWER.has(name));
  const offered = pieces.filter(([name]) => isOffered(name)).map(([, feature]) => feature());
  // Uses `configure`, so that the features are added again if the services are recreated.
  service.configure(frameStore, (store) => store.extras.push(...offered));
}
