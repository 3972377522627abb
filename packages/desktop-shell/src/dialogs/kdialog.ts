/*
 * Turns dialog options into a kdialog command line, and the exit code or printed path back into an
 * answer. A message box first sorts its buttons into an order that serves twice: it assigns the
 * labels and later translates the exit code. Both file dialogs end in `selectFile`, where
 * cancelling and failing give the same result.
 */
import { escapeXml } from "@zorvy/utils";
import type { DialogProgram } from "./DialogProgram.ts";
import type { FileFilter } from "./dialogs.ts";
import { runDialog } from "./runDialog.ts";

const SINGLE = { error: "--error", warning: "--sorry", info: "--msgbox", question: "--msgbox" };

/** The dialogs of the KDE desktop. */
export const kdialog: DialogProgram = {
  async messageBox({ type, title, message, detail, buttons, defaultIndex, cancelIndex, signal }) {
    // The text is shown as markup, so a message such as "a < b" has to be escaped.
    const text = `<b>${escapeXml(message)}</b>${detail ? `<br><br>${escapeXml(detail)}` : ""}`;
    if (buttons.length === 1) {
      await runDialog("kdialog", ["--title", title, SINGLE[type], text, "--ok-label", buttons[0]!], signal);
      return 0;
    }
    // Enter presses the first button, Escape the last.
    const enterIndex = defaultIndex === cancelIndex ? Number(cancelIndex === 0) : defaultIndex;
    const others = buttons.map((_, index) => index).filter((index) => index !== enterIndex && index !== cancelIndex);
    // With the buttons Stay and Leave and both indexes 0, `enterIndex` is 1 and the order [1, 0].
    // Of the other buttons, only the first gets a place.
    const order = [enterIndex, ...others.slice(0, 1), cancelIndex];
    const labels = order.length === 2 ? ["--yes-label", "--no-label"] : ["--yes-label", "--no-label", "--cancel-label"];
    const words = [
      "--title",
      title,
      order.length === 2 ? "--warningyesno" : "--warningyesnocancel",
      text,
      ...order.flatMap((index, place) => [labels[place]!, buttons[index]!]),
    ];
    const { exitCode } = await runDialog("kdialog", words, signal);
    // A missing exit code becomes -1, which matches no place and so counts as cancelled, like any
    // unknown code.
    return order[exitCode ?? -1] ?? cancelIndex;
  },

  openFile({ title, folder, filters, multiple }) {
    // Prints one path per line, which `openFiles` relies on when it splits the result.
    const several = multiple ? ["--multiple", "--separate-output"] : [];
    return selectFile(["--title", title, ...several, "--getopenfilename", folder, filterWord(filters)]);
  },

  saveFile({ title, defaultPath, filters }) {
    return selectFile(["--title", title, "--getsavefilename", defaultPath, filterWord(filters)]);
  },
};

async function selectFile(words: string[]): Promise<string | null> {
  // Without filters, `filterWord` returns an empty string, which is left out here.
  const { exitCode, text } = await runDialog("kdialog", words.filter(Boolean));
  return exitCode === 0 && text ? text : null;
}

function filterWord(filters: readonly FileFilter[]): string {
  return filters
    .map(({ name, extensions }) => `${name} (${extensions.map((extension) => `*.${extension}`).join(" ")})`)
    .join(" | ");
}
