import { rm } from "node:fs/promises";
import { dirname, join } from "node:path";
import { type FileResult, FileSystem } from "@zorvy/files";
import { logger } from "@zorvy/signals";
import { err, ok, type Result, toError, VError } from "@zorvy/utils";
import { KeyedOperationQueue } from "../SerialOperationQueue.ts";
import { readMachineId } from "./readMachineId.ts";
import { type SealingContext, sealValue, unsealValue } from "./sealValue.ts";

/** The documents, with the ids in their headers. */
const DOCUMENTS = { "auth-session-production": 1, "auth-session-testing": 2 } as const;

/** "UNAVAILABLE" may be temporary; "TAMPERED" is permanent. */
export type SecureReadFailure = "NOT_FOUND" | "TAMPERED" | "UNAVAILABLE";

/** Returns the value if it is valid for the document, otherwise `undefined`. */
export type SecureValueParser<Value> = (value: unknown) => Value | undefined;

/** An encrypted value that other machines can't read. */
export interface SecureStorageDocument<Value> {
  read(): Promise<Result<Value, SecureReadFailure>>;
  write(value: Value): Promise<Result<undefined, Error>>;
  clear(): Promise<Result<undefined, Error>>;
}

const CLEARED = "ZSSD:CLEARED:1";
const MAX_BYTES = 256 * 1024;

/**
 * Stores small encrypted values in files of the user's folder. They are bound to the machine, so that a copy of the
 * folder is useless elsewhere. On the same machine, only file permissions protect them from other users.
 */
export class SecureStorage {
  readonly #rootPath: string;
  readonly #pepper: string;
  readonly #readMachineId: () => Promise<string>;
  readonly #operations = new KeyedOperationQueue();
  #fingerprint: Promise<Uint8Array> | undefined;
  #writesStopped = false;

  constructor(rootPath: string, pepper: string, machineId: () => Promise<string> = readMachineId) {
    this.#rootPath = rootPath;
    this.#pepper = pepper;
    this.#readMachineId = machineId;
  }

  document<Value>(key: keyof typeof DOCUMENTS, parse: SecureValueParser<Value>): SecureStorageDocument<Value> {
    const path = join(this.#rootPath, `${key}.bin`);
    const seal = async () => ({ key, id: DOCUMENTS[key], fingerprint: await this.#identify(), pepper: this.#pepper });
    const change = (operation: () => Promise<Result<undefined, Error>>) =>
      this.#operations.run(key, () =>
        this.#writesStopped ? err(new VError("Secure storage is closed for profile reset")) : operation(),
      );
    return {
      read: () => this.#operations.run(key, () => readSealed(path, parse, seal)),
      write: (value) => change(() => writeSealed(path, parse(value), seal)),
      clear: () => change(() => clearFile(path)),
    };
  }

  /** Makes all further changes fail, including queued ones. Resolves when the running write has ended. */
  async stopWrites(): Promise<void> {
    this.#writesStopped = true;
    await Promise.all(Object.keys(DOCUMENTS).map((key) => this.#operations.run(key, () => {})));
  }

  /** After a failure, the machine id is read again next time. */
  #identify(): Promise<Uint8Array> {
    this.#fingerprint ??= this.#readMachineId().then(Buffer.from, (error) => {
      this.#fingerprint = undefined;
      throw error;
    });
    return this.#fingerprint;
  }
}

async function readSealed<Value>(
  path: string,
  parse: SecureValueParser<Value>,
  findSeal: () => Promise<SealingContext>,
): Promise<Result<Value, SecureReadFailure>> {
  const text = await FileSystem.readText(path, { maxBytes: MAX_BYTES });
  if (!text.ok) {
    const { code } = text.error;
    if (code === "FILE_NOT_FOUND") return err("NOT_FOUND");
    if (code === "FILE_TOO_LARGE") return err("TAMPERED");
    logger.warn("Secure storage document could not be read", "desktop", { additional: { code } });
    return err("UNAVAILABLE");
  }
  if (text.payload === CLEARED) return err("NOT_FOUND");
  let seal: SealingContext;
  try {
    seal = await findSeal();
  } catch (error) {
    logger.warn("Secure storage machine identifier is unavailable", "desktop", { error });
    return err("UNAVAILABLE");
  }
  try {
    const value = parse(unsealValue(text.payload, seal));
    return value === undefined ? err("TAMPERED") : ok(value);
  } catch (error) {
    // The message of a parse error could contain secrets.
    const reason = error instanceof VError ? error.message : toError(error).name;
    const additional = { reason };
    logger.warn("Secure storage document failed authentication or validation", "desktop", { additional });
    return err("TAMPERED");
  }
}

async function writeSealed(
  path: string,
  value: unknown,
  findSeal: () => Promise<SealingContext>,
): Promise<Result<undefined, Error>> {
  if (value === undefined) return err(new VError("Secure storage document rejected a value before encryption"));
  try {
    return await writePrivate(path, sealValue(value, await findSeal()));
  } catch (error) {
    return err(toError(error));
  }
}

async function clearFile(path: string): Promise<Result<undefined, Error>> {
  const marked = await writePrivate(path, CLEARED);
  if (marked.ok) return marked;
  try {
    // On a full disk, the marker can't be written, but the file can be removed.
    await rm(path, { force: true });
    return ok();
  } catch (error) {
    return err(toError(error));
  }
}

async function writePrivate(path: string, text: string): Promise<FileResult> {
  const folder = await FileSystem.makeFolder(dirname(path));
  return folder.ok ? FileSystem.writeText(path, text, { mode: 0o600, replacesMode: true }) : folder;
}
