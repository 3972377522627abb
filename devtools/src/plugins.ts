/** The parts from which the plugins of other packages are built. They are loaded with the first such plugin. */
export { definePlugin, type Plugin } from "./host/Plugin.ts";
export { ActionRow } from "./tasks/ActionRow.tsx";
export { locationsPlugin } from "./tools/locations/locationsPlugin.tsx";
export { areOnboardingsOff } from "./tools/onboardings/OnboardingSwitch.tsx";
export { onboardingsTab } from "./tools/onboardings/onboardingsTab.tsx";
export { recoveryPlugin } from "./tools/recovery/recoveryPlugin.tsx";
export { permissionsPlugin } from "./tools/session/permissionsPlugin.tsx";
export { ALL_RIGHTS, type SessionRights } from "./tools/session/SessionRights.ts";
