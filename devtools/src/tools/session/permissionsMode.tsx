/*
 * Connects the mode service and the application store to a settings panel and to an exposed `mode`
 * object. Changes go through `setMode` to the service, while the displayed mode comes from the
 * store. The panel therefore shows the mode that the application is in, not the one last
 * requested.
 */
import { RadioGroup } from "@zorvy/design-system";
import { type AppMode, appModeService, appStore } from "@zorvy/editor-shared";
import { definePlugin } from "../../host/Plugin.ts";
import { Facts } from "../../values/Facts.tsx";

/** Reasons why a document can't be edited. Those that aren't here speak for themselves. */
const REASONS: Readonly<Record<string, string>> = {
  "view-mode": "View mode",
  "revision-preview": "Revision preview",
  deadlock: "Deadlock",
  "document-not-loaded": "Document not loaded",
  offline: "Offline",
  "local-file-write-access": "Local file write access",
};

/**
 * Discards the result, so callers can't wait for the change or learn its outcome here.
 */
const setMode = (mode: AppMode) => void appModeService.changeMode(mode);

/** Shows what keeps the document from being edited, and lets the developer change between editing and viewing. */
export const permissionsMode = definePlugin({
  id: "core.permissionsMode",
  meta: {
    title: "Permissions and Mode",
    description: "Session permissions — доступные действия; Opened as — текущий режим документа.",
    order: 40,
  },
  init({ expose, addSettings }) {
    expose("mode", {
      view: () => setMode("View"),
      edit: () => setMode("Edit"),
      // A getter, so that each read returns the present mode and not the one at the start.
      get current() {
        return appStore.appMode;
      },
    });
    // The whole group is disabled during a change, and "Edit" also when the service forbids it. A
    // dependency without an entry in `REASONS` appears under its own name.
    addSettings(() => (
      <>
        <RadioGroup<AppMode>
          label="Opened as"
          view="segments"
          isDisabled={appModeService.isPending}
          items={[
            { itemKey: "View", label: "View" },
            { itemKey: "Edit", label: "Edit", isDisabled: appModeService.isChangeModeDisabled },
          ]}
          selectedKey={appStore.appMode}
          onChange={setMode}
        />
        <Facts
          facts={{
            Readonly: `${appStore.isReadonly}`,
            "Readonly dependencies":
              appStore.readonlyDependencies.map((name) => REASONS[name] ?? name).join(", ") || "—",
          }}
        />
      </>
    ));
  },
});
