import {
  type ImporterNotifier,
  type RangeBundles,
  type SourceChange,
  SourceRanges,
} from "@zorvy/spreadsheet-editor/shared";
import { editingSession } from "../session/EditingSession.ts";

/**
 * The ranges that other workbooks import from this one. Their new contents are sent together with the edits that change
 * them.
 */
export class ImportedRanges implements ImporterNotifier {
  readonly #ranges = new SourceRanges();
  /** The number of workbooks through which the data that is being written has already been imported. */
  #recursionIndex = 0;

  async refresh(): Promise<void> {
    const { client, requestPath } = editingSession;
    const keys = await client.session.incomingRange(requestPath).catch(() => undefined);
    if (Array.isArray(keys)) this.#ranges.register(keys.map(String));
  }

  follow(isEdit: boolean): void {
    if (isEdit) this.#recursionIndex = 0;
  }

  followImport(recursionIndex: number): void {
    this.#recursionIndex = recursionIndex + 1;
  }

  destroy(): void {}

  /** Returns the changed ranges that have to be sent with a transmission. */
  bundlesFor(transmissionId: string, change: SourceChange): RangeBundles | undefined {
    return this.#ranges.getRangeBundles(transmissionId, { ...change, recursionIndex: this.#recursionIndex });
  }

  confirm(transmissionId: string): void {
    this.#ranges.confirm(transmissionId);
  }
}
