import { type Feature, frameStore } from "@zorvy/editor-shared";
import { appSettings, type ServicesSettings } from "@zorvy/session-editor";
import { service } from "@zorvy/signals";
import { bannerFeature } from "./banner/bannerFeature.ts";
import { Feedback } from "./feedback/Feedback.tsx";
import { menuFeature } from "./menu/menuFeature.ts";
import { onboardingsFeature } from "./onboardings/onboardingsFeature.ts";

/** What each setting adds to the page. */
const pieces: readonly (readonly [keyof ServicesSettings, () => Feature])[] = [
  ["menu", () => menuFeature],
  ["desktopAppUrl", () => bannerFeature],
  ["onboardings", onboardingsFeature],
  ["feedback", () => ({ slots: { overPage: [{ order: 20, component: Feedback }] } })],
];

/** What a viewed document has, too: there, drafts are all that is explained. */
const IN_VIEWER = new Set<keyof ServicesSettings>(["desktopAppUrl", "onboardings"]);

/** Adds to a served page what its server offers beside the document. The editor hasn't started yet. */
export function useServices(): void {
  const { services = {}, profile } = appSettings();
  const isOffered = (name: keyof ServicesSettings) =>
    services[name] !== undefined && (profile === "web" || IN_VIEWER.has(name));
  const offered = pieces.filter(([name]) => isOffered(name)).map(([, feature]) => feature());
  // A page whose services are made anew still has them.
  service.configure(frameStore, (store) => store.extras.push(...offered));
}
