import { AppModeSelector } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";
import { actionTable } from "../actions/ActionTable.ts";
import { featureBadges } from "../actions/FeatureBadges.ts";
import { appModes, effectiveMode, setMode } from "./modeFeature.ts";

/** The mode selector in the header. */
export const ModeSelector = observer(() => (
  <AppModeSelector
    items={appModes.map((mode) => ({
      ...mode,
      key: mode.appMode,
      midSlot: mode.appMode === "View" && featureBadges.badgeOf("SELECT_MODE_NEW_TAG"),
    }))}
    appMode={effectiveMode()}
    isDisabled={!actionTable.isEnabled(setMode)}
    onChange={(mode) => actionTable.run(setMode, "Header", mode)}
  />
));
