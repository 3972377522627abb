import { searchFeature } from "@zorvy/editor-shared";

/** Searching and replacing in cells. */
export const sheetSearch = searchFeature(() => import("./SearchBar.tsx"));
