import { searchFeature } from "@zorvy/editor-shared";

/** Finding and replacing text. */
export const documentSearch = searchFeature(() => import("./SearchBar.tsx"));
