import { execFile } from "node:child_process";
import { promisify } from "node:util";
import { findWindows } from "@zorvy/desktop-shell/testing";
import { waitFor } from "./waitFor.ts";

const xdotool = async (...words: string[]) => (await promisify(execFile)("xdotool", words)).stdout.trim();

/** The print helper's dialog. It belongs to another process, so its keys are sent through the display. */
export class DrivenPrintDialog {
  readonly #id: string;

  private constructor(id: string) {
    this.#id = id;
  }

  /** The open print dialogs on this process's display. */
  static async all(): Promise<DrivenPrintDialog[]> {
    const ids = await findWindows(["--onlyvisible", "--name", ": .*\\.(docx|xlsx)$"]);
    return ids.map((id) => new DrivenPrintDialog(id));
  }

  /** Waits for a print dialog. The focus is in the field for pages, followed by the field for copies. */
  static find(): Promise<DrivenPrintDialog> {
    return waitFor("the print dialog", async () => (await DrivenPrintDialog.all())[0]);
  }

  async isInFront(): Promise<boolean> {
    return (await xdotool("getactivewindow").catch(() => "")) === this.#id;
  }

  /** Presses keys by their X names: "2", "minus", "Tab", "ctrl+a", "Return". */
  async press(...keys: string[]): Promise<void> {
    await xdotool("windowactivate", "--sync", this.#id, "key", ...keys);
  }
}
