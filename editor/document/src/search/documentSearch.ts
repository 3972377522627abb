import { lazyComponent, searchFeature } from "@zorvy/editor-shared";

/** Finding and replacing text. */
export const documentSearch = searchFeature(
  lazyComponent(() => import("./SearchBar.tsx"), "SearchBar"),
  async (direction) => {
    const { searchStore } = await import("./SearchStore.ts");
    searchStore.go(direction);
  },
);
