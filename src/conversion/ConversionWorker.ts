import type {
  ConversionCommands,
  ConversionFailure,
  ConversionMethod,
  ConversionReply,
  Port,
} from "@zorvy/desktop-ipc";
import { FileOperationError, type FileResult } from "@zorvy/files";
import { err, ok, type Result, toError, toResult } from "@zorvy/utils";
import { answerRendererRequests, type RendererListeners } from "./answerRendererRequests.ts";
import { readBeginning } from "./beginning/readBeginning.ts";
import { checkFile } from "./checkFile.ts";
import type { OpenedFile } from "./opening/OpenedFile.ts";
import { openFile } from "./opening/openFile.ts";
import { findPackageFile, type PackageFile } from "./opening/readPackageFile.ts";
import { saveFile } from "./saveFile.ts";

type Commands = {
  [Method in ConversionMethod]: (
    input: ConversionCommands[Method]["input"],
    stop?: AbortSignal,
  ) => Promise<FileResult<ConversionCommands[Method]["payload"]>>;
};

/**
 * Converts files to the data that a window's renderer loads, one at a time, and the documents that the renderer sends
 * to files.
 */
export class ConversionWorker {
  #file: OpenedFile | undefined;
  /** The file whose beginning was read, until the whole file is opened. */
  #begun: PackageFile | undefined;
  /** The bytes of the last save, until the main process fetches them. */
  #bytes: readonly Uint8Array[] | undefined;
  #leavePage = () => {};

  readonly #commands: Commands = {
    beginning: async ({ path, flags }) => {
      this.#begun = await findPackageFile(path);
      return ok(this.#begun && (await readBeginning(this.#begun, flags)));
    },
    open: async (input) => {
      this.detachPage();
      this.#file = undefined;
      const begun = this.#begun;
      this.#begun = undefined;
      const opening = await openFile(input, begun);
      if (!opening.ok) return opening;
      this.#file = opening.payload.file;
      this.#bytes = input.data ? undefined : opening.payload.bytes;
      return ok(opening.payload.conversion);
    },
    save: async (input, stop) => {
      const saved = await saveFile(input, this.#file, stop);
      if (!saved.ok) return saved;
      const { pieces, ...file } = saved.payload;
      // Only recovery copies are written with options. Their bytes aren't needed.
      if (!input.options) this.#bytes = pieces;
      return ok(file);
    },
    bytes: async () => {
      const bytes = this.#bytes;
      this.#bytes = undefined;
      return ok(bytes && Buffer.concat(bytes));
    },
    check: checkFile,
    asset: async ({ userId, index }) => ok(userId === undefined ? this.#file?.readAsset(index)?.bytes : undefined),
  };

  /** Runs a command of the main process. Never rejects. */
  async run(method: ConversionMethod, input: any, stop?: AbortSignal): Promise<Result<unknown, ConversionFailure>> {
    const result = await this.#commands[method](input, stop).catch((error) => {
      // Disk errors are returned, not thrown, so this error was caused by the document.
      const code = method === "save" ? "WRITE_ERROR" : "FILE_CORRUPTED";
      return err(new FileOperationError(code, { path: input.path }, toError(error)));
    });
    if (result.ok) return result;
    const { code, context, cause } = result.error;
    // The main process writes it to the log, where developers need the stack trace.
    const reason = context.metadata?.reason ?? (cause instanceof Error ? cause.stack : cause);
    return err({ code, reason: reason === undefined ? undefined : String(reason) });
  }

  /** Answers the renderer at the other end of a port, instead of the previous renderer. */
  attachPage(port: Port, listeners: RendererListeners): void {
    this.detachPage();
    this.#leavePage = answerRendererRequests(port, (method, input) => this.#answerPage(method, input), listeners);
  }

  detachPage(): void {
    this.#leavePage();
  }

  async #answerPage(method: unknown, input: unknown): Promise<ConversionReply["result"]> {
    const file = this.#file;
    if (!file) return err("File is closed");
    if (input === null && method === file.method) {
      const served = await toResult(file.serve());
      return served.ok ? served : err(toError(served.error).message);
    }
    if (method === "asset" && Number.isSafeInteger(input) && (input as number) >= 0) {
      const asset = file.readAsset(input as number);
      return ok(asset && !asset.isDamaged ? asset.bytes : null);
    }
    return err("Invalid conversion request");
  }
}
