import { useEffect, useState } from "react";
import { devtoolsSettingsStore } from "../../settings/DevtoolsSettingsStore.ts";
import { DesktopDiagnostics } from "./DesktopDiagnostics.ts";

/** Reads the main process's diagnostics while the component is mounted. */
export function useDiagnostics(): DesktopDiagnostics {
  const [diagnostics] = useState(() => new DesktopDiagnostics(devtoolsSettingsStore.api));
  useEffect(() => {
    diagnostics.runInit();
    return () => diagnostics.destroy();
  }, [diagnostics]);
  return diagnostics;
}
