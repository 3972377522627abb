import { err, ok, type Result } from "@zorvy/utils";
import * as v from "valibot";
import { UpdateSettingsError } from "./UpdateSettingsError.ts";

type FileOutcome<T> = Result<T, Error & { code: string }>;

/** Reads and writes a file within a transaction. */
export interface JsonAccess {
  read(maxBytes?: number): Promise<FileOutcome<unknown>>;
  write(value: unknown): Promise<FileOutcome<unknown>>;
}

/** The storage of the state's JSON files, provided by the application. */
export interface JsonStorage {
  document(...names: string[]): {
    path: string;
    /** Transactions of all documents run one after another. */
    transaction<T>(work: (access: JsonAccess) => Promise<T>): Promise<T>;
  };
}

const MAX_BYTES = 1024 * 1024;

/** A JSON file whose contents always match a schema. */
export class StateDocument<Schema extends v.GenericSchema> {
  readonly path: string;
  readonly #file: ReturnType<JsonStorage["document"]>;

  constructor(
    storage: JsonStorage,
    fileName: string,
    private readonly name: "installState" | "metadataState",
    private readonly schema: Schema,
  ) {
    this.#file = storage.document("updater", fileName);
    this.path = this.#file.path;
  }

  /** Runs `work` without concurrent changes of the state. */
  transaction<T>(work: (access: StateAccess<v.InferOutput<Schema>>) => Promise<T>): Promise<T> {
    return this.#file.transaction((access) =>
      work({ read: () => this.#read(access), write: (value) => this.#write(access, value) }),
    );
  }

  /** Returns the validated value, or an error with the paths of its invalid members. */
  check(value: unknown): Result<v.InferOutput<Schema>, UpdateSettingsError> {
    const parsed = v.safeParse(this.schema, value);
    if (parsed.success) return ok(parsed.output);
    const paths = parsed.issues.map((issue) => v.getDotPath(issue) ?? "").join(", ");
    return err(new UpdateSettingsError("INVALID_STORED_STATE", { document: this.name, paths }));
  }

  async #read(access: JsonAccess): Promise<Result<v.InferOutput<Schema> | undefined, UpdateSettingsError>> {
    const stored = await access.read(MAX_BYTES);
    if (stored.ok) return this.check(stored.payload);
    const { code } = stored.error;
    if (code === "FILE_NOT_FOUND") return ok(undefined);
    const isDamaged = code === "FILE_CORRUPTED" || code === "FILE_TOO_LARGE";
    return err(this.#failure(isDamaged ? "INVALID_STORED_STATE" : "STORAGE_READ_FAILED", stored.error));
  }

  async #write(access: JsonAccess, value: v.InferOutput<Schema>): Promise<Result<undefined, UpdateSettingsError>> {
    const checked = this.check(value);
    if (!checked.ok) return checked;
    const written = await access.write(value);
    return written.ok ? ok() : err(this.#failure("STORAGE_WRITE_FAILED", written.error));
  }

  #failure(code: UpdateSettingsError["code"], error: Error & { code: string }): UpdateSettingsError {
    return new UpdateSettingsError(code, { document: this.name, fileErrorCode: error.code }, error);
  }
}

export interface StateAccess<T> {
  /** Returns `undefined` if the file doesn't exist. */
  read(): Promise<Result<T | undefined, UpdateSettingsError>>;
  write(value: T): Promise<Result<undefined, UpdateSettingsError>>;
}
