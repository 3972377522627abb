import { Button } from "@zorvy/design-system";
import { exportService } from "@zorvy/editor-shared";
import { observable } from "@zorvy/signals";
import { definePlugin, type Plugin, type PluginMeta } from "../../host/Plugin.ts";
import { ActionRow } from "../../tasks/ActionRow.tsx";

/** The maximum number of records. The oldest are removed first. */
const LIMIT = 1000;

interface RecorderSettings extends PluginMeta {
  id: string;
  /** Calls `record` with each record, which must be plain data. Subscriptions made here end with the plugin. */
  subscribe(record: (entry: object) => void): void;
  exposeAs: string;
  fileName: string;
  /** Members that aren't written to the file. */
  omitKeys?: readonly string[];
}

/** Returns a plugin that records events and saves them as a file. */
export function eventRecorderPlugin({
  id,
  subscribe,
  exposeAs,
  fileName,
  omitKeys = [],
  ...meta
}: RecorderSettings): Plugin {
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
