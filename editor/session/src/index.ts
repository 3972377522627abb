/** For what builds upon the pages that a server serves. */

export { type AppSettings, appSettings, type PromotionSettings, type ServicesSettings } from "./AppSettings.ts";
export { servedHost } from "./host/ServedHost.ts";
export { hostFrame } from "./hostFrame/HostFrame.ts";
export { editingSession } from "./session/EditingSession.ts";
export { SessionAppStore, sessionAppStore } from "./session/SessionAppStore.ts";
export { staticSettingsStore } from "./session/StaticSettingsStore.ts";
