import { escapeXml } from "@zorvy/utils";
import type { DialogProgram } from "./DialogProgram.ts";
import type { FileFilter } from "./dialogs.ts";
import { runDialog } from "./runDialog.ts";

/** The dialogs of Linux desktops, shown by Zenity. */
export const zenity: DialogProgram = {
  async messageBox({ type, title, message, detail, buttons, defaultIndex, cancelIndex, signal }) {
    const text = `<b>${escapeXml(message)}</b>${detail ? `\n\n${escapeXml(detail)}` : ""}`;
    // Zenity wraps long text itself, unless a width is given.
    const frame = [`--title=${title}`, `--text=${text}`];
    if (buttons.length === 1) {
      await runDialog("zenity", [`--${type}`, ...frame, `--ok-label=${label(buttons[0]!)}`], signal);
      return 0;
    }
    // Enter and Escape must press different buttons, even if the caller wants one button for both.
    const enterIndex = defaultIndex === cancelIndex ? Number(cancelIndex === 0) : defaultIndex;
    const others = buttons.filter((_, index) => index !== enterIndex && index !== cancelIndex);
    const words = [
      "--question",
      ...frame,
      `--icon-name=dialog-${type === "info" ? "information" : type}`,
      `--ok-label=${label(buttons[enterIndex]!)}`,
      `--cancel-label=${label(buttons[cancelIndex]!)}`,
      ...others.map((button) => `--extra-button=${label(button)}`),
      ...(defaultIndex === cancelIndex ? ["--default-cancel"] : []),
    ];
    const { exitCode, text: pressed } = await runDialog("zenity", words, signal);
    if (exitCode === 0) return enterIndex;
    const other = pressed ? buttons.findIndex((button) => label(button) === pressed) : -1;
    return other < 0 ? cancelIndex : other;
  },

  openFile({ title, folder, filters, multiple }) {
    // Without the slash, the dialog would start in the parent folder, with this one selected.
    const words = [`--title=${title}`, `--filename=${folder.replace(/\/*$/, "/")}`];
    if (multiple) words.push("--multiple", "--separator=\n");
    return selectFile([...words, ...filters.map(filterWord)]);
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

/** An underscore would mark the next letter as the button's shortcut. */
function label(button: string): string {
  return button.replaceAll("_", "__");
}

/** Patterns are case-sensitive, but extensions shouldn't be. */
function filterWord({ name, extensions }: FileFilter): string {
  const patterns = extensions.map((extension) =>
    extension.replace(/\p{L}/gu, (letter) => `[${letter.toLowerCase()}${letter.toUpperCase()}]`),
  );
  return `--file-filter=${name.replaceAll("|", "/")} | ${patterns.map((pattern) => `*.${pattern}`).join(" ")}`;
}
