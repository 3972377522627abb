import type { Action } from "../actions/Action.ts";

interface FloatingThings<Thing> {
  /** Returns the objects in their order. */
  all(): readonly Thing[];
  selected(): Thing | undefined;
  select(thing: Thing): void;
}

/**
 * Shortcuts for pictures and charts next to the text or over the cells, which the caret can't reach. Shift+F6 selects
 * the first one before it leaves the document, and Tab moves to the next. F6 goes directly to an open panel, because
 * the user is about to write there. The feature must come before `regionNavigation`.
 */
export function floatingObjectActions<Thing>({ all, selected, select }: FloatingThings<Thing>): Action[] {
  const isOnOne = () => selected() !== undefined;
  const step = (by: 1 | -1) => () => {
    const things = all();
    const next = things.at((things.indexOf(selected()!) + by) % things.length);
    if (next !== undefined) select(next);
  };
  return [
    {
      name: "enterFloating",
      keys: ["Shift+F6"],
      isEnabled: () => !isOnOne() && all().length > 0,
      run: () => select(all()[0]!),
    },
    { name: "nextFloating", keys: ["Tab"], isEnabled: isOnOne, run: step(1) },
    { name: "previousFloating", keys: ["Shift+Tab"], isEnabled: isOnOne, run: step(-1) },
  ];
}
