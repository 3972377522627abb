import { FeatureFlagKey } from "@zorvy/constants";
import { loadEquations } from "@zorvy/core";
import { featureFlags } from "@zorvy/editor-shared";
import { service, when } from "@zorvy/signals";
import { isRecordingTimes, isStorageFlagOn } from "./isStorageFlagOn.ts";

/**
 * Loads the debugging aids that are enabled by a feature flag or by a key of the local storage with the value "true".
 */
export async function loadDiagnostics(): Promise<void> {
  if (isRecordingTimes()) (await import("./RecordingTimeMetrics.ts")).recordTimes();
  if (isStorageFlagOn("zrv-show-hits-canvas"))
    service.instantiate((await import("./DebugDrawOptions.ts")).debugDrawOptions);
  const samples = { link: isStorageFlagOn("zrv-sample-link"), headers: isStorageFlagOn("zrv-sample-headers") };
  if (samples.link || samples.headers) await (await import("./addSamples.ts")).addSamples(samples);
  // The feature flag can also be enabled later.
  await when(() => featureFlags.isOn(FeatureFlagKey.FORMULAE));
  await loadEquations();
  if (isStorageFlagOn(FeatureFlagKey.FORMULAE)) await (await import("./addSamples.ts")).addSamples({ equation: true });
}
