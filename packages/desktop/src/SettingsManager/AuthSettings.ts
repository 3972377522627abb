/*
 * Keeps the device id and the state of the introduction in one settings document. Reads and
 * changes run as transactions of that document and go through `#load`, which uses the settings in
 * memory, reads the file, or creates it with a new id if there is none. `#write` updates the
 * memory only after the disk, so both agree after a failure.
 */
import { randomUUID } from "node:crypto";
import { FileOperationError, type FileResult } from "@zorvy/files";
import { logger } from "@zorvy/signals";
import { err, ok } from "@zorvy/utils";
import * as v from "valibot";
import { randomIdSchema } from "./MetricsIdentity.ts";
import type { SettingsDocument, SettingsDocumentAccess } from "./SettingsDocument.ts";

/**
 * The object is strict: an unknown field or another version makes the whole file count as
 * corrupted, and it is then left as it is.
 */
const stored = v.strictObject({
  version: v.literal(1),
  /** Identifies the installation to the account service. */
  deviceId: randomIdSchema,
  introDismissed: v.optional(v.boolean(), false),
});
type Settings = v.InferOutput<typeof stored>;

/**
 * The sign-in settings of this installation. A damaged file isn't replaced, as a new id would make this a different
 * device.
 */
export class AuthSettings {
  readonly #document: SettingsDocument;
  /**
   * Set after the first successful load or write, and not read from the disk again afterwards.
   */
  #settings: Settings | undefined;
  /** The last write of `introDismissed`. */
  #dismissing: Promise<FileResult<unknown>> | undefined;

  constructor(document: SettingsDocument) {
    this.#document = document;
  }

  getSettings(): Promise<FileResult<Settings>> {
    return this.#document.transaction((access) => this.#load(access));
  }

  async getOrCreateDeviceId(): Promise<FileResult<string>> {
    const settings = await this.getSettings();
    return settings.ok ? ok(settings.payload.deviceId) : settings;
  }

  /** Whether a user has signed in before, so that the introduction isn't needed. */
  async getIntroDismissed(): Promise<FileResult<boolean>> {
    // Waits for a running change, so that its failure is returned here instead of the older stored
    // value.
    const dismissed = await this.#dismissing;
    if (dismissed && !dismissed.ok) return dismissed;
    const settings = await this.getSettings();
    return settings.ok ? ok(settings.payload.introDismissed) : settings;
  }

  dismissIntro(introDismissed = true): Promise<FileResult<unknown>> {
    const dismissing = this.#document.transaction(async (access) => {
      const settings = await this.#load(access);
      // Returns early both for a failed load and for a value that is already stored, so neither
      // case writes.
      if (!settings.ok || settings.payload.introDismissed === introDismissed) return settings;
      const changed = { ...settings.payload, introDismissed };
      return this.#write(access, changed, "Failed to persist OAuth introduction state");
    });
    this.#dismissing = dismissing;
    return dismissing.finally(() => {
      // A later call may have put its own promise here, which an earlier one must not remove when
      // it ends.
      if (this.#dismissing === dismissing) this.#dismissing = undefined;
    });
  }

  async #load(access: SettingsDocumentAccess): Promise<FileResult<Settings>> {
    if (this.#settings) return ok(this.#settings);
    const read = await access.read();
    // Only a missing file leads to a new id. Any other read error is returned, since the existing
    // id may still be on the disk.
    if (!read.ok && read.error.code === "FILE_NOT_FOUND") {
      const created: Settings = { version: 1, deviceId: randomUUID(), introDismissed: false };
      const written = await this.#write(access, created, "Failed to persist OAuth device settings");
      const additional = { path: this.#document.path };
      if (written.ok) logger.info("Created OAuth device settings", "desktop", { additional });
      // If writing failed, the new id isn't remembered either, so the next call reads the file
      // again and, if it is still missing, tries with another id.
      return written;
    }
    const settings = read.ok ? this.#parse(read.payload) : read;
    if (settings.ok) this.#settings = settings.payload;
    else {
      const failure = read.ok ? "OAuth device settings have an invalid schema" : "Failed to read OAuth device settings";
      logger.warn(failure, "desktop", { error: settings.error });
    }
    return settings;
  }

  #parse(value: unknown): FileResult<Settings> {
    const parsed = v.safeParse(stored, value);
    if (parsed.success) return ok(parsed.output);
    return err(new FileOperationError("FILE_CORRUPTED", { path: this.#document.path, operation: "read" }));
  }

  async #write(access: SettingsDocumentAccess, settings: Settings, failure: string): Promise<FileResult<Settings>> {
    const written = await access.write(settings);
    if (!written.ok) {
      logger.warn(failure, "desktop", { error: written.error });
      return written;
    }
    this.#settings = settings;
    return ok(settings);
  }
}
