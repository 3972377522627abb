import { join } from "node:path";
import { DocumentKind } from "@zorvy/constants";
import { rendererStateBootstrap, windowPorts } from "@zorvy/desktop-ipc";
import { app, createWindow, system, type Window } from "@zorvy/desktop-shell";
import { localeTag } from "@zorvy/i18n";
import { logger } from "@zorvy/signals";
import { desktopConfig, type WindowKind } from "../config/desktopConfig.ts";
import { helpPagesFor } from "../help/helpPages.ts";
import type { OpenStages } from "../openMetrics/OpenStages.ts";
import { featureFlagsSettings } from "../SettingsManager/FeatureFlagsSettings.ts";
import { usageStatistics } from "../usageStatistics/UsageStatistics.ts";
import { offerToCloseHangingWindow } from "./offerToCloseHangingWindow.ts";
import { sanitizeExternalLink } from "./sanitizeExternalLink.ts";
import type { WindowDevtools } from "./WindowDevtools.ts";

/**
 * The size of a window: of its contents if `contentSizing` is set, otherwise including its border. By default, the size
 * of the screen.
 */
export interface WindowFrame {
  width?: number;
  height?: number;
  maximized: boolean;
  /** The position of the upper left corner. By default, the window is centred. */
  position?: { x: number; y: number };
  contentSizing?: boolean;
}

/** If the renderer process ends this often within `LOSS_MEMORY_MS`, it isn't restarted again. */
const LOSS_LIMIT = 4;
const LOSS_MEMORY_MS = 60_000;

/** Creates a window and loads its page. If the renderer process crashes, the page is loaded again. */
export function spawnWindow(
  kind: WindowKind,
  frame: WindowFrame,
  tools: WindowDevtools | undefined,
  stages: OpenStages = {},
): { window: Window; address: string; loaded: Promise<void> } {
  const { identity, windows } = desktopConfig();
  const { page, bridgeScript } = windows[kind]!;
  const { width, height, maximized, position, contentSizing } = frame;
  stages.windowCreateStart = performance.now();
  const window = createWindow({
    width,
    height,
    position,
    contentSizing,
    minWidth: 700,
    minHeight: 400,
    title: identity.productName,
    bridgeScript,
    pageArguments: [rendererStateBootstrap({ ...initialRendererState(kind), devtools: tools?.firstState })],
  });
  stages.windowCreated = performance.now();
  window.on("ready-to-show", () => {
    stages.readyToShow = performance.now();
    if (maximized) window.maximize();
    window.show();
  });
  // The title is set by the product or the document, not by the page.
  window.on("title-change", (event) => event.prevent());
  window.page.onWindowOpen(openInBrowser);

  const address = app.pageAddress(join(app.pageFolder, page));
  windowPorts.configure(window, address);
  featureFlagsSettings.serve(window);
  tools?.serve(window, kind);
  usageStatistics.serve(window, kind);
  const load = () => window.page.load(address, { query: { ui: localeTag() } });
  let losses: number[] = [];
  window.page.on("process-lost", (loss) => {
    const now = performance.now();
    losses = [...losses.filter((time) => now - time < LOSS_MEMORY_MS), now];
    logger.error("The process of a page has ended", "desktop", { additional: { ...loss } });
    if (losses.length >= LOSS_LIMIT) return;
    // After a crash, the browser focuses its own error page, and doesn't return the focus. Whether the lost page had
    // the focus is unknown, so the new one gets it unless another window has it.
    const mayFocus = (app.focusedWindow() ?? window) === window;
    load().then(
      () => mayFocus && window.focus(),
      () => {},
    );
  });
  void offerToCloseHangingWindow(window, kind);
  stages.navigationStart = performance.now();
  return { window, address, loaded: load() };
}

/** Returns the initial state of a renderer. */
export function initialRendererState(kind: WindowKind): object {
  const { deployment, formulaServer } = desktopConfig();
  const authEnvironment = deployment.kind === "saas" ? deployment.auth.environment : null;
  return {
    authEnvironment,
    helpPages: helpPagesFor(kind),
    "feature-flags": featureFlagsSettings.snapshot,
    ...(formulaServer && kind === DocumentKind.XLS && { hasFormulaServer: true }),
  };
}

/** Pages can't open windows of their own. Links open in the user's browser or mail program. */
function openInBrowser(address: string): void {
  const opened = sanitizeExternalLink(address);
  if (opened) system.openExternal(opened).catch((error) => logger.warn("Failed to open a link", "desktop", { error }));
}
