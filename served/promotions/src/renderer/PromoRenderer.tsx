/*
 * Decides whether one promotion is visible, and hands it with its contexts to the component of its
 * format. It passes several gates in order: its trigger has fired, the page has a place for it, no
 * earlier dialog is in `promosOnScreen`, and, for dialogs, the user has paused typing. Then
 * `isActive` becomes true, which reports the promotion to the page. All instances share
 * `promosOnScreen`, so a dialog that leaves the list lets the next one appear.
 */
import { useFocusReturn } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";
import { useEffect, useEffectEvent, useMemo, useRef } from "react";
import {
  darkTheme,
  EnvironmentContext,
  ImagesContext,
  lightTheme,
  MetricsContext,
  PluginContext,
  ThemeContext,
  type Themes,
  TranslationsContext,
} from "../content/contexts.ts";
import { findAnchor } from "../content/findAnchor.ts";
import { getPlatformByProject } from "../content/getPlatformByProject.ts";
import { MetricsLogger } from "../content/MetricsLogger.ts";
import type { Promo, PromoFormat, SelectedPromo } from "../records/Promo.ts";
import type { PromoHost } from "./PromoHost.ts";
import { isDialogFormat, promosOnScreen } from "./PromosOnScreen.ts";
import { desktopRegistry, mobileRegistry } from "./registries.ts";
import { useTypingPause } from "./typingPause.ts";
import { usePromoTrigger } from "./usePromoTrigger.ts";

/** The formats that a plugin can replace. */
const PLUGIN_FORMATS = new Set<PromoFormat>([
  "topline",
  "tooltip",
  "popup",
  "fullscreen",
  "banner",
  "multistepFullscreen",
  "custom",
]);

/** Formats at the right edge of the window, where panels are opened. */
const AT_EDGE = new Set<PromoFormat>(["sideSheet", "cornerPopup"]);

/**
 * Created once, so that consumers receive the same fallback object at each render.
 */
const NOWHERE = {};
const NO_PICTURES = { pictures: [], backgrounds: [], backgroundsCss: [], icons: [], animations: [] };

interface PromoRendererProps {
  readonly host: PromoHost;
  readonly selected: SelectedPromo;
  readonly onClose: () => void;
}

/** Shows a promotion when its conditions are met, and reports that to the page. */
export const PromoRenderer = observer(({ host, selected, onClose }: PromoRendererProps) => {
  const { promo, format } = selected;
  const { sendMetric, hasSubscription, userData } = host;
  const metrics = useMemo(
    () => new MetricsLogger(sendMetric ?? (() => {}), format, promo.name, { hasSubscription }),
    [sendMetric, format, promo.name, hasSubscription],
  );
  const [hasCome, waitAgain] = usePromoTrigger(selected, host);
  const plugin = host.plugins?.find(({ id }) => id === promo.name);
  const registry = host.externalRegistry ?? (host.isTouch ? mobileRegistry : desktopRegistry);
  // A plugin belongs to the promotion with the same name. For a format outside `PLUGIN_FORMATS`,
  // such as `sideSheet`, the registry's component stays. If there is none either, nothing is
  // rendered.
  const Format = (PLUGIN_FORMATS.has(format) && plugin?.Component) || registry[format];
  const hasPlace = host.isActive && !(host.isEdgeTaken && AT_EDGE.has(format));
  const isWanted = hasCome && hasPlace && Format !== undefined;
  // `add` returns the function that removes the promotion, which React calls as the cleanup. A
  // dialog isn't in the list during its first render, so `canShow` permits it only after this
  // effect has run.
  useEffect(() => (isWanted ? promosOnScreen.add(selected) : undefined), [isWanted, selected]);
  const hasRoom = isWanted && promosOnScreen.canShow(selected);
  const mayTakeFocus = useTypingPause(hasRoom);
  const isActive = hasRoom && (mayTakeFocus || !isDialogFormat(selected));

  const close = () => {
    // A promotion that waits for its next click or event stays in the page's list, so the page
    // isn't told that it was closed.
    if (waitAgain()) return;
    host.deactivate?.();
    onClose();
  };
  const wasSeen = useRef(false);
  // An effect event reads the latest props without being a dependency, so a new `host` object
  // doesn't report the promotion again.
  const see = useEffectEvent(() => {
    // This comes first so that a tooltip with nothing to point at is neither reported nor counted.
    if (format === "tooltip" && !findAnchor(promo)) return close();
    host.onShow?.();
    // `onShow` is called at each appearance, but the metric and the saved show are limited to the
    // first one.
    if (wasSeen.current) return;
    wasSeen.current = true;
    metrics.logPromoShow();
    if (!promo.saveTimestampOnClose) void userData?.saveShow(selected, host.getNow?.());
  });
  useEffect(() => {
    if (isActive) see();
  }, [isActive]);

  // Must stay below the hooks, whose order may not change. A promotion that is merely hidden
  // remains mounted with `isActive` false.
  if (!Format || !hasCome) return null;

  const environment = {
    urls: host.urls ?? NOWHERE,
    uid: host.uid ?? "",
    project: host.project ?? "",
    promoId: promo.name,
    platform: host.platform ?? (host.isTouch ? "touch" : getPlatformByProject(host.project ?? "")),
    serviceActions: host.serviceActions,
    quendoOuterPayHandler: host.quendoOuterPayHandler,
  };
  const texts = {
    keysetId: promo.keysetId || promo.name,
    lang: host.lang,
    tld: host.tld,
    translations: host.translations,
  };
  return (
    <MetricsContext value={metrics}>
      <ThemeContext value={themesOf(promo, host)}>
        <PluginContext value={plugin}>
          <TranslationsContext value={texts}>
            <EnvironmentContext value={environment}>
              <ImagesContext value={{ imageStore: host.imageStore ?? NO_PICTURES }}>
                <FocusReturn />
                <Format
                  promo={promo}
                  isActive={isActive}
                  onDeactivate={() => {
                    if (promo.saveTimestampOnClose) void userData?.saveShow(selected, host.getNow?.());
                    close();
                  }}
                  onAction={() => void userData?.saveAction(selected, host.getNow?.())}
                />
              </ImagesContext>
            </EnvironmentContext>
          </TranslationsContext>
        </PluginContext>
      </ThemeContext>
    </MetricsContext>
  );
});

/** Returns the theme of the page, unless the promotion specifies another one. */
function themesOf({ themeSource = "default" }: Promo, host: PromoHost): Themes {
  // The page's own `theme` applies only to the source "default". With "dark", `host.theme` is
  // ignored and the dark theme is used, even on a light page.
  const themes = { darkTheme: host.darkTheme ?? darkTheme, lightTheme: host.lightTheme ?? lightTheme };
  const isDark = themeSource === "default" ? Boolean(host.isDark) : themeSource === "dark";
  const theme = (themeSource === "default" && host.theme) || (isDark ? themes.darkTheme : themes.lightTheme);
  return { ...themes, theme, isDark };
}

/** Returns the focus to the previous element when the promotion is closed. */
function FocusReturn() {
  // The hook has a component of its own because `PromoRenderer` is mounted long before the
  // promotion may come.
  useFocusReturn();
  return null;
}
