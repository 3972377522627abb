/*
 * Offers the choice between editing and viewing to the header and the view menu. Both run the
 * `setMode` action, which passes the mode on to `appModeService`, and both mark the effective mode
 * as selected instead of the stored one.
 */
import { createMessages } from "@zorvy/i18n";
import type { Action } from "../actions/Action.ts";
import { actionChoice } from "../actions/Entry.ts";
import { type AppMode, appStore } from "../app/AppStore.ts";
import type { Feature } from "../Feature.ts";
import { appModeService } from "./AppModeService.ts";

const { t } = createMessages({
  edit: { ru: "Редактирование", en: "Editing", tr: "Düzenleme", kk: "Өңдеу" },
  view: { ru: "Просмотр", en: "Viewing", tr: "Görüntüleme", kk: "Қарау" },
});

/**
 * The order here is the order in the menu and the header. `as const` keeps the modes as literal
 * types, so that they fit `AppMode`.
 */
export const appModes = [
  { appMode: "Edit", icon: "edit", label: t("edit") },
  { appMode: "View", icon: "view", label: t("view") },
] as const;

/** Returns the effective mode: a file that can't be written is always viewed. */
export function effectiveMode(): AppMode {
  // The stored mode stays untouched: "Edit" without write access gives "View", and gives "Edit"
  // again if access returns.
  return appModeService.isChangeModeDisabled ? "View" : appStore.appMode;
}

export const setMode: Action<AppMode> = {
  name: "setMode",
  isEnabled: () => !appModeService.isChangeModeDisabled,
  run: (mode) => appModeService.changeMode(mode),
};

/**
 * A function, so that the selection is worked out at each call and not once at loading.
 */
const entries = () =>
  appModes.map(({ appMode, ...look }) =>
    actionChoice(setMode, appMode, { ...look, isSelected: appMode === effectiveMode() }),
  );

/** Switching between editing and viewing. */
export const modeFeature: Feature = { actions: [setMode], menus: { view: [{ order: 90, entries }] } };
