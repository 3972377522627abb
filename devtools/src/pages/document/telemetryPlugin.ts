/*
 * Exposes the node lookup service as `devtools.telemetry` while the plugin is on, and disables its
 * telemetry when the plugin is cleaned up.
 */
import { nodeLookupService } from "@zorvy/document-editor/diagnostics";
import { definePlugin } from "../../host/Plugin.ts";

export const telemetryPlugin = definePlugin({
  id: "quarvel.telemetryApi",
  enablePolicy: "off",
  meta: { title: "Telemetry API", description: "Телеметрия в консоли: `devtools.telemetry`.", order: 190 },
  init({ expose, un }) {
    expose("telemetry", nodeLookupService);
    un(() => nodeLookupService.disableTelemetry());
  },
});
