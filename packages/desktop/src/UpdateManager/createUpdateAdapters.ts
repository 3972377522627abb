/*
 * Builds the adapters through which the update manager reaches the disk, the network, the
 * coordinator and the system. Metadata and downloads share one artifact store and one network
 * configuration, while the stored update state goes through a queue of its own.
 */
import { join } from "node:path";
import {
  ArtifactDownloads,
  ArtifactStore,
  CoordinatorOperation,
  type CoordinatorOperationOptions,
  type JsonStorage,
  MacosUpdaterProvider,
  MetadataRepository,
  UpdateSettingsStore,
} from "@zorvy/updater";
import { NetworkSystem } from "../network/NetworkSystem.ts";
import { SerialOperationQueue } from "../SerialOperationQueue.ts";
import { SettingsDocument } from "../SettingsManager/SettingsDocument.ts";
import type { UpdateAdapters } from "./UpdateAdapters.ts";

export function createUpdateAdapters(options: CoordinatorOperationOptions): UpdateAdapters {
  const { userDataPath, resourcesPath, updater, target } = options;
  const cache = new ArtifactStore({ userDataPath });
  const network = { fetch: NetworkSystem.fetch, allowedUpdateOrigins: updater.allowedUpdateOrigins };
  return {
    state: new UpdateSettingsStore(updater.identity, documentsIn(userDataPath)),
    metadata: new MetadataRepository(cache, network),
    artifacts: new ArtifactDownloads(cache, network),
    processes: new CoordinatorOperation(options),
    // On Linux, the coordinator itself asks for the password.
    authorization: new MacosUpdaterProvider({ resourcesPath }),
    target,
  };
}

/** Returns a storage whose documents share one queue, separate from that of the user's settings. */
function documentsIn(userDataPath: string): JsonStorage {
  // Created outside `document`, as a queue for each document would not order them among
  // themselves. Another call of this function makes another queue, so two sets of adapters don't
  // wait for each other.
  const transactions = new SerialOperationQueue();
  // The names are path segments: `document("a", "b.json")` refers to `a/b.json` in the user data
  // folder.
  return { document: (...names) => new SettingsDocument(join(userDataPath, ...names), transactions, () => true) };
}
