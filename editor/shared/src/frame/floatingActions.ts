import type { Action } from "../actions/Action.ts";

interface FloatingThings<Thing> {
  /** In their order. */
  all(): readonly Thing[];
  selected(): Thing | undefined;
  select(thing: Thing): void;
}

/**
 * The keys that lead to pictures and charts beside the text or over the cells, where no caret gets: Shift+F6 goes to
 * the first one before it leaves the document, and Tab from one to the next. F6 goes straight to an open panel, as its
 * user has an answer to write there. Their feature has to stand before `regionNavigation`.
 */
export function floatingActions<Thing>({ all, selected, select }: FloatingThings<Thing>): Action[] {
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
