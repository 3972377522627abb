/*
 * Moves documents between the editor and the clipboard, page storage or files. On the way out, the
 * captured parts become a snapshot and then, except for page storage, JSON text. On the way in, a
 * snapshot is turned back into parts, packed and passed to the application as a package. Most
 * operations run as named tasks on one `TaskStatus`, which the drop zone displays.
 */
import { desktopActions, documentHost, exportService } from "@zorvy/editor-shared";
import { readSnapshot, type Snapshot, SnapshotStorage } from "@zorvy/editor-shared/snapshots";
import { pickFiles, unwrap, VError } from "@zorvy/utils";
import { captureParts, packParts } from "../../files/packageParts.ts";
import { definePlugin, type Plugin } from "../../host/Plugin.ts";
import { devtoolsSettingsStore } from "../../settings/DevtoolsSettingsStore.ts";
import { TaskStatus } from "../../tasks/TaskStatus.ts";
import { LocalFileDropZone } from "./LocalFileDropZone.tsx";
import { partsToSnapshot, snapshotToParts } from "./snapshotParts.ts";

interface SnapshotSettings {
  snapshotStorageKey: string;
  oldSnapshotLocalStorageKey?: string;
  /** The extension of the files that the editor saves. */
  ooxmlExtension: string;
  defaultJsonFilename: string;
}

/** Saves documents as JSON. A snapshot is opened as a new document, so that no file is overwritten. */
export function localSnapshotsPlugin(settings: SnapshotSettings): Plugin {
  return definePlugin({
    id: "core.localSnapshots",
    meta: {
      title: "Local Snapshots",
      description: "Документ в виде JSON: в буфере обмена, в хранилище страницы и в файлах.",
      order: 140,
    },
    init({ addSettings }) {
      // Created once per start and not while rendering, so the status and the storage outlast each
      // render.
      const snapshots = new LocalSnapshots(settings);
      addSettings(() => <LocalFileDropZone snapshots={snapshots} />);
    },
  });
}

/**
 * The operations behind the buttons. Those that go through `#run` report to `status`; creating an
 * empty document and choosing files don't.
 */
export class LocalSnapshots {
  readonly status = new TaskStatus();
  readonly #settings: SnapshotSettings;
  readonly #storage: SnapshotStorage;

  constructor(settings: SnapshotSettings) {
    this.#settings = settings;
    this.#storage = new SnapshotStorage(settings.snapshotStorageKey, settings.oldSnapshotLocalStorageKey);
  }

  copyToClipboard(): Promise<void> {
    return this.#run("copy", async () => navigator.clipboard.writeText(await takeText()));
  }

  pasteFromClipboard(): Promise<void> {
    return this.#run("paste", async () => open(readSnapshot(await navigator.clipboard.readText())));
  }

  loadEmptyTemplate(): void {
    // Creates a document of the same kind as the current one.
    desktopActions.createFile(documentHost.kind);
  }

  saveToLocal(): Promise<void> {
    return this.#run("save", async () => this.#storage.setItem(await take()));
  }

  openFromLocal(): Promise<void> {
    return this.#run("open", async () => {
      const stored = await this.#storage.getItem();
      // Thrown inside the task, so that an empty storage counts as a failure and nothing is
      // opened.
      if (!stored) throw new VError("No snapshot has been saved");
      await open(stored);
    });
  }

  downloadToFile(): Promise<void> {
    return this.#run("download", async () => {
      // The document is captured before the export begins, so if capturing fails, no export is
      // started.
      const file = new Blob([await takeText()], { type: "application/json" });
      await exportService.execute(this.#settings.defaultJsonFilename, async () => file);
    });
  }

  async pickFile(): Promise<void> {
    const files = await pickFiles({ accept: [".json", `.${this.#settings.ooxmlExtension}`], multiple: true });
    // Choosing files isn't part of the task. If none is chosen, no task starts and the status
    // stays as it was.
    if (files.length) await this.uploadFromFile(files);
  }

  /** Opens snapshots and files in the editor's own format. */
  uploadFromFile(files: Iterable<File>): Promise<void> {
    return this.#run("upload", async () => {
      // Files are opened one after another, in the given order. If one fails, those after it
      // aren't opened.
      for (const file of files) {
        // The extension decides, in upper or lower case: "a.JSON" is read as a snapshot. A file
        // with any other name is passed on as a package, without a check of its type here.
        if (/\.json$/i.test(file.name)) await open(readSnapshot(await file.text()));
        else await openPackage(new Uint8Array(await file.arrayBuffer()));
      }
    });
  }

  deleteModel(): Promise<void> {
    // Removes the snapshot from storage; the open document isn't changed.
    return this.#run("clear", () => this.#storage.removeItem());
  }

  #run(name: string, action: () => Promise<void>): Promise<void> {
    // The prefix gives each task its full name, such as "localSnapshots.copy".
    return this.status.run(`localSnapshots.${name}`, action);
  }
}

const take = async () => partsToSnapshot(await captureParts());
const takeText = async () => JSON.stringify(await take());
/**
 * The reverse of `take`. Snapshots are packed first, so they're opened in the same way as uploaded
 * packages.
 */
const open = async (snapshot: Snapshot) => openPackage(await packParts(snapshotToParts(snapshot)));

async function openPackage(file: Uint8Array): Promise<void> {
  // The callback puts the application's reason into the message of the error.
  unwrap(
    await devtoolsSettingsStore.api.OpenPackage.ask(file),
    (reason) => new VError(`The application doesn't open it: ${reason}`),
  );
}
