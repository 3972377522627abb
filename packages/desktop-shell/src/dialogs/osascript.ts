/*
 * Shows macOS dialogs by running AppleScript through `osascript`. Each method supplies a script
 * whose `on run` handler takes its values by position, so the order of the words must match the
 * handler's parameters. The message box gets back a button's label and looks up its index, while
 * the file dialogs get a path or `null` from `selectFile`.
 */
import { runProgram } from "../system/runProgram.ts";
import type { DialogProgram } from "./DialogProgram.ts";

/** The dialogs of macOS. Strings are passed as arguments, so that they can't become part of the script. */
export const osascript: DialogProgram = {
  async messageBox({ type, message, detail = "", buttons, defaultIndex, cancelIndex, signal }) {
    const icon = type === "error" ? "critical" : type === "warning" ? "warning" : "informational";
    // The system shows the last button on the right, where the first one belongs.
    const labels = buttons.toReversed();
    // The handler expects exactly three labels, so missing ones are filled with empty strings,
    // which the script skips. Save, Discard, Cancel arrive as Cancel, Discard, Save. Default and
    // cancel buttons are named by label, so reversing doesn't affect them.
    const { text } = await run(
      `on run {message, detail, defaultButton, cancelButton, button1, button2, button3}
        set labels to {}
        repeat with candidate in {button1, button2, button3}
          if (candidate as text) is not "" then set end of labels to (candidate as text)
        end repeat
        try
          set answer to display alert message message detail as ${icon} buttons labels default button defaultButton
          return button returned of answer
        on error number -128
          return cancelButton
        end try
      end run`,
      [
        message,
        detail,
        buttons[defaultIndex]!,
        buttons[cancelIndex]!,
        ...[0, 1, 2].map((index) => labels[index] ?? ""),
      ],
      signal,
    );
    // The index refers to the caller's order, not the reversed one. Labels must differ, as the
    // first match wins. If the script was aborted or failed without output, nothing matches and
    // the answer is `cancelIndex`.
    const pressed = buttons.indexOf(text);
    return pressed < 0 ? cancelIndex : pressed;
  },

  openFile({ title, folder, filters }) {
    // The extensions travel as one word, such as "docx,odt", because their number varies. The
    // script splits it at the commas again.
    return selectFile(
      `on run {prompt, folder, extensionList}
        set AppleScript's text item delimiters to ","
        set extensions to text items of extensionList
        return POSIX path of (choose file with prompt prompt of type extensions default location (POSIX file folder))
      end run`,
      [title, folder, filters.flatMap(({ extensions }) => extensions).join(",")],
    );
  },

  saveFile({ title, defaultPath }) {
    // For "/home/a.docx" the parts are "/home/" and "a.docx". Without a slash the index is -1, so
    // the folder is empty and the whole path is the name; the script then leaves out the location.
    const slash = defaultPath.lastIndexOf("/");
    return selectFile(
      `on run {prompt, folder, fileName}
        if folder is "" then return POSIX path of (choose file name with prompt prompt default name fileName)
        return POSIX path of (choose file name with prompt prompt default name fileName default location (POSIX file folder))
      end run`,
      [title, defaultPath.slice(0, slash + 1), defaultPath.slice(slash + 1)],
    );
  },
};

function run(script: string, words: string[], signal?: AbortSignal) {
  return runProgram("osascript", ["-e", script, ...words], undefined, undefined, signal);
}

async function selectFile(script: string, words: string[]): Promise<string | null> {
  const { exitCode, text } = await run(script, words);
  return exitCode === 0 && text ? text : null;
}
