/*
 * Gives the sheet scene a new telemetry object while the plugin is on, exposes that same object in
 * the console, and detaches it on cleanup.
 */
import { SceneTelemetry } from "@zorvy/grid";
import { sheetScene } from "@zorvy/spreadsheet-editor/diagnostics";
import { definePlugin } from "../../host/Plugin.ts";

export const telemetryPlugin = definePlugin({
  id: "core.sceneTelemetry",
  enablePolicy: "off",
  meta: { title: "Telemetry API", description: "Узлы поверх ячеек в консоли: `devtools.telemetry`.", order: 190 },
  init({ expose, un }) {
    sheetScene.telemetry = new SceneTelemetry();
    expose("telemetry", sheetScene.telemetry);
    un(() => (sheetScene.telemetry = undefined));
  },
});
