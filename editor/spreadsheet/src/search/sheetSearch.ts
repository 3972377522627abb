import { searchFeature } from "@zorvy/editor-shared";

/** Finding and replacing in cells. */
export const sheetSearch = searchFeature(() => import("./SearchBar.tsx"));
