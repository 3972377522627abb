import { FeatureFlagKey } from "@zorvy/constants";
import { loadEquations } from "@zorvy/core";
import { featureFlags } from "@zorvy/editor-shared";
import { service, when } from "@zorvy/signals";
import { isOn, recordsTimes } from "./isOn.ts";

/** Loads the aids for developers that a flag, or "true" under a key of the local storage, has switched on. */
export async function loadDiagnostics(): Promise<void> {
  if (recordsTimes()) (await import("./RecordingTimeMetrics.ts")).recordTimes();
  if (isOn("zrv-show-hits-canvas")) service.instantiate((await import("./DebugDrawOptions.ts")).debugDrawOptions);
  const samples = { link: isOn("zrv-sample-link"), headers: isOn("zrv-sample-headers") };
  if (samples.link || samples.headers) await (await import("./addSamples.ts")).addSamples(samples);
  // The flag may be switched on while the page runs.
  await when(() => featureFlags.isOn(FeatureFlagKey.FORMULAE));
  await loadEquations();
  if (isOn(FeatureFlagKey.FORMULAE)) await (await import("./addSamples.ts")).addSamples({ equation: true });
}
