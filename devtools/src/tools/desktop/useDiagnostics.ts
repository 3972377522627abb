import { useEffect, useState } from "react";
import { devtoolsSettingsStore } from "../../settings/DevtoolsSettingsStore.ts";
import { DesktopDiagnostics } from "./DesktopDiagnostics.ts";

/** Follows the main process as long as the component is shown. */
export function useDiagnostics(): DesktopDiagnostics {
  const [diagnostics] = useState(() => new DesktopDiagnostics(devtoolsSettingsStore.api));
  useEffect(() => {
    diagnostics.runInit();
    return () => diagnostics.destroy();
  }, [diagnostics]);
  return diagnostics;
}
