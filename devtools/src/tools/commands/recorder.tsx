import { Button } from "@zorvy/design-system";
import { exportService } from "@zorvy/editor-shared";
import { observable } from "@zorvy/signals";
import { definePlugin, type Plugin, type PluginMeta } from "../../host/Plugin.ts";
import { ActionRow } from "../../tasks/ActionRow.tsx";

/** The oldest go first. */
const LIMIT = 1000;

interface RecorderSettings extends PluginMeta {
  id: string;
  /** Starts to hand over records, which must be plain data. What it subscribes ends with the plugin. */
  subscribe(record: (entry: object) => void): void;
  exposeAs: string;
  fileName: string;
  /** The members that a file doesn't need. */
  omitKeys?: readonly string[];
}

/** Makes a plugin that collects what happens in the page, for a file. */
export function recorder({ id, subscribe, exposeAs, fileName, omitKeys = [], ...meta }: RecorderSettings): Plugin {
  return definePlugin({
    id,
    enablePolicy: "off",
    meta,
    init({ expose, addSettings }) {
      const recording = observable.array<object>([], { deep: false });
      subscribe((entry) => {
        if (recording.length === LIMIT) recording.shift();
        recording.push(entry);
      });
      const clear = () => recording.clear();
      const download = () => {
        const text = JSON.stringify(recording, (key, value) => (omitKeys.includes(key) ? undefined : value), 2);
        return exportService.execute(fileName, async () => new Blob([text], { type: "application/json" }));
      };
      expose(exposeAs, { download, clear });
      addSettings(() => (
        <ActionRow>
          <span role="status">Recorded: {recording.length}</span>
          <Button isDisabled={!recording.length} onClick={() => void download()}>
            Download
          </Button>
          <Button isDisabled={!recording.length} onClick={clear}>
            Clear
          </Button>
        </ActionRow>
      ));
    },
  });
}
