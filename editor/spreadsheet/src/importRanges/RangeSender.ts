import { logger } from "@zorvy/signals";
import { debounce, toError } from "@zorvy/utils";
import type { SpreadsheetModel } from "@zorvy/workbook";
import type { CalculatedWorkbook } from "../outside/CalculatedWorkbook.ts";
import type { ImporterNotifier } from "./ImporterNotifier.ts";
import { SourceRanges } from "./SourceRanges.ts";
import type { SourceRequester } from "./SourceRequester.ts";

/** In milliseconds. The delay allows an edit to be sent together with its results. */
const PAUSE_MS = 300;

/**
 * Sends the changes in imported ranges to the workbooks that import them. If that fails, the changes are sent with the
 * next edit or `refresh`.
 */
export class RangeSender implements ImporterNotifier {
  readonly #workbook: CalculatedWorkbook;
  readonly #requester: SourceRequester;
  readonly #ranges = new SourceRanges();
  /** The workbook as it was last sent. */
  #known: SpreadsheetModel;
  #hasOwnEdits = false;
  #isDestroyed = false;
  /** The number of workbooks that the latest imported data has passed through. */
  #recursionIndex = 0;
  readonly #sendSoon = debounce(() => this.#send(), PAUSE_MS);

  constructor(workbook: CalculatedWorkbook, requester: SourceRequester) {
    this.#workbook = workbook;
    this.#requester = requester;
    this.#known = workbook.model;
  }

  async refresh(): Promise<void> {
    const keys = await this.#requester.incomingRanges().catch(() => undefined);
    if (this.#isDestroyed) return;
    if (keys) this.#ranges.register(keys);
    this.#sendSoon();
  }

  follow(isEdit: boolean): void {
    if (isEdit) [this.#hasOwnEdits, this.#recursionIndex] = [true, 0];
    this.#sendSoon();
  }

  followImport(recursionIndex: number): void {
    this.#recursionIndex = recursionIndex + 1;
  }

  destroy(): void {
    this.#isDestroyed = true;
    this.#sendSoon.cancel();
  }

  async #send(): Promise<void> {
    const { model } = this.#workbook;
    if (model === this.#known) return;
    const bundleId = crypto.randomUUID();
    const isOwn = this.#hasOwnEdits;
    const recursionIndex = isOwn ? 0 : this.#recursionIndex;
    const rangeBundles = this.#ranges.getRangeBundles(bundleId, { before: this.#known, model, recursionIndex });
    this.#hasOwnEdits = false;
    try {
      if (rangeBundles) await this.#requester.sendRangeBundles({ bundleId, rangeBundles });
      this.#ranges.confirm(bundleId);
      this.#known = model;
    } catch (thrown) {
      this.#hasOwnEdits ||= isOwn;
      logger.warn("Imported ranges can't be kept up to date", "service", { error: toError(thrown) });
    }
  }
}
