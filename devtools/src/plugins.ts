/** What tools of other pages are made of. Loaded with the first of them, not with the page. */
export { definePlugin, type Plugin } from "./host/Plugin.ts";
export { ActionRow } from "./tasks/ActionRow.tsx";
export { locations } from "./tools/locations/locations.tsx";
export { areOnboardingsOff } from "./tools/onboardings/OnboardingSwitch.tsx";
export { onboardingsTab } from "./tools/onboardings/onboardingsTab.tsx";
export { recoveryPlugin } from "./tools/recovery/recoveryPlugin.tsx";
export { permissionsMode } from "./tools/session/permissionsMode.tsx";
export { ALL_RIGHTS, type SessionRights } from "./tools/session/SessionRights.ts";
