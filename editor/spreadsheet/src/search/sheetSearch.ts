import { lazyComponent, searchFeature } from "@zorvy/editor-shared";

/** Finding and replacing in cells. */
export const sheetSearch = searchFeature(
  lazyComponent(() => import("./SearchBar.tsx"), "SearchBar"),
  async (direction) => {
    const { findReplaceStore } = await import("./FindReplaceStore.ts");
    findReplaceStore.go(direction);
  },
);
