import type { ActionPlace, CountedAction } from "@zorvy/editor-shared";

/**
 * What an action is counted as: its name and place. Keys that are held down to move about the sheet are left out, or they would
 * be nearly all that is counted.
 */
export function usagePathOf(
  { name, label, repeats }: CountedAction,
  place: ActionPlace,
): readonly string[] | undefined {
  return repeats && !label ? undefined : [name[0]!.toUpperCase() + name.slice(1), place];
}
