import { readFileSync } from "node:fs";
import { autoRecoverManager } from "@zorvy/desktop/testing";
import { findRecoveryCopies, waitFor } from "@zorvy/main/testing";
import { err } from "@zorvy/utils";
import { unzipSync } from "fflate";
import { writeEach } from "./common/writeEach.ts";

/**
 * Opens every text document of a folder in the running application, adds a paragraph, and saves the document after its
 * recovery copy was created. Both must have the same parts: copies FROM TO [NAME...].
 */
export default function checkRecoveryCopies(words: string[]): Promise<void> {
  return writeEach(words, ".docx", async (application, window, path) => {
    autoRecoverManager.intervalMs = 200;
    await window.press("Enter");
    const copy = unzipSync(readFileSync(await waitFor("the recovery copy", () => findRecoveryCopies()[0])));
    const saved = await application.saveAs(window, path);
    if (!saved.ok) return saved;
    await waitFor("the removal of the copy", () => !findRecoveryCopies().length);
    const save = unzipSync(readFileSync(path));
    const isSame = (name: string) => copy[name] && save[name] && Buffer.from(copy[name]).equals(save[name]);
    const differing = Object.keys({ ...copy, ...save }).filter((name) => !isSame(name));
    return differing.length ? err(`the copy differs in ${differing.join(", ")}`) : saved;
  });
}
