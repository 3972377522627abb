export { accountFeature } from "./account/accountFeature.ts";
export { type Action, type ActionPlace, labelText } from "./actions/Action.ts";
export { actionTable, type CountedAction } from "./actions/ActionTable.ts";
export { actionChoice, type Choice, type Entry, type Submenu } from "./actions/Entry.ts";
export { featureBadges } from "./actions/FeatureBadges.ts";
export { pendingEdits } from "./actions/PendingEdits.ts";
export { isMacOS, shortcutOf } from "./actions/shortcutOf.ts";
export {
  AppLoadingState,
  type AppMode,
  AppStore,
  appStore,
  DeadlockReason,
  type LifecyclePhase,
  type UiSource,
} from "./app/AppStore.ts";
export { type EditorSettings, editorSettings } from "./app/EditorSettings.ts";
export { pageLifecycleStore } from "./app/PageLifecycleStore.ts";
export { AssetManager, documentAssets, sha256Of, toPictureBlob } from "./assets/AssetManager.ts";
export { captureAssets, GREY_PICTURE } from "./assets/captureAssets.ts";
export { desktopActions } from "./desktop/DesktopActions.ts";
export {
  type CaptureOptions,
  DesktopService,
  desktopService,
} from "./desktop/DesktopService.ts";
export type { CapturedDocument } from "./desktop/DocumentSave.ts";
export type { TrackedDocument } from "./desktop/SaveTracker.ts";
export type { Feature } from "./Feature.ts";
export { featureFlags } from "./featureFlags/DesktopFeatureFlagsStore.ts";
export { fileFeature } from "./file/fileFeature.ts";
export { saveStateFeature } from "./file/saveStateFeature.ts";
export { saveStateText } from "./file/saveStateText.ts";
export { listAvailableFonts } from "./fonts/listAvailableFonts.ts";
export { contextMenuStore } from "./frame/ContextMenuStore.ts";
export { EditorPage } from "./frame/EditorPage.tsx";
export { FrameStore, frameStore } from "./frame/FrameStore.ts";
export { floatingObjectActions } from "./frame/floatingObjectActions.ts";
export { HeldInput } from "./frame/HeldInput.ts";
export { openDialog, openHoldingInput, openWhenIdle, runBeforeInput } from "./frame/openDialog.ts";
export { Region, regionNavigation } from "./frame/RegionNavigation.ts";
export { createPanelAction, leftPaneStore, type SidebarData, sidebarStore } from "./frame/SidebarStore.ts";
export { Slot } from "./frame/Slot.tsx";
export { helpFeature, openHelp } from "./help/helpFeature.ts";
export { DocumentHost, documentHost, type SaveState } from "./host/DocumentHost.ts";
export { LocalSession, localSession } from "./host/LocalSession.ts";
export { sessionMessages, showSaveChangesWarning } from "./host/sessionNotices.ts";
export { busyUser } from "./input/BusyUser.ts";
export { documentFocus } from "./input/DocumentFocus.ts";
export { appModeService } from "./mode/AppModeService.ts";
export { modeFeature } from "./mode/modeFeature.ts";
export { isPrintPreparationRenderer } from "./printing/desktopPrintHooks.ts";
export { exportService } from "./printing/ExportService.ts";
export { printExecutor } from "./printing/PrintExecutor.ts";
export { papers } from "./printing/papers.ts";
export { type Printable, printFeature } from "./printing/printFeature.ts";
export { showPreparingNotice } from "./printing/showPreparingNotice.ts";
export { shortenText } from "./recovery/shortenText.ts";
export { showUninsertedText } from "./recovery/showUninsertedText.ts";
export { lazyComponent } from "./rendering/lazyComponent.ts";
export { runInLongSlices, runInSlices } from "./runInSlices.ts";
export { searchBarStore } from "./search/SearchBarStore.ts";
export { searchFeature } from "./search/searchFeature.ts";
export { userSettingsStore } from "./settings/UserSettingsStore.ts";
export { type TestApi, testApiFeature } from "./testApi/testApiFeature.ts";
export { documentTitleStore } from "./title/DocumentTitleStore.ts";
export { type CommandHistory, HISTORY_LIMIT } from "./undo/CommandHistory.ts";
export { undoFeature } from "./undo/undoFeature.ts";
export { updatesFeature } from "./updates/updatesFeature.ts";
export { Apdex, apdex } from "./usageStatistics/Apdex.ts";
export { OpenEventService, openEventService } from "./usageStatistics/OpenEventService.ts";
export { useDesktopServices } from "./useDesktopServices.ts";
export { zoomFeature } from "./zoom/zoomFeature.ts";
