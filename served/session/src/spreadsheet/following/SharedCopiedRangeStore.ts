import type { RangePath } from "@zorvy/ranges";
import { type CommittedChange, CopiedRangeStore, cutAfterChange } from "@zorvy/spreadsheet-editor/shared";

/** Cut cells stay so, whatever others write into them, until they are gone. Others don't know of it. */
export class SharedCopiedRangeStore extends CopiedRangeStore {
  protected override pathAfter(path: RangePath, change: CommittedChange): RangePath | undefined {
    const isOthers = this.copied?.isCut && change.origin === "remote";
    return isOthers ? cutAfterChange(path, change) : super.pathAfter(path, change);
  }
}
