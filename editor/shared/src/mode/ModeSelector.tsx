import { AppModeSelector } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";
import { actionTable } from "../actions/ActionTable.ts";
import { modes, setMode, shownMode } from "./modeFeature.ts";

/** The mode in the header. */
export const ModeSelector = observer(() => (
  <AppModeSelector
    items={modes.map((mode) => ({ ...mode, key: mode.appMode }))}
    appMode={shownMode()}
    isDisabled={!actionTable.isEnabled(setMode)}
    onChange={(mode) => actionTable.run(setMode, "Header", mode)}
  />
));
