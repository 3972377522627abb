/**
 * Whether tracked changes are read and written: those of text, of formatting, and of whole tables. Otherwise what a
 * file says of them goes back into it as it came, and no others are written.
 */
export const trackedChangesEnabled: boolean = true;

/** The same for single rows and cells, the grid of a table and its properties. */
export const tableRevisionsEnabled: boolean = true;
