/**
 * Whether revisions are read and written: those of text, of formatting, and of whole tables. If false, revisions in a
 * file are saved unchanged, and no others are written.
 */
export const trackedChangesEnabled: boolean = true;

/** Like `trackedChangesEnabled`, for single rows and cells, and for the grid and properties of a table. */
export const tableRevisionsEnabled: boolean = true;
