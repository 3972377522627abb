import { event } from "@zorvy/signals";
import { type ChangeOptions, commandManager } from "./CommandManager.ts";
import { type CommandTracking, trackingSwitch } from "./TrackingSwitch.ts";

export interface CommandOptions extends ChangeOptions, CommandTracking {
  /** Whether the command acts on its arguments only, regardless of the selection. */
  readonly ignoresSelection?: boolean;
}

/** Fires before a command runs. Edits made by a listener belong to the command. */
export const beforeCommand = event<CommandOptions>();

/**
 * Declares a user command. Its body changes the document only through `edit()`, and may move the selection:
 *
 *     export const center = command({ actionName: "center" }, (paragraph: ParagraphNode) => {
 *       edit().updateParagraphStyles(paragraph, { jc: "center" });
 *     });
 *
 * Each call is one undo step. If the body throws, all its changes are reverted. Returns `undefined` in that case, and
 * if the document is read-only. A command called by another command becomes part of it.
 */
export function command<Args extends unknown[], Result>(
  options: CommandOptions,
  body: (...args: Args) => Result,
): (...args: Args) => Result | undefined {
  return (...args) => {
    const run = () => trackingSwitch.run(options, () => body(...args));
    if (commandManager.isChanging) return run();
    return commandManager.change(options, () => {
      beforeCommand.fire(options);
      const result = run();
      trackingSwitch.plain.tidy();
      return result;
    });
  };
}
