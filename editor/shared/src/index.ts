export { accountFeature } from "./account/accountFeature.ts";
export { type Action, type ActionPlace, textOf } from "./actions/Action.ts";
export { actionTable } from "./actions/ActionTable.ts";
export type { UiSource } from "./actions/classifyUiSource.ts";
export { type Choice, choice, type Entries, type Entry, type Submenu } from "./actions/Entry.ts";
export { FeatureBadges, featureBadges } from "./actions/FeatureBadges.ts";
export { isMacOS, shortcutOf } from "./actions/shortcutOf.ts";
export {
  AppLoadingState,
  type AppMode,
  AppStore,
  appStore,
  DeadlockReason,
  type LifecyclePhase,
} from "./app/AppStore.ts";
export { AssetManager, hashOf, pageAssets, toTypedBlob } from "./assets/AssetManager.ts";
export { captureAssets, GREY_PICTURE } from "./assets/captureAssets.ts";
export { DesktopActions, desktopActions } from "./desktop/DesktopActions.ts";
export {
  type CapturedDocument,
  type CaptureOptions,
  DesktopService,
  desktopService,
} from "./desktop/DesktopService.ts";
export { exportService } from "./desktop/ExportService.ts";
export { FileConversionChannel } from "./desktop/FileConversionChannel.ts";
export type { TrackedDocument } from "./desktop/SaveTracker.ts";
export type { Feature } from "./Feature.ts";
export { featureFlags } from "./featureFlags/DesktopFeatureFlagsStore.ts";
export { FeatureFlagsStore } from "./featureFlags/FeatureFlagsStore.ts";
export { documentTitleStore } from "./file/DocumentTitleStore.ts";
export { fileFeature } from "./file/fileFeature.ts";
export { saveStateFeature } from "./file/saveStateFeature.ts";
export { saveStateText } from "./file/saveStateText.ts";
export { offeredFonts } from "./fonts/offeredFonts.ts";
export { contextMenuStore } from "./frame/ContextMenuStore.ts";
export { documentFocus } from "./frame/DocumentFocus.ts";
export { EditorPage } from "./frame/EditorPage.tsx";
export { FrameStore, frameStore } from "./frame/FrameStore.ts";
export { HeldInput } from "./frame/HeldInput.ts";
export { Region, regionNavigation } from "./frame/RegionNavigation.ts";
export { leftPaneStore, type SidebarData, sidebarStore } from "./frame/SidebarStore.ts";
export { Slot } from "./frame/Slot.tsx";
export { helpFeature } from "./help/helpFeature.ts";
export { DocumentHost, documentHost, type SaveState } from "./host/DocumentHost.ts";
export { LocalSession, localSession } from "./LocalSession.ts";
export { lazyComponent, whenComponentsAreShown } from "./lazyComponent.ts";
export { appModeService } from "./mode/AppModeService.ts";
export { modeFeature } from "./mode/modeFeature.ts";
export { actBeforeInput, openDialog, openForTyping } from "./openDialog.ts";
export { isPrintPreparationRenderer } from "./printing/desktopPrintHooks.ts";
export { printExecutor } from "./printing/PrintExecutor.ts";
export { papers } from "./printing/papers.ts";
export { type Printable, printFeature } from "./printing/printFeature.ts";
export { tellOfPreparing } from "./printing/tellOfPreparing.ts";
export { runInLongSlices, runInSlices } from "./runInSlices.ts";
export { searchBarStore } from "./search/SearchBarStore.ts";
export { searchFeature } from "./search/searchFeature.ts";
export { sessionMessages, showSaveChangesWarning } from "./sessionNotices.ts";
export { apdex } from "./statistics/Apdex.ts";
export { openEventService } from "./statistics/OpenEventService.ts";
export { type TestApi, testApiFeature } from "./testApi/testApiFeature.ts";
export { userSettingsStore } from "./UserSettingsStore.ts";
export { type CommandHistory, HISTORY_LIMIT } from "./undo/CommandHistory.ts";
export { undoFeature } from "./undo/undoFeature.ts";
export { updatesFeature } from "./updates/updatesFeature.ts";
export { type ZoomableView, zoomFeature } from "./zoom/zoomFeature.ts";
