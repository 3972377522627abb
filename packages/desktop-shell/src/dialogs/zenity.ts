import { escapeXml } from "@zorvy/utils";
import type { DialogProgram } from "./DialogProgram.ts";
import type { FileFilter } from "./dialogs.ts";
import { runDialog } from "./runDialog.ts";

/** The dialogs of Linux desktops. */
export const zenity: DialogProgram = {
  async messageBox({ type, title, message, detail, buttons, defaultIndex, cancelIndex }) {
    const text = `<b>${escapeXml(message)}</b>${detail ? `\n\n${escapeXml(detail)}` : ""}`;
    const frame = [`--title=${title}`, "--width=420"];
    if (buttons.length === 1) {
      await runDialog("zenity", [`--${type}`, ...frame, `--text=${text}`, `--ok-label=${label(buttons[0]!)}`]);
      return 0;
    }
    // One button must be pressed by Enter and another by Escape, also when the caller wants one for both.
    const enterIndex = defaultIndex === cancelIndex ? Number(cancelIndex === 0) : defaultIndex;
    const others = buttons.filter((_, index) => index !== enterIndex && index !== cancelIndex);
    const { exitCode, text: pressed } = await runDialog("zenity", [
      "--question",
      ...frame,
      `--icon-name=dialog-${type === "info" ? "information" : type}`,
      `--text=${text}`,
      `--ok-label=${label(buttons[enterIndex]!)}`,
      `--cancel-label=${label(buttons[cancelIndex]!)}`,
      ...others.map((button) => `--extra-button=${label(button)}`),
      ...(defaultIndex === cancelIndex ? ["--default-cancel"] : []),
    ]);
    if (exitCode === 0) return enterIndex;
    const other = pressed ? buttons.findIndex((button) => label(button) === pressed) : -1;
    return other < 0 ? cancelIndex : other;
  },

  openFile({ title, filters, startPath, multiple }) {
    return selectFile([
      ...(title ? [`--title=${title}`] : []),
      ...(startPath ? [`--filename=${startPath}`] : []),
      ...(multiple ? ["--multiple", "--separator=\n"] : []),
      ...filters.map(filterWord),
    ]);
  },

  saveFile({ title, defaultPath, filters }) {
    const words = ["--save", "--confirm-overwrite", `--title=${title}`, `--filename=${defaultPath}`];
    return selectFile([...words, ...filters.map(filterWord)]);
  },
};

async function selectFile(words: string[]): Promise<string | null> {
  const { exitCode, text } = await runDialog("zenity", ["--file-selection", ...words]);
  return exitCode === 0 && text ? text : null;
}

/** Underlines would mark the letter that presses the button. */
function label(button: string): string {
  return button.replaceAll("_", "__");
}

/** Patterns tell capital letters from small ones, names of files shouldn't. */
function filterWord({ name, extensions }: FileFilter): string {
  const patterns = extensions.map((extension) =>
    extension.replace(/\p{L}/gu, (letter) => `[${letter.toLowerCase()}${letter.toUpperCase()}]`),
  );
  return `--file-filter=${name.replaceAll("|", "/")} | ${patterns.map((pattern) => `*.${pattern}`).join(" ")}`;
}
