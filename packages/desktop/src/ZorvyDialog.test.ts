/*
 * Checks how a typed file name becomes the path to save to, with both system dialogs mocked and a
 * real temporary folder.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { app, dialogs } from "@zorvy/desktop-shell";
import { temporaryFolder } from "@zorvy/desktop-shell/testing";
import { expect, test, vi } from "vitest";
import { ZorvyDialog } from "./ZorvyDialog.ts";

test("a typed name gets the extension of its kind, and replaces a file only after confirmation", async () => {
  const folder = temporaryFolder();
  vi.spyOn(app, "path").mockReturnValue(folder);
  const proposed: string[] = [];
  // Five calls use up these six names, because the refused "taken" makes the fourth call ask again
  // and get "free".
  const typed = ["Акт от 12.05.2026", "y.xlsx", "budget.docx.docx", "taken", "free", "taken"];
  vi.spyOn(dialogs, "saveFile").mockImplementation(async ({ defaultPath }) => {
    proposed.push(defaultPath);
    return join(folder, typed.shift()!);
  });
  // The first answer, 1, declines to replace the file; the second, 0, confirms it.
  const messageBox = vi.spyOn(dialogs, "messageBox").mockResolvedValueOnce(1).mockResolvedValueOnce(0);
  const choose = () => {
    const filters = [{ name: "Text", extensions: ["docx"] }];
    return new ZorvyDialog().getPathForLocalFile({ filters, defaultExt: ".docx" }, "new.docx");
  };
  // Has to exist before the names are typed, since only an existing file leads to the question.
  writeFileSync(join(folder, "taken.docx"), "");
  const names = ["Акт от 12.05.2026.docx", "y.xlsx.docx", "budget.docx", "free.docx"];
  for (const name of names) expect(await choose()).toBe(join(folder, name));
  expect(messageBox).toHaveBeenCalledOnce();
  // After the refusal, the save dialog opened again with the refused name.
  expect(proposed.at(-1)).toBe(join(folder, "taken.docx"));
  expect(await choose()).toBe(join(folder, "taken.docx"));
});
