import type { Feature } from "@zorvy/editor-shared";

/** What a served page has besides its editor's own features. The list is read before the first page is painted. */
export const sessionFeatures: readonly Feature[] = [];
