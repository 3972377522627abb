export { AppLoadingState, AppStore, appStore, type LifecyclePhase } from "./AppStore/AppStore.ts";
export { DesktopActions, desktopActions } from "./DesktopService/DesktopActions.ts";
export { type CapturedDocument, DesktopService, desktopService } from "./DesktopService/DesktopService.ts";
export { FileConversionChannel } from "./DesktopService/FileConversionChannel.ts";
export { handleFileKeys } from "./DesktopService/handleFileKeys.ts";
export type { TrackedDocument } from "./DesktopService/SaveTracker.ts";
export { LocalSession, localSession } from "./LocalSession.ts";
export { runInSlices } from "./runInSlices.ts";
export { StartingScreen } from "./StartingScreen.tsx";
