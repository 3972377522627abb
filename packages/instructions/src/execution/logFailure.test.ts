/*
 * Applies a bundle whose second instruction fails and checks what reaches the mocked logger. The
 * error entry must locate the instruction, and the snapshot must describe the shared strings, both
 * without their text.
 */
import { logger } from "@zorvy/signals";
import { StringList } from "@zorvy/workbook";
import { expect, test, vi } from "vitest";
import { SheetOp } from "../instruction/SheetOp.ts";
import { workbookOf } from "../testing/workbookOf.ts";
import { applyBundle } from "./applyBundle.ts";

test("a failure is logged with its position in the bundle and a digest of the strings, but without any text", async () => {
  const [error, info] = (["error", "info"] as const).map((level) =>
    vi.spyOn(logger, level).mockImplementation(() => {}),
  );
  const model = workbookOf({ Data: {} });
  // The remainder makes index 11 repeat "secret 0" from index 0, while the other ten texts are
  // unique.
  const si = Array.from({ length: 12 }, (_, at) => `secret ${at % 11}`);
  applyBundle(
    { ...model, sst: { ...model.sst, si: StringList.of(si) } },
    {
      bundleId: 5,
      bundle: [
        { t: SheetOp.InsertElement, path: ["sst", "si", 12], content: "secret" },
        { t: SheetOp.DeleteWorksheet, path: [0] },
      ],
    },
  );
  // The hashes are computed asynchronously, so the snapshot is logged later than the error.
  await vi.waitFor(() => expect(info).toHaveBeenCalled());
  expect(error!.mock.calls[0]![2]!.additional).toMatchObject({
    bundleId: 5,
    instructionIndex: 1,
    instructionGroup: "sheet",
  });
  // The total is 12, not 13, so the string inserted by the failed bundle must not be counted.
  expect(info!.mock.calls[0]![2]!.additional).toMatchObject({
    sstInfo: {
      totalCount: 12,
      last10Entries: { length: 10 },
      duplicatesCount: 1,
      duplicates: [{ index: 0 }, { index: 11 }],
    },
  });
  expect(JSON.stringify([error!.mock.calls, info!.mock.calls])).not.toContain("secret");
});
