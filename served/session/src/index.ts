/** The exports for other packages that extend the web pages of a server. */

export { redirectToPagora } from "./copies/redirectToPagora.ts";
export { servedHost } from "./host/ServedHost.ts";
export { hostFrame } from "./hostFrame/HostFrame.ts";
export { editingSession } from "./session/EditingSession.ts";
export { sessionAppStore } from "./session/SessionAppStore.ts";
export { appSettings, type PromotionSettings, type ServicesSettings } from "./settings/AppSettings.ts";
export { staticSettingsStore } from "./settings/StaticSettingsStore.ts";
