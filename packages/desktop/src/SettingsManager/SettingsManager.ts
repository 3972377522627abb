import { isAbsolute, join } from "node:path";
import { Initable, logger } from "@zorvy/signals";
import { VError } from "@zorvy/utils";
import { SerialOperationQueue } from "../SerialOperationQueue.ts";
import { AuthSettings } from "./AuthSettings.ts";
import { FileSettings } from "./FileSettings.ts";
import { MetricsIdentity } from "./MetricsIdentity.ts";
import { OfflineOpenCountStore } from "./OfflineOpenCountStore.ts";
import { SettingsDocument } from "./SettingsDocument.ts";
import { UserSettingsStore } from "./UserSettingsStore.ts";

/** The folder with the application's settings. All changes to its documents run one after another. */
export class SettingsManager extends Initable {
  readonly rootPath: string;
  readonly user: UserSettingsStore;
  readonly files: FileSettings;
  readonly auth: AuthSettings;
  readonly metrics: MetricsIdentity;
  readonly offlineOpens: OfflineOpenCountStore;
  /** Copies of damaged settings files, for example after a mistake by a user who edited one. */
  readonly damagedCopies: string[] = [];
  readonly #transactions = new SerialOperationQueue();
  #writesStopped = false;

  constructor(rootPath: string) {
    super();
    if (!isAbsolute(rootPath)) throw new VError("Settings path must be absolute", { additional: { path: rootPath } });
    this.rootPath = rootPath;
    this.user = new UserSettingsStore(this.document("settings.json"));
    this.files = new FileSettings((...path) => this.document(...path));
    this.auth = new AuthSettings(this.document("auth-settings.json"));
    this.metrics = new MetricsIdentity(this.document("metrics-settings.json"));
    this.offlineOpens = new OfflineOpenCountStore(this.document("offline-open-count.json"));
  }

  override init(): void {
    super.init();
    logger.info("Settings manager initialized", "desktop", { additional: { userFolder: this.rootPath } });
    // Loaded in the background, so that they are in memory when the first window needs them.
    void this.user.get();
    void this.files.loadKnownFiles();
  }

  /** Returns the document at a path below the settings folder. `names` are the parts of the path. */
  document(...names: string[]): SettingsDocument {
    return new SettingsDocument(
      this.#resolve(names),
      this.#transactions,
      () => !this.#writesStopped,
      (copyPath) => this.damagedCopies.push(copyPath),
    );
  }

  /** Resolves when all pending changes are on the disk. */
  flush(): Promise<void> {
    return this.#transactions.flush();
  }

  /** Makes all further writes fail, including queued ones. Resolves when the running write has ended. */
  stopWrites(): Promise<void> {
    this.#writesStopped = true;
    return this.flush();
  }

  #resolve(names: string[]): string {
    if (!names.length || names.some((name) => /^\.{0,2}$|[/\\]/.test(name))) {
      throw new VError("Settings path contains an unsafe segment", { additional: { segments: names } });
    }
    return join(this.rootPath, ...names);
  }
}
