/*
 * Describes a tab that renders `SearchTab`; the search state belongs to that component, not to the
 * plugin.
 */
import { tabPlugin } from "../../windows/mainWindowPlugin.tsx";
import { SearchTab } from "./SearchTab.tsx";

export const searchPlugin = tabPlugin({
  id: "quarvel.search",
  tab: "quarvel.search",
  title: "Search",
  description: "Сравнение алгоритмов поиска по документу.",
  order: 50,
  render: () => <SearchTab />,
});
