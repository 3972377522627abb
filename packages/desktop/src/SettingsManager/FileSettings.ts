/*
 * Keeps two kinds of stored data: one registry of known files by absolute path, and a settings
 * document for each document id. The registry is a single `StoredValue` that stays in memory, so
 * `getKnownFile` can answer without waiting. Changes to it go through `#updateFiles`, whose
 * callbacks return a new object for a change and the same object for none. Content that doesn't
 * fit the schemas is replaced by defaults while it is parsed.
 */
import { resolve } from "node:path";
import { DocumentKind } from "@zorvy/constants";
import { type ClientSettings, pickClientSettings } from "@zorvy/desktop-ipc";
import type { FileResult } from "@zorvy/files";
import { logger } from "@zorvy/signals";
import { err, isEqual, isPlainObject, ok } from "@zorvy/utils";
import * as v from "valibot";
import type { SettingsDocument } from "./SettingsDocument.ts";
import { StoredValue } from "./StoredValue.ts";

const knownFile = v.object({
  id: v.string(),
  /** In milliseconds since 1970. */
  lastOpen: v.number(),
  /** Missing in entries of earlier versions. */
  kind: v.optional(v.enum(DocumentKind)),
});
/** A file that was opened here: the id and kind of its document, and the time. */
export type KnownFile = v.InferOutput<typeof knownFile>;

/** Known files by absolute path. */
export type KnownFiles = Readonly<Record<string, KnownFile>>;

interface Registry {
  version: 1;
  files: KnownFiles;
}

interface ResourceDocument {
  version: 1;
  lastOpened: number;
  clientSettings: ClientSettings;
}

/**
 * The entries stay `unknown` here, as one invalid entry would otherwise make the whole registry
 * fail. `readRegistry` checks them one by one.
 */
const registry = v.object({ version: v.literal(1), files: v.record(v.string(), v.unknown()) });
const resourceDocument = v.object({
  version: v.literal(1),
  lastOpened: v.number(),
  clientSettings: v.custom<object>(isPlainObject),
});

/** The files that the application knows, and the settings of each document. */
export class FileSettings {
  readonly #registry: StoredValue<Registry>;
  readonly #documentOf: (...path: string[]) => SettingsDocument;

  /** `documentOf` is the settings manager's function that creates documents. */
  constructor(documentOf: (...path: string[]) => SettingsDocument) {
    this.#documentOf = documentOf;
    this.#registry = new StoredValue(documentOf("resources", "knownFiles.json"), readRegistry);
  }

  /**
   * Has to succeed, or a change to the registry has to, before `getKnownFile` can find anything.
   */
  async loadKnownFiles(): Promise<FileResult<KnownFiles>> {
    const loaded = await this.#registry.load();
    if (loaded.ok) return ok(loaded.payload.files);
    logger.warn("Failed to read known files registry", "desktop", { error: loaded.error });
    return loaded;
  }

  /** Returns what is known of a file, or `undefined` before the first load. */
  getKnownFile(path: string): KnownFile | undefined {
    // Paths are made absolute here as in the methods that change the registry, so that a relative
    // path finds the same entry.
    return this.#registry.current?.files[resolve(path)];
  }

  async rememberFile(path: string, file: KnownFile): Promise<FileResult> {
    const key = resolve(path);
    let isNew = false;
    const written = await this.#updateFiles("Failed to write known files registry", (files) => {
      // Compares by content, so remembering an equal entry changes nothing and isn't logged.
      // `isNew` is also true for a known path with, for example, a later `lastOpen`.
      isNew = !isEqual(files[key], file);
      return isNew ? { ...files, [key]: file } : files;
    });
    if (written.ok && isNew) logger.info("Remembered file id", "desktop", { additional: { path: key, id: file.id } });
    return written;
  }

  forgetFile(path: string): Promise<FileResult> {
    return this.#updateFiles("Failed to forget known file", (files) => {
      const { [resolve(path)]: forgotten, ...others } = files;
      // Without an entry, `files` itself is returned instead of the equal copy in `others`, as
      // `#updateFiles` detects changes by identity.
      return forgotten ? others : files;
    });
  }

  renameKnownFile(from: string, to: string): Promise<FileResult> {
    return this.#updateFiles("Failed to rename known file", (files) => {
      const { [resolve(from)]: renamed, ...others } = files;
      // The entry moves with its id, kind and time, and replaces one that the new path already
      // had. With `/d/a` renamed to `/d/b`, the entry of `/d/a` ends up under `/d/b`. An unknown
      // file isn't added.
      return renamed ? { ...others, [resolve(to)]: renamed } : files;
    });
  }

  /** Returns the settings of a document, or the defaults if there are none or they can't be read. */
  async getResourceSettings(id: string): Promise<ClientSettings> {
    // The callback uses `resource` itself, so it must not run before the constructor has returned.
    // It adds only log entries to `readResourceDocument`, which supplies the defaults.
    const resource = this.#resource(id, (value) => {
      const additional = { id, path: resource.document.path };
      if (value === undefined) {
        logger.info("No resource settings exists on the disk, using defaults", "desktop", { additional });
      } else if (!v.is(resourceDocument, value)) {
        logger.warn("Resource settings schema mismatch, using defaults", "desktop", { additional });
      }
      return readResourceDocument(value);
    });
    const stored = await resource.load();
    if (stored.ok) return stored.payload.clientSettings;
    logger.warn("Failed to read resource settings, using defaults", "desktop", { error: stored.error });
    return defaultClientSettings();
  }

  /** Replaces the given settings and keeps the others. Returns all settings. */
  async writeResourceSettings(id: string, changes: ClientSettings): Promise<FileResult<ClientSettings>> {
    const resource = this.#resource(id);
    // Later spreads win: a setting in `changes` replaces the stored one, and one that isn't
    // mentioned keeps its value.
    const written = await resource.update((stored) => ({
      ...stored,
      clientSettings: { ...stored.clientSettings, ...changes },
    }));
    if (!written.ok) {
      logger.error("Failed to write resource settings", "desktop", { error: written.error });
      return written;
    }
    logger.info("Resource settings saved", "desktop", { additional: { id, path: resource.document.path } });
    return ok(written.payload.clientSettings);
  }

  /** Stores when a document was opened, but only if it has settings, so that no file is created for the others. */
  async markResourceOpened(id: string): Promise<FileResult> {
    const written = await this.#resource(id).update((resource) => {
      const hasSettings = !isEqual(resource.clientSettings, defaultClientSettings());
      // Settings equal to the defaults count as none. Returning the same object marks the resource
      // as unchanged.
      return hasSettings ? { ...resource, lastOpened: Date.now() } : resource;
    });
    if (written.ok) return ok();
    logger.error("Failed to stamp resource as opened", "desktop", { error: written.error });
    return written;
  }

  /**
   * Creates a new `StoredValue` on each call, so unlike the registry, a resource isn't kept in
   * memory by this class.
   */
  #resource(id: string, parse = readResourceDocument): StoredValue<ResourceDocument> {
    return new StoredValue(this.#documentOf("resources", id, "settings.json"), parse);
  }

  async #updateFiles(failure: string, change: (files: KnownFiles) => KnownFiles): Promise<FileResult> {
    const written = await this.#registry.update((registry) => {
      const files = change(registry.files);
      // Identity decides: if `change` returned the object it was given, the registry is passed on
      // as it is, without a new wrapper.
      return files === registry.files ? registry : { version: 1, files };
    });
    if (written.ok) return ok();
    // Without a current value the registry was never loaded, so the failure lies in reading it and
    // not in the requested change.
    const isReadable = this.#registry.current !== undefined;
    logger.error(isReadable ? failure : "Skipping known-file write: registry unreadable", "desktop", {
      error: written.error,
    });
    return err(written.error);
  }
}

export function defaultClientSettings(): ClientSettings {
  // The value is the string "false", not a boolean.
  return { hideReadOnlyModal: "false" };
}

/**
 * Never fails: content of another shape or version gives an empty registry, and invalid entries
 * are dropped while the others stay. Of two entries where one lacks `lastOpen`, only the complete
 * one remains.
 */
function readRegistry(stored: unknown): Registry {
  const parsed = v.safeParse(registry, stored);
  const entries = parsed.success ? Object.entries(parsed.output.files) : [];
  const files = entries.flatMap(([path, file]) => (v.is(knownFile, file) ? [[path, file]] : []));
  return { version: 1, files: Object.fromEntries(files) };
}

function readResourceDocument(stored: unknown): ResourceDocument {
  const parsed = v.safeParse(resourceDocument, stored);
  if (!parsed.success) return { version: 1, lastOpened: Date.now(), clientSettings: defaultClientSettings() };
  const { clientSettings, ...resource } = parsed.output;
  // The defaults come first, so a stored setting overrides them and a missing one is filled in.
  // Stored client settings of `{}` give `hideReadOnlyModal: "false"`.
  return { ...resource, clientSettings: { ...defaultClientSettings(), ...pickClientSettings(clientSettings) } };
}
