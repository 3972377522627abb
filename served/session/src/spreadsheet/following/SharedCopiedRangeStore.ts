import type { RangePath } from "@zorvy/ranges";
import { type CommittedChange, CopiedRangeStore, cutRangeAfterChange } from "@zorvy/spreadsheet-editor/shared";

/** Cut cells stay marked while other users overwrite them, until they are deleted. */
export class SharedCopiedRangeStore extends CopiedRangeStore {
  protected override pathAfter(path: RangePath, change: CommittedChange): RangePath | undefined {
    const isOthers = this.copied?.isCut && change.origin === "remote";
    return isOthers ? cutRangeAfterChange(path, change) : super.pathAfter(path, change);
  }
}
