import { event } from "@zorvy/signals";
import { type ChangeOptions, commandManager } from "./CommandManager.ts";
import { type CommandTracking, trackingSwitch } from "./TrackingSwitch.ts";

export interface CommandOptions extends ChangeOptions, CommandTracking {
  /** It acts on what it is given, wherever the selection is. */
  readonly ignoresSelection?: boolean;
}

/** A command is about to run. What a listener edits is a part of it. */
export const beforeCommand = event<CommandOptions>();

/**
 * Declares something that the user can do to the document. The body changes it through `edit()` alone, and may move the
 * selection:
 *
 *     export const center = command({ actionName: "center" }, (paragraph: ParagraphNode) => {
 *       edit().updateParagraphStyles(paragraph, { jc: "center" });
 *     });
 *
 * A call is one step of undo, and all or nothing. It returns `undefined` where the document can't be edited or the body
 * throws. A command that another one calls is a part of that one.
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
